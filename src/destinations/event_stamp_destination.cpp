#include "destinations/event_stamp_destination.h"

#include "frame/marks.h"
#include "runtime/key_store.h"
#include "texts/stamp_texts.h"

namespace vardex {

namespace {

String countText(const Text& text, std::uint32_t motions) {
    return text(String::number((motions + 1) / 2), String::number(motions));
}

}  // namespace

PicturePtr EventStampDestination::preparePicture(const AddressedFrame& frame) {
    const bool isStart = frame.motion.kind == MotionEvent::Kind::Started;
    const PicturePtr plain = isStart ? Destination::preparePicture(frame) : nullptr;
    QImage image = plain ? plain->image() : QImage();
    if (image.isNull()) return nullptr;

    KeyStore* const store = context().keyStore;
    const String key = String::number(settings().id());
    if (!counts_) counts_ = EventCounts::fromBytes(store ? store->get(key) : ByteString());
    const DateTime now = DateTime::now();
    counts_->add(now);
    if (store) store->put(key, counts_->toBytes());

    drawMarks(image, {makeDateMark(StampTexts::label, 0, 0, MarkEdges::bottomRight),
                      makeDateMark(countText(StampTexts::today, counts_->today(now)), 0, 20,
                                   MarkEdges::bottomRight),
                      makeDateMark(countText(StampTexts::total, counts_->total()), 0, 0, 0)});
    return Picture::fromImage(image);
}

}  // namespace vardex

#include "capture/device/hub_source.h"

namespace vardex {

HubSource::Address HubSource::parseAddress(const String& text) {
    const int open = lastIndexOf(text, QStringLiteral("("));
    const int close = open < 0 ? -1 : indexOf(text, QStringLiteral(")"), open);
    Address address{open >= 2 ? text.left(open - 1) : text, -1};
    if (close >= 0)
        address.position = static_cast<int>(
            std::min<std::uint32_t>(toUnsigned(substring(text, open + 1, close - open - 1)), 1000));
    return address;
}

void HubSource::onStart() {
    constexpr int kDefaultIntervalMs = 150;
    const SourceSettingsNode element = settings();
    const Address address = parseAddress(element.sourceAddress());
    if (!context().deviceMonitor) return;
    board_ = context().deviceMonitor->acquireCapture(address.deviceName);
    if (board_)
        client_ =
            board_->addInput(address.position, element.number(Keys::rate, kDefaultIntervalMs));
}

void HubSource::onSettingsApplied(const SourceSettingsNode& previous) {
    const SourceSettingsNode element = settings();
    if (element.sourceAddress() == previous.sourceAddress() &&
        element.sourceOption() == previous.sourceOption())
        return;
    // The board stays open when the source only asks for another of its inputs.
    const std::shared_ptr<CaptureObject> board = board_;
    onIdle();
    onStart();
}

void HubSource::onIdle() {
    if (board_) board_->removeInput(client_);
    board_.reset();
}

PicturePtr HubSource::grab(const StopToken& interrupt) {
    constexpr std::int64_t kWaitMs = 10'000;
    if (board_) return board_->waitInputFrame(client_, kWaitMs, interrupt);
    pause(interrupt, Milliseconds(kWaitMs));
    return nullptr;
}

}  // namespace vardex

#include "capture/network/camera_rotation_source.h"

#include <QRandomGenerator>
#include <algorithm>

namespace vardex {
namespace {

constexpr int kDarkest = 30;

int randomIndex(const StringList& list) {
    return list.isEmpty() ? 0 : QRandomGenerator::global()->bounded(static_cast<int>(list.size()));
}

}  // namespace

void CameraRotationSource::onStart() {
    urls_ = splitString(settings().urls(), u"\n"_s, {.trim = true, .skipEmpty = true});
    urls_.removeIf([](const String& url) { return !isCameraUrl(url); });
    index_ = randomIndex(urls_);
}

void CameraRotationSource::onSettingsApplied(const SourceSettings& previous) {
    if (previous.urls() != settings().urls()) onStart();
}

PicturePtr CameraRotationSource::grab(const StopToken& interrupt) {
    if (urls_.isEmpty()) return nullptr;
    PicturePtr picture = NetworkCameraSource::grab(interrupt);
    if (interrupt.stop_requested()) return picture;
    disconnect();  // now, or a stream would not wait before the next picture
    if (picture && !isDark(*picture)) {
        index_ = randomIndex(urls_);
        return picture;
    }
    index_ = (index_ + 1) % static_cast<int>(urls_.size());
    return nullptr;
}

bool isDark(const Picture& picture) {
    if (picture.width() < 2 || picture.height() < 2) return true;
    const QImage means = picture.eighth();
    if (means.isNull()) return true;
    const int width = std::max(1, means.width() * 7 / 10),
              height = std::max(1, means.height() * 7 / 10);
    const int left = (means.width() - width) / 2, top = (means.height() - height) / 2;
    std::int64_t sum = 0;
    for (int y = top; y < top + height; ++y) {
        const uchar* row = means.constScanLine(y);
        for (int x = left * 3; x < (left + width) * 3; ++x) sum += row[x];
    }
    return sum < std::int64_t{kDarkest} * 3 * width * height;
}

}  // namespace vardex

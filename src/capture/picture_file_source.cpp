#include "capture/picture_file_source.h"

namespace vardex {

void PictureFileSource::captureStep() {
    const FileTools::Stamp stamp = FileTools::stamp(PathTools::fromHome(settings().address()));
    const bool isNews = stamp != delivered_ && isDelivering();
    if (isNews || previewUsers() > 0) {
        const VideoFrame frame = grabFrame();
        if (frame.isValid()) {
            if (isNews) deliverFrame(frame);
            publishFrame(frame);
        }
        if (isNews) delivered_ = stamp;
    }
    waitNext(interval());
}

PicturePtr PictureFileSource::grab(const StopToken& /*interrupt*/) {
    const String path = PathTools::fromHome(settings().address());
    const FileTools::Stamp stamp = FileTools::stamp(path);
    if (stamp != read_) {
        picture_ = Picture::fromFileBytes(FileTools::readFile(path));
        if (picture_ && picture_->image({}).isNull()) picture_ = nullptr;  // still being written
        read_ = stamp;
    }
    return picture_;
}

void PictureFileSource::forget() { delivered_ = read_ = {}; }

}  // namespace vardex

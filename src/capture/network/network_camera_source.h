#pragma once

#include "capture/network/camera_connection.h"
#include "capture/video_source.h"
#include "frame/picture_interval.h"

namespace vardex {

/// A camera that is reached over HTTP, at the source's address.
class NetworkCameraSource : public VideoSource {
public:
    using VideoSource::VideoSource;
    bool isLogInRefused() const override { return connection_.isLogInRefused(); }

protected:
    PicturePtr grab(const StopToken& interrupt) override;
    void onIdle() override { connection_.close(); }
    void captureStep() override;
    /// A camera that does not answer, or refuses the password, is not asked again at once.
    Milliseconds intervalWithoutPicture() const override;

    virtual String cameraUrl() const { return settings().address(); }
    /// Makes the next grab ask the camera anew.
    void disconnect() { connection_.close(); }

private:
    bool isDue();

    CameraConnection connection_;
    PictureInterval pace_;  ///< of the pictures of a stream
};

/// Whether a camera can be asked there: a web address with a host and at least "/" behind it.
bool isCameraUrl(const String& url);

/// A camera of a known model; its address was made from the model's.
class ModelCameraSource : public NetworkCameraSource {
public:
    using NetworkCameraSource::NetworkCameraSource;

protected:
    String cameraUrl() const override { return settings().urls(); }
};

/// A camera that was found on the local network. What it sends may change, so it is asked anew for
/// each picture.
class FoundCameraSource : public ModelCameraSource {
public:
    using ModelCameraSource::ModelCameraSource;

protected:
    PicturePtr grab(const StopToken& interrupt) override;
    Milliseconds intervalWithoutPicture() const override { return Milliseconds(1000); }
};

}  // namespace vardex

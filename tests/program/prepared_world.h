#pragma once

#include <QTemporaryDir>
#include <memory>
#include <vector>

#include "support/loopback_camera.h"

namespace vardex {

/// Nobody listens there now.
int freePort();

/// Cameras on this computer and a data folder in which an administrator has prepared the settings:
/// all cameras but the last are recorded all the time, as video and as pictures; the last one
/// watches for motion. The program's web server has the login "owner" with the password "secret".
class PreparedWorld {
public:
    /// `more` are further elements of the settings.
    explicit PreparedWorld(int cameras, const LoopbackCamera::Options& options = {},
                           const String& more = {});

    const QTemporaryDir& folder() const { return folder_; }
    LoopbackCamera& camera(int number) { return *cameras_[static_cast<std::size_t>(number - 1)]; }

    /// What the archive holds of a camera, by name.
    StringList videos(int camera) const;
    StringList photos(int camera) const;
    /// Of any source.
    StringList recordings(const String& source, const String& pattern) const;
    /// Whether each camera has left so many pictures, and its video where it is recorded.
    bool isRecorded(int photosEach) const;

    int webPort() const { return port_; }
    /// A page of the program's web server; empty when it refuses.
    ByteString fetch(const String& path, const ByteString& login = "owner:secret") const;
    /// As somebody does on that page.
    void switchDetection() const;

private:
    const QTemporaryDir folder_;
    const int port_;
    std::vector<std::unique_ptr<LoopbackCamera>> cameras_;
};

}  // namespace vardex

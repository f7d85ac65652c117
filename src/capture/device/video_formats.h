#pragma once

#include <map>
#include <mutex>

#include "platform/capture_backend.h"

namespace vardex {

/// The formats that people choose from. The settings hold the place in this list: 0 is the largest
/// picture, at its highest rate.
namespace VideoFormats {

/// Moves the best format to the front; the others stay in the driver's order.
std::vector<VideoFormat> bestFirst(std::vector<VideoFormat> formats);
/// Nothing for a place outside the list: then the driver's own format stays.
std::optional<VideoFormat> at(const std::vector<VideoFormat>& formats, int index);
/// The best of those that take half as much room on the bus, or less; the same when there is none.
/// Without a format the device would have chosen the first.
std::optional<VideoFormat> lighter(const std::vector<VideoFormat>& formats,
                                   const std::optional<VideoFormat>& format);
/// One line for each: kind, size, pictures a second.
StringList describe(const std::vector<VideoFormat>& formats);

}  // namespace VideoFormats

/// The formats of each device, as it first told them: asking may disturb a device, and the stored
/// choice must mean the same all day.
class VideoFormatCache {
public:
    /// Asks the device when nothing is known yet.
    std::vector<VideoFormat> formats(const String& deviceName, DeviceControls& device);
    /// Another TV standard has other formats.
    void forget(const String& deviceName);
    /// Without asking.
    std::vector<VideoFormat> known(const String& deviceName) const;

    /// The one for the whole program.
    static VideoFormatCache& shared();

private:
    mutable std::mutex mutex_;
    std::map<String, std::vector<VideoFormat>> formats_;
};

}  // namespace vardex

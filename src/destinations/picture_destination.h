#pragma once

#include "archive/path_template.h"
#include "destinations/destination.h"

namespace vardex {

/// Saves each picture under a path made from the user's template, also while the archive's disk
/// hangs, and the other way round.
class PictureDestination : public Destination {
public:
    using Destination::Destination;

protected:
    void execute(const AddressedFrame& frame, const PreparedPicture& picture) override;
    /// `tick`: when the picture was taken.
    void save(const ReportedDisk::Item& item, const ByteString& bytes, std::int64_t tick);
    void onSettingsApplied() override { disk_.forget(); }
    void deactivate() override { disk_.forget(); }
    std::optional<Milliseconds> idle() override { return disk_.look(); }
    void onThreadEnd() override { disk_.disk().finish(); }
    const DiskQueue& disk() const { return disk_.disk(); }

private:
    PathTemplate template_;
    String folder_;                          ///< of the last picture
    ReportedDisk disk_{{.memoryPart = 16}};  ///< not the archive's, which comes first
};

/// Keeps one up-to-date picture for web pages, at webPicturePath(). Deletes it when nothing keeps
/// it up to date any more, or it would stay visible to everyone.
class WebPictureDestination : public PictureDestination {
public:
    using PictureDestination::PictureDestination;

protected:
    void execute(const AddressedFrame& frame, const PreparedPicture& picture) override;
    void onSettingsApplied() override;
    void deactivate() override;

private:
    void withdraw(const String& path);

    String path_;
};

/// The path of such a destination, below the web server's folder. `streaming`: browsers get it as a
/// moving picture.
String webPicturePath(const String& destinationName, bool streaming);

}  // namespace vardex

#pragma once

#include "archive/path_template.h"
#include "destinations/sending_destination.h"

namespace vardex {

/// Uploads each picture by FTP or HTTP.
class UploadDestination : public SendingDestination {
public:
    using SendingDestination::SendingDestination;

protected:
    void execute(const AddressedFrame& frame, const PreparedPicture& picture) override;

private:
    PathTemplate names_;  ///< belongs to the thread that sends
};

}  // namespace vardex

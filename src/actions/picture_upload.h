#pragma once

#include "actions/prepared_picture.h"
#include "archive/path_template.h"
#include "net/sending.h"
#include "runtime/thread.h"
#include "settings/action_settings.h"

namespace vardex {

/// Uploads one picture and returns when it is over. Needs no running destination and no frame, so
/// a dialog tries its settings out with it, in a Job.
namespace PictureUpload {

/// By FTP or HTTP, as the kind of the destination says. Its settings must be a copy that nobody
/// changes meanwhile. The time and `names` fill in the braces of address and file name.
SendResult send(const ActionSettings& action, const PreparedPicture& picture, DateTime time,
                PathTemplate& names, const StopToken& stop, const SendTimes& times = {});

}  // namespace PictureUpload

}  // namespace vardex

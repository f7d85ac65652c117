#pragma once

#include <vector>

#include "net/sending.h"
#include "runtime/thread.h"
#include "settings/mail_settings.h"

namespace vardex {

struct MailPicture {
    String name;
    ByteString bytes;
};

/// Sends one mail and returns when it is over. Needs no running destination and no frame, so a
/// dialog tries its settings out with it, in a Job.
namespace MailSender {

/// By the way and with the texts of the settings; of these, a copy that nobody changes meanwhile.
SendResult send(const MailSettings& destination, const std::vector<MailPicture>& pictures,
                const StopToken& stop, const SendTimes& times = {});

}  // namespace MailSender

}  // namespace vardex

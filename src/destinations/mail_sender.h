#pragma once

#include <QDateTime>
#include <vector>

#include "net/smtp_client.h"
#include "runtime/thread.h"
#include "settings/mail_settings.h"

namespace vardex {

struct MailPicture {
    String name;
    ByteString bytes;
};

struct MailWords {
    String subject, text;
    bool operator==(const MailWords&) const = default;
};

/// Sends one e-mail, and returns when that is done. Needs no running destination or frame, so a
/// dialog can try out its settings with it, in a Job.
namespace MailSender {

/// The e-mail without its texts and pictures: from whom it goes to whom, and through which server.
/// Without a provider, that is the recipient's own, as mail servers do it among themselves.
SmtpSendRequest requestFor(const MailSettings& destination);

/// The settings hold the server and the texts; they must be a copy that does not change. `onLogin`
/// is called when the server has accepted the login.
SendResult send(const MailSettings& destination, const std::vector<MailPicture>& pictures,
                const StopToken& stop, const SendTimes& times = {},
                const QDateTime& written = QDateTime::currentDateTimeUtc(),
                std::function<void()> onLogin = {});

}  // namespace MailSender

}  // namespace vardex

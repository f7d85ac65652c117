#pragma once

#include "net/sending.h"
#include "runtime/thread.h"
#include "settings/sms_settings.h"

namespace vardex {

/// One SMS and the way that it takes.
struct Sms {
    /// Through the paid gateway, with this account.
    bool usesGateway = false;
    String login{}, password{}, apiId{};
    /// With the prefix, except for the gateway.
    String recipient{};
    String operatorName{};
    String email{};
    String message{};

    static Sms fromSettings(const SmsSettings& destination);
    /// False: there is nothing to send, or nobody to send it to.
    bool isComplete() const;
};

/// Sends one SMS and returns when it is over. Needs no running destination and no queue, so a
/// dialog tries its settings out with it, in a Job.
namespace SmsSender {

SendResult send(const Sms& sms, const StopToken& stop, const SendTimes& times = {});

}  // namespace SmsSender

}  // namespace vardex

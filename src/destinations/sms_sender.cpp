#include "destinations/sms_sender.h"

#include "destinations/sms_transports.h"
#include "net/dialup_use.h"
#include "net/service_addresses.h"
#include "runtime/text_filters.h"
#include "texts/sending_texts.h"
#include "texts/sms_settings.h"

namespace vardex {

using Outcome = SendResult::Outcome;

Sms Sms::fromSettings(const SmsSettings& destination) {
    Sms sms;
    sms.usesGateway = destination.smsGateway();
    if (sms.usesGateway) {
        sms.login = destination.smsLogin();
        sms.password = destination.smsPassword();
        sms.apiId = destination.smsApiId();
    }
    sms.recipient =
        sms.usesGateway ? destination.smsPhone() : destination.smsPrefix() + destination.smsPhone();
    sms.operatorName = destination.smsOperator();
    sms.email = destination.smsEmail();
    sms.message = destination.smsText();
    return sms;
}

const Text* Sms::missing() const {
    namespace T = SmsSettingsTexts;
    if (usesGateway && login.isEmpty()) return &T::loginMissing;
    if (usesGateway && password.isEmpty()) return &T::passwordMissing;
    if (usesGateway && apiId.isEmpty()) return &T::apiIdMissing;
    if (recipient.isEmpty()) return &T::phoneMissing;
    return message.isEmpty() ? &T::messageMissing : nullptr;
}

SendResult SmsSender::send(const Sms& sms, const StopToken& stop, const SendTimes& times) {
    constexpr int kShortest = 8;
    const String number = keepAllowedChars(sms.recipient);
    SmsText text{number, sanitizeText(sms.message), sanitizeText(sms.email)};
    if (number.size() < kShortest) return {Outcome::Incomplete, SendingTexts::shortNumber};
    if (text.text.isEmpty()) return {Outcome::Incomplete, SendingTexts::noSmsText};
    const String& gateway = ServiceAddresses::current().smsGateway;
    if (sms.usesGateway && !ServiceAddresses::exists(gateway))
        return {Outcome::Incomplete, SendingTexts::noSmsService};
    const DialupUse line({}, stop);
    if (sms.usesGateway)
        return SmsTransports::byGateway(gateway, {sms.login, sms.password, sms.apiId}, text, stop,
                                        times);
    if (sms.operatorName.isEmpty()) return {Outcome::Incomplete, SendingTexts::noOperator};

    const SmsOperatorRecord way = SmsOperatorTable().find(sms.operatorName, number);
    text.number = number.mid(way.cutLength);
    if (!way.service.url.isEmpty())
        return SmsTransports::byWebService(way.service, text, stop, times);
    if (!way.line.host.isEmpty() && way.line.port > 0)
        return SmsTransports::byLine(way.line, text, stop, times);
    if (!way.form.url.isEmpty()) return SmsTransports::byWebForm(way.form, text, stop, times);
    if (!way.mail.suffix.isEmpty() && !way.mail.server.isEmpty())
        return SmsTransports::byMail(way.mail, text, stop, times);
    return {Outcome::Incomplete, SendingTexts::noSmsRoute(sms.operatorName)};
}

}  // namespace vardex

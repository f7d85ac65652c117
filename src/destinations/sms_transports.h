#pragma once

#include "destinations/sms_operator_table.h"
#include "destinations/sms_sender.h"

namespace vardex {

struct SmsText {
    String number;
    String text;   ///< one line
    String email;  ///< may be empty
};

/// The five ways to send an SMS. Their fixed words are in wire_words.h.
namespace SmsTransports {

struct Account {
    String login, password, apiId;
};
SendResult byGateway(const String& address, const Account& account, const SmsText& sms,
                     const StopToken& stop, const SendTimes& times);
SendResult byWebService(const SmsOperatorRecord::Service& service, const SmsText& sms,
                        const StopToken& stop, const SendTimes& times);
SendResult byWebForm(const SmsOperatorRecord::Form& form, const SmsText& sms, const StopToken& stop,
                     const SendTimes& times);
SendResult byLine(const SmsOperatorRecord::Line& line, const SmsText& sms, const StopToken& stop,
                  const SendTimes& times);
SendResult byMail(const SmsOperatorRecord::Mail& mail, const SmsText& sms, const StopToken& stop,
                  const SendTimes& times);

}  // namespace SmsTransports

}  // namespace vardex

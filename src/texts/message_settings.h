#pragma once

#include "texts/text.h"

/// The windows of the destinations that send a short text: to a computer, and by Skype.
namespace vardex {

namespace MessageSettingsTexts {
inline constexpr Text to{u"To", u"Кому"};
inline constexpr Text message{u"Message", u"Сообщение"};
inline constexpr Text toMissing{u"Say who gets the message.",
                                u"Укажите, кому отправить сообщение."};
inline constexpr Text messageMissing{u"Write a message.", u"Напишите сообщение."};
inline constexpr Text test{u"Send a test", u"Отправить для проверки"};
inline constexpr Text sending{u"The message is on its way…", u"Сообщение отправляется…"};
inline constexpr Text sent{u"The message was sent.", u"Сообщение отправлено."};
inline constexpr Text sentCaption{u"Message sent", u"Сообщение отправлено"};
inline constexpr Text failedCaption{u"Message not sent", u"Сообщение не отправлено"};
inline constexpr Name helpTopic{u"destinations"};
}  // namespace MessageSettingsTexts

namespace NetMessageTexts {
inline constexpr Text title{u"Message to a computer", u"Сообщение на компьютер"};
inline constexpr Text example{u"For example OFFICE or 192.168.0.5",
                              u"Например, OFFICE или 192.168.0.5"};
inline constexpr Text failed{
    u"The message did not get there. Check the computer's name, and whether it takes such "
    u"messages. "
    u"This computer needs the package smbclient.",
    u"Сообщение не дошло. Проверьте имя компьютера и то, принимает ли он такие сообщения. На этом "
    u"компьютере нужен пакет smbclient."};
}  // namespace NetMessageTexts

namespace SkypeTexts {
inline constexpr Text title{u"Skype message", u"Сообщение Skype"};
inline constexpr Text explanation{
    u"Skype no longer takes messages from other programs. What stands here is kept, but nothing is "
    u"sent.",
    u"Skype больше не принимает сообщения от других программ. То, что здесь указано, сохраняется, "
    u"но "
    u"ничего не отправляется."};
inline constexpr Text failed{
    u"Skype does not take messages from other programs. Use a mail or an SMS instead.",
    u"Skype не принимает сообщения от других программ. Используйте письмо или SMS."};
}  // namespace SkypeTexts

}  // namespace vardex

#pragma once

#include "texts/text.h"

/// The window with the lines to the internet that have to be dialled.
namespace vardex::DialupTexts {
inline constexpr Text title{u"Dial-up", u"Соединение через модем"};
inline constexpr Name helpTopic{u"dial-up"};

inline constexpr Text hint{
    u"For a computer without a permanent line: Vardex dials when it has something to send.",
    u"Для компьютера без постоянного подключения: Vardex звонит, когда есть что отправить."};
inline constexpr Text known{u"Known to the system:", u"Известные системе:"};
inline constexpr Text used{u"Dialled, in this order:", u"Использовать по порядку:"};
inline constexpr Text add{u"Add >", u"Добавить >"};
inline constexpr Text remove{u"< Remove", u"< Убрать"};
inline constexpr Text entry{u"The selected line", u"Выбранное подключение"};
inline constexpr Text login{u"User name:", u"Имя пользователя:"};
inline constexpr Text password{u"Password:", u"Пароль:"};
inline constexpr Text loginHint{u"Leave empty what the system knows already.",
                                u"Не заполняйте то, что система уже знает."};
inline constexpr Text breakAfterUse{u"Hang up when everything is sent",
                                    u"Разрывать соединение после отправки"};
inline constexpr Text keepConnected{u"Always keep the line up", u"Всегда поддерживать соединение"};

// Trying an entry.
inline constexpr Text test{u"Test", u"Проверить"};
inline constexpr Text testing{u"Dialling. This may take a minute…",
                              u"Устанавливается соединение. Это может занять минуту…"};
inline constexpr Text testCaption{u"Test of the line", u"Проверка соединения"};
inline constexpr Text works{u"The line works. It was hung up again.",
                            u"Соединение работает. Оно снова разорвано."};
inline constexpr Text isUp{u"A line is up already, so nothing was dialled.",
                           u"Соединение уже установлено, поэтому проверка не нужна."};
/// Why.
inline constexpr Text fails{u"No line. %1", u"Соединение не установлено. %1"};

// Why there is no line.
inline constexpr Text noService{
    u"This computer has no NetworkManager, which Vardex needs to dial. Install it.",
    u"На этом компьютере нет NetworkManager, без которого Vardex не может звонить. Установите "
    u"его."};
inline constexpr Text noEntry{u"The system no longer knows this entry.",
                              u"Система больше не знает это подключение."};
inline constexpr Text cardInUse{
    u"It would cut the cable connection that is up. In the network settings, name the network card "
    u"as its parent interface.",
    u"Это разорвало бы работающее кабельное соединение. Укажите в настройках сети сетевую карту "
    u"как родительский интерфейс."};
inline constexpr Text timedOut{u"Nobody has answered in time.", u"Ответ не получен вовремя."};
inline constexpr Text loginRefused{
    u"The provider has broken it off. Check user name and password.",
    u"Провайдер разорвал соединение. Проверьте имя пользователя и пароль."};
inline constexpr Text busy{u"The line is busy.", u"Линия занята."};
inline constexpr Text noDialTone{u"There is no dial tone. Is the telephone line plugged in?",
                                 u"Нет гудка. Подключена ли телефонная линия?"};
inline constexpr Text noAnswer{u"The provider does not answer.", u"Провайдер не отвечает."};
inline constexpr Text noNetwork{u"The mobile network does not let this modem in.",
                                u"Мобильная сеть не принимает этот модем."};
inline constexpr Text simCard{u"The SIM card is missing, or it wants its PIN.",
                              u"Нет SIM-карты, или она требует PIN-код."};
inline constexpr Text noModem{u"The modem is missing or does not answer.",
                              u"Модем не найден или не отвечает."};
inline constexpr Text broken{
    u"The system could not connect. The log of NetworkManager may say why.",
    u"Системе не удалось соединиться. Причина может быть указана в журнале NetworkManager."};
}  // namespace vardex::DialupTexts

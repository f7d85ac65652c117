#pragma once

#include "texts/text.h"

/// The window with the account at the relay.
namespace vardex::RelayTexts {
inline constexpr Text title{u"Relay", u"Ретранслятор"};
inline constexpr Name helpTopic{u"relay"};

inline constexpr Text hint{
    u"Where the internet does not reach this computer, behind a router for example, a relay does: "
    u"browsers go there, and see your cameras through it.",
    u"Если компьютер недоступен из интернета, например стоит за роутером, поможет ретранслятор: "
    u"браузер обращается к нему и через него видит ваши камеры."};
inline constexpr Text isOn{u"Make this computer reachable through the relay",
                           u"Открыть доступ к компьютеру через ретранслятор"};
inline constexpr Text account{u"Your account at the relay", u"Учётная запись на ретрансляторе"};
inline constexpr Text address{u"Your address:", u"Ваш адрес:"};
inline constexpr Text login{u"User name:", u"Имя пользователя:"};
inline constexpr Text password{u"Password:", u"Пароль:"};
inline constexpr Text accountHint{
    u"The relay gives you both. They open the web page as well, as long as the relay is on.",
    u"Их выдаёт ретранслятор. Пока он включён, они подходят и для входа на веб-страницу."};
inline constexpr Text createAccount{u"Register", u"Зарегистрироваться"};
inline constexpr Text statistics{u"Statistics", u"Статистика"};

// How it stands now.
inline constexpr Text noService{
    u"There is no relay yet. The help says how to use one of your own.",
    u"Ретранслятора пока нет. В справке сказано, как подключить собственный."};
inline constexpr Text off{u"Switched off.", u"Выключено."};
inline constexpr Text webServerOff{
    u"The web server is off, so there is nothing to show. Switch it on in the settings.",
    u"Веб-сервер выключен, и показывать нечего. Включите его в настройках."};
inline constexpr Text noAccount{u"Register first: there is no account yet.",
                                u"Сначала зарегистрируйтесь: учётной записи ещё нет."};
inline constexpr Text connecting{u"Connecting…", u"Идёт подключение…"};
inline constexpr Text noAnswer{u"The relay does not answer. It is tried again.",
                               u"Ретранслятор не отвечает. Попытки продолжаются."};
inline constexpr Text untrusted{
    u"Not connected: nobody vouches for the relay's certificate. It is tried again.",
    u"Нет подключения: сертификат ретранслятора не заслуживает доверия. Попытки продолжаются."};
inline constexpr Text connected{u"Connected: your cameras are at the address above.",
                                u"Подключено: камеры видны по адресу выше."};
inline constexpr Text webServerSilent{
    u"Connected, but the web server of this program does not answer.",
    u"Подключено, но веб-сервер этой программы не отвечает."};

// Registering and asking.
inline constexpr Text registerOther{
    u"This user name or password is not the stored one. Register with them?",
    u"Имя пользователя или пароль отличаются от сохранённых. Зарегистрироваться с ними?"};
inline constexpr Text asking{u"The relay is being asked…", u"Запрос к ретранслятору…"};
/// What went wrong.
inline constexpr Text notRegistered{u"The relay has given no account. %1",
                                    u"Ретранслятор не выдал учётную запись. %1"};
inline constexpr Text notRegisteredCaption{u"No account", u"Нет учётной записи"};
inline constexpr Text noServers{u"No relay is to be found there.", u"Ретранслятор не найден."};
inline constexpr Text silent{u"It does not answer. Try again later.",
                             u"Он не отвечает. Повторите попытку позже."};
inline constexpr Text senseless{u"Its answer makes no sense.", u"Его ответ непонятен."};
inline constexpr Text certificate{u"Nobody vouches for its certificate.",
                                  u"Его сертификат не заслуживает доверия."};
inline constexpr Text noStatistics{u"The relay did not answer. Try again later.",
                                   u"Ретранслятор не ответил. Повторите попытку позже."};
inline constexpr Text emptyStatistics{u"The relay has counted nothing yet.",
                                      u"Ретранслятор пока ничего не насчитал."};
}  // namespace vardex::RelayTexts

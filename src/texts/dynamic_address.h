#pragma once

#include "texts/text.h"

/// The window with the account at the address service.
namespace vardex::DynamicAddressTexts {
inline constexpr Text title{u"Dynamic address", u"Динамический адрес"};
inline constexpr Name helpTopic{u"dynamic-address"};

inline constexpr Text hint{
    u"Most providers give this computer another internet address now and then. The address service "
    u"always knows the latest one, and leads browsers to your cameras.",
    u"Большинство провайдеров время от времени меняют адрес компьютера в интернете. Служба адресов "
    u"всегда знает последний и приводит браузеры к вашим камерам."};
inline constexpr Text account{u"Your account at the service", u"Учётная запись в службе"};
inline constexpr Text login{u"User name:", u"Имя пользователя:"};
inline constexpr Text password{u"Password:", u"Пароль:"};
inline constexpr Text address{u"Your address:", u"Ваш адрес:"};
inline constexpr Text createAccount{u"Get an account", u"Получить учётную запись"};
inline constexpr Text accountHint{u"No account yet? The service gives you one at once.",
                                  u"Нет учётной записи? Служба сразу выдаст её."};
inline constexpr Text isOn{u"Keep the address of this computer registered",
                           u"Сообщать службе адрес этого компьютера"};
inline constexpr Text everybodySees{
    u"Pictures that a destination puts on the web page need no password: everybody who knows the "
    u"address can see them.",
    u"Изображения, которые назначение помещает на веб-страницу, видны без пароля всем, кто знает "
    u"адрес."};

// How it stands now.
inline constexpr Text noService{
    u"There is no address service yet. The help says how to use one of your own.",
    u"Службы адресов пока нет. В справке сказано, как подключить собственную."};
inline constexpr Text off{u"Switched off.", u"Выключено."};
inline constexpr Text webServerOff{
    u"The web server is off, so there is nothing to find. Switch it on in the settings.",
    u"Веб-сервер выключен, и находить нечего. Включите его в настройках."};
inline constexpr Text trying{u"The address is being registered…", u"Адрес регистрируется…"};
/// An address with its port.
inline constexpr Text registered{u"Registered: browsers are sent to %1.",
                                 u"Зарегистрировано: браузеры направляются на %1."};
/// What the service has said.
inline constexpr Text failing{u"Not registered; it is tried again. %1",
                              u"Не зарегистрировано, попытки продолжаются. %1"};
inline constexpr Text notDialled{
    u"This computer has no address of its own on the internet: no line is dialled.",
    u"У этого компьютера нет собственного адреса в интернете: соединение не установлено."};

// Getting an account.
inline constexpr Text replaceAccount{
    u"A new account takes the place of the one that is entered here. Do you want that?",
    u"Новая учётная запись заменит указанную здесь. Продолжить?"};
inline constexpr Text creating{u"The service is being asked…", u"Запрос к службе…"};
inline constexpr Text created{
    u"You have an account now. It is stored already, also if you leave this window with "
    u"\"Cancel\".",
    u"Учётная запись получена. Она уже сохранена, даже если закрыть это окно кнопкой «Отмена»."};
inline constexpr Text createdCaption{u"Account received", u"Учётная запись получена"};
/// What went wrong.
inline constexpr Text notCreated{u"The service has given no account. %1",
                                 u"Служба не выдала учётную запись. %1"};
inline constexpr Text notCreatedCaption{u"No account", u"Нет учётной записи"};
/// The port of the web server.
inline constexpr Text behindRouter{
    u"The internet does not reach this computer directly. Let your router forward port %1 to it, "
    u"or use the relay.",
    u"Этот компьютер недоступен из интернета напрямую. Настройте в роутере перенаправление порта "
    u"%1 на него или используйте ретранслятор."};
inline constexpr Text behindRouterCaption{u"Behind a router", u"Компьютер за роутером"};
}  // namespace vardex::DynamicAddressTexts

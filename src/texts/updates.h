#pragma once

#include "texts/text.h"

/// What the program says about updates, whoever has started them.
namespace vardex::UpdateTexts {

/// What it is, the day on which it was published, its size.
inline constexpr Text notice{u"An update is ready: %1\nPublished: %2\nTo download: %3",
                             u"Готово обновление: %1\nОпубликовано: %2\nРазмер загрузки: %3"};
/// Not the program itself: what people call these parts.
inline constexpr Text parts{u"parts of Vardex (%1)", u"части Vardex (%1)"};
inline constexpr Text someParts{u"parts of Vardex", u"части Vardex"};
inline constexpr Text unknownSize{u"size unknown", u"размер неизвестен"};
inline constexpr Text cannotInstall{
    u"This copy of Vardex cannot replace itself. Whoever installed it, an administrator or the "
    u"system's packages, also brings the new version.",
    u"Эта копия Vardex не может заменить себя сама. Новую версию установит тот, кто установил и "
    u"эту: администратор или система пакетов."};
inline constexpr Text installNow{u"Install it now? Vardex starts anew afterwards.",
                                 u"Установить сейчас? После этого Vardex запустится заново."};

// While it goes on.
inline constexpr Text checking{u"Asking for a new version…", u"Проверка новой версии…"};
inline constexpr Text installing{u"The update is being loaded and installed…",
                                 u"Обновление загружается и устанавливается…"};

// How it has ended.
inline constexpr Text installed{
    u"The update is installed. Vardex starts anew as soon as its dialogs are closed.",
    u"Обновление установлено. Vardex запустится заново, как только будут закрыты его диалоги."};
inline constexpr Text newest{u"This is the newest version.", u"Установлена самая новая версия."};
inline constexpr Text nothingOffered{u"The server offers no updates.",
                                     u"Сервер не предлагает обновлений."};
/// Why.
inline constexpr Text failed{u"Vardex was not updated, and nothing has changed. %1",
                             u"Vardex не обновлён, ничего не изменилось. %1"};

// Why it has failed.
inline constexpr Text noAnswer{
    u"The server could not be reached. Check the connection to the internet, or try again later.",
    u"Не удалось связаться с сервером. Проверьте подключение к интернету или попробуйте позже."};
inline constexpr Text notSigned{
    u"What came in place of the offer is not from the makers of Vardex.",
    u"То, что пришло вместо сведений об обновлении, создано не разработчиками Vardex."};
inline constexpr Text unreadable{u"This version does not understand the server's offer.",
                                 u"Эта версия не понимает сведений об обновлении."};
inline constexpr Text oldOffer{
    u"An earlier offer came once more. Somebody may be keeping the new one from this computer.",
    u"Снова пришли прежние сведения об обновлении. Возможно, кто-то скрывает от этого компьютера "
    u"новые."};
inline constexpr Text unsafeNames{u"The update would write outside its own folder.",
                                  u"Обновление записало бы файлы за пределами своей папки."};
inline constexpr Text noFile{u"A file could not be loaded. Please try again later.",
                             u"Не удалось загрузить файл. Попробуйте позже."};
inline constexpr Text wrongFile{u"A loaded file is not the one that the makers have signed.",
                                u"Загруженный файл — не тот, который подписан разработчиками."};
inline constexpr Text badArchive{u"A loaded file is damaged.", u"Загруженный файл повреждён."};
inline constexpr Text disk{u"Its folder cannot be written, or the disk is full.",
                           u"Не удалось записать файлы в папку программы, или диск заполнен."};
inline constexpr Text doesNotRun{u"The new version does not start on this computer.",
                                 u"Новая версия не запускается на этом компьютере."};
inline constexpr Text busy{u"Vardex is being updated already.", u"Vardex уже обновляется."};

}  // namespace vardex::UpdateTexts

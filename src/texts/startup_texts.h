#pragma once

#include "texts/text.h"

/// What the program itself says, with or without a window, and the names that it gives.
namespace vardex::StartupTexts {

/// Each followed by the smallest free number.
inline constexpr Text newSourceName{u"Source ", u"Источник "};
inline constexpr Text newActionName{u"Destination ", u"Назначение "};
inline constexpr Text newZoneName{u"Zone ", u"Зона "};
inline constexpr Text newMarkName{u"Mark ", u"Метка "};
/// The destination that a first start makes, and its folder in the archive; the one for films.
inline constexpr Text motionPictures{u"Motion", u"Движение"};
inline constexpr Text motionFilms{u"Motion films", u"Видео движения"};

inline constexpr Text alreadyRunning{u"Vardex is already running.", u"Vardex уже работает."};

inline constexpr Text noWindow{u"The window could not be opened.", u"Не удалось открыть окно."};

/// Address, login, password.
inline constexpr Text firstLogin{
    u"The cameras in a browser: %1\nLogin: %2\nPassword: %3\n"
    u"This file goes away when the password is changed.",
    u"Камеры в браузере: %1\nИмя пользователя: %2\nПароль: %3\n"
    u"Этот файл исчезнет, когда пароль будет изменён."};
inline constexpr Text firstLoginFile{u"How to see the cameras in a browser is written in %1",
                                     u"Как увидеть камеры в браузере, написано в файле %1"};

/// The folder with what was kept.
inline constexpr Text settingsRecovered{
    u"The settings file was damaged or missing. The previous settings are in use; please check "
    u"them. A damaged file is kept in %1.",
    u"Файл настроек был повреждён или отсутствовал. Используются предыдущие настройки, проверьте "
    u"их. Повреждённый файл сохраняется в папке %1."};
inline constexpr Text settingsLost{
    u"The settings file was damaged, and so were the previous settings. Please set up your sources "
    u"again. The damaged files are kept in %1.",
    u"Файл настроек и предыдущие настройки были повреждены. Настройте источники заново. "
    u"Повреждённые файлы сохраняются в папке %1."};
inline constexpr Text settingsNotSaved{
    u"The settings could not be saved. Make room on the disk, and make sure that you may write to "
    u"the folder %1.",
    u"Не удалось сохранить настройки. Освободите место на диске и проверьте, что вам разрешена "
    u"запись в папку %1."};

inline constexpr Text autorunFailed{u"The system refused to start Vardex automatically.",
                                    u"Система отказалась запускать Vardex автоматически."};
inline constexpr Text autorunOnlyLoggedIn{
    u"Vardex will start when you log in and end when you log out. To keep it running, an "
    u"administrator has to allow it: loginctl enable-linger %1",
    u"Vardex будет запускаться при входе в систему и завершаться при выходе. Чтобы он работал "
    u"постоянно, администратор должен это разрешить: loginctl enable-linger %1"};

inline constexpr Text rebootRefused{
    u"A camera's driver hangs. The computer should be restarted, but the system refused it.",
    u"Драйвер камеры завис. Компьютер нужно перезагрузить, но система отказала в этом."};

/// The source's name.
inline constexpr Text diskFull{
    u"The pictures of \"%1\" are not stored: the archive's disk is full or cannot be written.",
    u"Изображения источника «%1» не сохраняются: диск архива заполнен или недоступен для записи."};
inline constexpr Text diskOk{u"The pictures of \"%1\" are stored again.",
                             u"Изображения источника «%1» снова сохраняются."};

/// The name of a source or destination.
inline constexpr Text noThread{
    u"The computer has too little memory, or too many programs run, to start \"%1\". Please close "
    u"some; Vardex keeps trying.",
    u"Не удаётся запустить «%1»: не хватает памяти или работает слишком много программ. Закройте "
    u"лишние; Vardex будет повторять попытки."};
inline constexpr Text clockSet{
    u"The computer's clock was set. So that no recording is lost by mistake, none will be deleted "
    u"because of its age for a day.",
    u"Часы компьютера были переведены. Чтобы ни одна запись не пропала по ошибке, в течение суток "
    u"записи не будут удаляться из-за возраста."};

}  // namespace vardex::StartupTexts

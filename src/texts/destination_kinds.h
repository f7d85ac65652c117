#pragma once

#include "settings/action_settings.h"
#include "texts/text.h"

/// What people call the kinds of destinations, and what each of them does.
namespace vardex::DestinationKindTexts {

/// In the order in which lists offer them.
inline constexpr TextMap labels{{
    {ActionKinds::picture, u"Save picture", u"Сохранить кадр"},
    {ActionKinds::video, u"Record video", u"Записать видео"},
    {ActionKinds::videoDevice, u"Record as the camera sends it", u"Записать поток камеры"},
    {ActionKinds::pictureWeb, u"Picture for a web page", u"Кадр для веб-страницы"},
    {ActionKinds::sendMail, u"Send mail", u"Отправить письмо"},
    {ActionKinds::uploadFtp, u"Upload by FTP", u"Загрузить по FTP"},
    {ActionKinds::uploadHttp, u"Upload by HTTP", u"Загрузить по HTTP"},
    {ActionKinds::sendSms, u"Send SMS", u"Отправить SMS"},
    {ActionKinds::sendNetwork, u"Message to a computer", u"Сообщение на компьютер"},
    {ActionKinds::playMedia, u"Play a sound", u"Проиграть звук"},
    {ActionKinds::runProgram, u"Run a program", u"Запустить программу"},
    {ActionKinds::showWindow, u"Show the main window", u"Показать главное окно"},
    {ActionKinds::stamp, u"Count visits", u"Считать визиты"},
    {ActionKinds::sendSkype, u"Skype message", u"Сообщение Skype"},
}};

inline constexpr TextMap descriptions{{
    {ActionKinds::picture,
     u"Saves pictures in the archive and, if you name a file, there as well. In its path, {y}, "
     u"{m}, {d}, {h}, {i}, {s} and {n} stand for "
     u"year, month, day, hour, minute, second and millisecond, and {#1-20} for a number that goes "
     u"round: /home/ann/{y-m-d}/{h-i-s}.jpg",
     u"Сохраняет кадры в архив и, если указать файл, также туда. В его пути {y}, {m}, {d}, {h}, "
     u"{i}, {s} и {n} означают год, "
     u"месяц, день, час, минуту, секунду и миллисекунду, а {#1-20} — номер по кругу: "
     u"/home/anna/{y-m-d}/{h-i-s}.jpg"},
    {ActionKinds::video,
     u"Records the pictures as video, with sound if you like. The files go into the archive, or "
     u"beside the path that you give; the time is added to their names.",
     u"Записывает кадры как видео, по желанию со звуком. Файлы попадают в архив или туда, куда "
     u"указывает путь; к их именам добавляется время."},
    {ActionKinds::videoDevice,
     u"Lets the camera's own stream go into a file, with all its pictures and sound. A path of "
     u"your own comes before the archive.",
     u"Пишет в файл поток самой камеры, со всеми кадрами и звуком. Если указан свой путь, запись "
     u"идёт туда, а не в архив."},
    {ActionKinds::pictureWeb,
     u"Keeps the newest picture where the web server finds it, for pages of your own. Its name is "
     u"the name of this destination.",
     u"Хранит последний кадр там, где его находит веб-сервер, для ваших собственных страниц. Имя "
     u"файла — это имя назначения."},
    {ActionKinds::sendMail,
     u"Sends a mail, with pictures if you like. Say under \"Mail settings\" to whom, and through "
     u"which provider: until then nothing is sent.",
     u"Отправляет письмо, по желанию с кадрами. Укажите в «Настройках письма», кому и через какого "
     u"провайдера: до этого ничего не отправляется."},
    {ActionKinds::uploadFtp,
     u"Puts each picture on an FTP server. The address may name the file like a path, with {y}, "
     u"{m}, {d}, {h}, {i}, {s}. Its folders have to exist.",
     u"Кладёт каждый кадр на FTP-сервер. В адресе можно задать имя файла, как в пути: {y}, {m}, "
     u"{d}, {h}, {i}, {s}. Папки должны существовать."},
    {ActionKinds::uploadHttp, u"Sends each picture to a web page, as a form with a file does.",
     u"Отправляет каждый кадр веб-странице, как это делает форма с файлом."},
    {ActionKinds::sendSms,
     u"Sends an SMS. Say under \"SMS settings\" to whom: until then nothing is sent. How many may "
     u"leave in an hour holds for all destinations together.",
     u"Отправляет SMS. Укажите в «Настройках SMS», кому: до этого ничего не отправляется. "
     u"Ограничение на число SMS в час действует для всех назначений вместе."},
    {ActionKinds::sendNetwork,
     u"Sends a short text to another computer of your network, which shows it in a window.",
     u"Отправляет короткий текст на другой компьютер вашей сети, и он появляется там в окне."},
    {ActionKinds::playMedia, u"Plays a sound on this computer: an alarm, or a voice.",
     u"Проигрывает звук на этом компьютере: сигнал тревоги или голос."},
    {ActionKinds::runProgram,
     u"Starts a program, or opens a file. In its arguments {picture} stands for the picture's path "
     u"in the archive, {source} for the camera, {time} for the time, {motion} for the milliseconds "
     u"since the motion began.",
     u"Запускает программу или открывает файл. В параметрах {picture} означает путь к кадру в "
     u"архиве, {source} — камеру, {time} — время, {motion} — миллисекунды с начала движения."},
    {ActionKinds::showWindow, u"Brings the main window to the front, so that you see what happens.",
     u"Выводит главное окно на передний план, чтобы вы увидели, что происходит."},
    {ActionKinds::stamp,
     u"Saves one picture for each motion, and writes on it how many visits there were today and in "
     u"30 days.",
     u"Сохраняет один кадр на каждое движение и пишет на нём, сколько визитов было сегодня и за 30 "
     u"дней."},
    {ActionKinds::sendSkype,
     u"Skype no longer takes messages from other programs, so nothing is sent. The pictures still "
     u"go into the archive. A mail or an SMS does what this did.",
     u"Skype больше не принимает сообщения от других программ, поэтому ничего не отправляется. "
     u"Кадры по-прежнему попадают в архив. Вместо этого подойдёт письмо или SMS."},
}};

// The same in every language: what a new destination begins with.
inline constexpr Name exampleFtpAddress{u"ftp://example.org/camera/{h-i-s}.jpg"};
inline constexpr Name exampleHttpAddress{u"https://example.org/upload"};
inline constexpr Name exampleCommand{u"/usr/bin/logger \"{source}: {picture}\""};
inline constexpr Name httpFieldName{u"picture"};
inline constexpr Name httpFileName{u"picture.jpg"};

}  // namespace vardex::DestinationKindTexts

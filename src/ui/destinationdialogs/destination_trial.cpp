#include "ui/destinationdialogs/destination_trial.h"

#include <QPainter>

#include "app/app_context.h"
#include "archive/path_template.h"
#include "destinations/command_text.h"
#include "destinations/picture_upload.h"
#include "frame/picture_files.h"
#include "platform/media_player.h"
#include "runtime/paths.h"
#include "settings/image_settings.h"
#include "texts/destination_editor.h"
#include "ui/destinationdialogs/try_sending.h"
#include "ui/widgets/ask_disk.h"
#include "ui/widgets/header_picture.h"
#include "ui/widgets/message_box.h"
#include "ui/widgets/progress_window.h"

namespace vardex {

namespace {

namespace T = DestinationEditorTexts;

bool tellFailure(QWidget* owner, const String& text) {
    showMessage(owner, {.text = text, .title = T::testFailed, .icon = QMessageBox::Warning});
    return false;
}

PreparedPicture testPicture(const DestinationSettings& destination) {
    QImage image(320, 240, QImage::Format_RGB32);
    image.fill(Qt::white);
    QPainter painter(&image);
    drawHeaderPicture(painter, image.rect().adjusted(40, 40, -40, -40), HeaderPicture::Camera);
    painter.end();
    return {Picture::fromImage(image), destination.imageSettings()};
}

}  // namespace

bool trySavingPicture(AppContext&, const DestinationSettings& destination, QWidget* owner) {
    const PreparedPicture picture = testPicture(destination);
    const String path = PathTemplate().expand(destination.path(), DateTime::now());
    if (path.isEmpty()) {
        showMessage(owner, T::pictureOnlyArchived);
        return false;
    }
    const auto isSaved =
        askDisk(owner, [=] { return savePictureFile(picture.image(), path, picture.quality()); });
    if (!isSaved) return false;
    if (!*isSaved) return tellFailure(owner, T::pictureNotSaved(path));
    showMessage(owner, {.text = T::pictureSaved(path), .title = T::tested});
    return true;
}

bool tryUpload(AppContext&, const DestinationSettings& destination, QWidget* owner) {
    const bool isSite = destination.kind() == DestinationKinds::uploadHttp;
    return trySending(
        owner,
        {T::uploading, isSite ? T::siteAnswered : T::uploaded, isSite ? T::sentToSite : T::tested,
         T::testFailed},
        [copy = DestinationSettings(destination.frozenCopy())](const StopToken& stop) {
            PathTemplate names;
            return PictureUpload::send(copy, testPicture(copy), DateTime::now(), names, stop);
        });
}

bool tryRunning(AppContext& context, const DestinationSettings& destination, QWidget* owner) {
    const CommandText command = parseCommandText(destination.path());
    const auto works = askDisk(owner, [command, processes = context.platform().processes] {
        return processes &&
               (command.isProgram
                    ? processes->launch({.program = command.target,
                                         .arguments = command.arguments,
                                         .folder = PathTools::parentFolder(command.target),
                                         .input = {}},
                                        Processes::Wait::No)
                    : processes->openDocument(command.target));
    });
    if (works && !*works) return tellFailure(owner, T::commandFailed);
    return works.has_value();
}

bool tryPlaying(AppContext&, const DestinationSettings& destination, QWidget* owner) {
    constexpr Milliseconds kLongest(3000), kPeriod(20);
    bool works = false;
    const auto play = [&, path = Paths::ofThisVersion(destination.path())](const StopToken& stop) {
        const std::unique_ptr<MediaPlayer> player = makeMediaPlayer(MediaOutput::Sound);
        // Its process has only just started, and may have much to load on a new computer.
        works = player->open(path, 2 * kLongest) && player->play();
        const std::int64_t end = tickMs() + kLongest.count();
        while (player->isBusy() && tickMs() < end && pause(stop, kPeriod)) player->news();
    };
    const ProgressTexts texts{.message = T::soundPlaying, .title = T::tested};
    if (runWithProgress(owner, texts, play) && !works) return tellFailure(owner, T::soundFailed);
    return works;
}

}  // namespace vardex

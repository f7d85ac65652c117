#include "app/first_start.h"

#include <unistd.h>

#include <cstdio>

#include "app/auto_setup.h"
#include "app/autorun.h"
#include "runtime/files.h"
#include "runtime/log.h"
#include "runtime/password.h"
#include "runtime/paths.h"
#include "settings/action_settings.h"
#include "texts/source_kinds.h"
#include "texts/startup_texts.h"

namespace vardex {

namespace {

void addCamera(SettingsDocument& settings, const String& device) {
    SourceSettings source = settings.makeSource(SourceKinds::device);
    source.setName(device);
    source.setAddress(device);
    source.setCaptureInterval(100);
    chooseProcessor(source, ProcessorKinds::motion);
    ProcessorSettings detector = findMotionDetector(source);

    const ActionSettings pictures =
        settings.makeAction(ActionKinds::picture, StartupTexts::motionPictures, 500);
    detector.appendChild(pictures);
    ZoneSettings zone = settings.makeZone(detector);
    zone.setTargets({pictures.id()});
    detector.appendChild(zone);

    settings.addSource(source);
    AutoSetup::remember(settings, {.attached = {device}});
}

void addScreen(SettingsDocument& settings) {
    SourceSettings source = settings.makeSource(SourceKinds::screen);
    source.setName(SourceKindTexts::labels(SourceKinds::screen));
    source.setCaptureInterval(500);
    chooseProcessor(source, ProcessorKinds::pacer);
    settings.addSource(source);
}

String noteFile() { return Paths::inData(FirstLogin::fileName); }

}  // namespace

bool FirstStart::addSource(SettingsDocument& settings, const FoundSources& found) {
    if (!found.attached.isEmpty())
        addCamera(settings, found.attached[0]);
    else if (found.hasScreen)
        addScreen(settings);
    else if (!found.test.isEmpty())
        addCamera(settings, found.test[0]);
    else
        return false;
    return true;
}

void FirstStart::openWebServer(SettingsDocument& settings) {
    WebServerSettings section = settings.webServerSettings();
    section.setEnabled(true);
    section.setLogin(Autorun::kServiceName);
    section.setPassword(randomLetters(16));
}

void FirstLogin::announce(const WebServerSettings& section, const String& url,
                          const String& windowCommand) {
    String note = StartupTexts::firstLogin(url, section.login(), section.password());
    if (!windowCommand.isEmpty()) note += u"\n\n"_s + StartupTexts::addFromAfar(windowCommand);
    if (!FileTools::writeFile(noteFile(), toByteString(note + u'\n'), FileTools::Access::OwnerOnly))
        return;
    const String where = StartupTexts::firstLoginFile(noteFile());
    writeLog(where);
    if (isLogShown()) return;
    std::puts(toByteString(isatty(STDOUT_FILENO) ? note : where).constData());
    std::fflush(stdout);
}

void FirstLogin::removeWhenChanged(const WebServerSettings& section) {
    const ByteString note = FileTools::readFile(noteFile());
    if (!note.isEmpty() && !note.contains(toByteString(section.password())))
        FileTools::remove(noteFile());
}

}  // namespace vardex

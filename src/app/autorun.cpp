#include "app/autorun.h"

#include <QDir>
#include <QStandardPaths>

#include "app/command_line.h"
#include "app/updates/installation.h"
#include "archive/disk_question.h"
#include "runtime/files.h"
#include "runtime/missing_disk.h"
#include "runtime/paths.h"
#include "texts/program_name.h"
#include "texts/startup_texts.h"

namespace vardex {

namespace {

/// One argument in the Exec line of a desktop entry.
String quoted(const String& argument) {
    String result;
    for (const QChar c : argument) {
        if (c == u'%') result += u'%';
        // Read twice: as the value of a key, then as a quoted argument.
        if (c == u'"' || c == u'`' || c == u'$') result += u"\\\\"_s;
        if (c == u'\\') result += u"\\\\\\"_s;
        result += c;
    }
    return u'"' + result + u'"';
}

}  // namespace

Autorun::Autorun(ServiceControl& services, StringList arguments)
    : services_(services), arguments_(std::move(arguments)) {}

UnitSpec Autorun::unit() const {
    const String services = qEnvironmentVariable("VARDEX_SERVICES");
    return {kServiceName, programName, startFile(), StringList{CommandLine::service} + arguments_,
            services.isEmpty() ? String() : QDir::current().absoluteFilePath(services)};
}

String Autorun::execLine() const {
    String line = u"Exec="_s + quoted(startFile());
    for (const String& argument : StringList{CommandLine::autostart} + arguments_)
        line += u' ' + quoted(argument);
    return line + u'\n';
}

String Autorun::desktopFile() const {
    return QStandardPaths::writableLocation(QStandardPaths::GenericConfigLocation) +
           u"/autostart/vardex.desktop"_s;
}

Autorun::Result Autorun::switchOn() const {
    if (services_.isAvailable()) {
        const String name = kServiceName;
        const bool watchesElsewhere = !services_.runsWith(unit()) && services_.running(name);
        if (!services_.install(unit())) return Result::Failed;
        if (watchesElsewhere) services_.stop(name), services_.start(name);
        FileTools::remove(desktopFile());
        return services_.enableLingering() ? Result::Done : Result::OnlyWhileLoggedIn;
    }
    const String entry =
        u"[Desktop Entry]\n"
        u"Type=Application\n"
        u"Name=%1\n"
        u"%2"_s.arg(String(programName), execLine());
    return FileTools::writeFile(desktopFile(), toByteString(entry)) ? Result::Done : Result::Failed;
}

Autorun::Result Autorun::switchOff() const {
    FileTools::remove(desktopFile());
    const String name = kServiceName;
    return !services_.installed(name) || services_.enable(name, false) ? Result::Done
                                                                       : Result::Failed;
}

Autorun::Result Autorun::keepOn() const {
    if (!services_.isAvailable()) return Result::Done;
    const String name = kServiceName;
    // The home folder may have been copied to a new computer, and have a new name there.
    const bool isOurs = services_.runsWith(unit());
    if (services_.startedByManager() || (isOurs && FileTools::exists(services_.program(name)))) {
        services_.enableLingering();
        return Result::Done;
    }
    // The user's own folder is also meant where an installed service names none.
    const bool isUsual = arguments_ == CommandLineOptions().dataFolderArguments() &&
                         services_.lastArgument(name, CommandLine::dataFolder).isEmpty();
    const bool isOurTurn =
        isOurs || isUsual || (services_.installed(name) && watchedFolder(services_).isEmpty());
    return isOurTurn ? switchOn() : Result::Done;
}

void Autorun::runBeside() const {
    const String name = kServiceName;
    if (!services_.startedByManager() && services_.runsWith(unit()) && services_.isEnabled(name))
        services_.start(name);
}

void Autorun::endBeside() const {
    if (!services_.startedByManager() && services_.runsWith(unit())) services_.stop(kServiceName);
}

void Autorun::showAtAlarm() const {
    UnitSpec window = unit();
    window.name += u"-window"_s;
    window.arguments[0] = CommandLine::alarm;
    services_.runOnce(window);
}

bool Autorun::isOn() const {
    return services_.runsWith(unit()) ||
           FileTools::readFile(desktopFile()).contains(toByteString(execLine()));
}

String Autorun::watchedFolder(ServiceControl& services) {
    if (!services.installed(kServiceName)) return {};
    const String named = services.lastArgument(kServiceName, CommandLine::dataFolder);
    const String folder = named.isEmpty() ? Paths::usualData() : named;
    const auto isThere = [folder] {
        return FileTools::folderExists(folder) || isDiskMissing(folder);
    };
    const auto answer = DiskQuestion().ask(folder, isThere, DiskQuestion::kAway);
    return answer == DiskQuestion::Answer::No ? String() : folder;
}

String Autorun::message(Result result) {
    switch (result) {
        case Result::Done:
            break;
        case Result::OnlyWhileLoggedIn:
            return StartupTexts::autorunOnlyLoggedIn(qEnvironmentVariable("USER"));
        case Result::Failed:
            return StartupTexts::autorunFailed;
    }
    return {};
}

}  // namespace vardex

#include "platform/linux/systemd_control.h"

#include <sys/socket.h>
#include <sys/un.h>
#include <unistd.h>

#include <QStandardPaths>
#include <cstddef>
#include <cstring>

#include "platform/linux/runtime_folder.h"
#include "platform/processes.h"
#include "runtime/files.h"
#include "runtime/paths.h"

namespace vardex {

namespace {

/// One word of a command line in a unit file.
String quoted(String word, bool isProgram) {
    word.replace(u'\\', QStringLiteral("\\\\"));
    word.replace(u'"', QStringLiteral("\\\""));
    word.replace(u'\n', QStringLiteral("\\n"));
    word.replace(u'%', QStringLiteral("%%"));
    // Variables are filled in everywhere but in the program's path.
    if (!isProgram) word.replace(u'$', QStringLiteral("$$"));
    return u'"' + word + u'"';
}

String argumentFile(const String& name) {
    return PathTools::join(runtimeFolder(), name + QStringLiteral(".argument"));
}

}  // namespace

String unitText(const UnitSpec& unit) {
    String command = quoted(unit.program, true);
    for (const String& argument : unit.arguments) command += u' ' + quoted(argument, false);
    return QStringLiteral(
               "[Unit]\n"
               "Description=%1\n"
               "StartLimitIntervalSec=0\n"
               "\n"
               "[Service]\n"
               "Type=notify\n"
               "ExecStart=%2\n"
               "Restart=on-failure\n"
               "RestartSec=1\n"
               "\n"
               "[Install]\n"
               "WantedBy=default.target\n")
        .arg(String(unit.description).replace(u'%', QStringLiteral("%%")), command);
}

SystemdControl::SystemdControl(String unitFolder, Runner run)
    : unitFolder_(std::move(unitFolder)), run_(std::move(run)) {}

String SystemdControl::unitFile(const String& name) const {
    return PathTools::join(unitFolder_, name + QStringLiteral(".service"));
}

bool SystemdControl::manage(const StringList& arguments) {
    return run_(StringList{QStringLiteral("systemctl"), QStringLiteral("--user")} + arguments);
}

bool SystemdControl::isAvailable() { return manage({QStringLiteral("show-environment")}); }

bool SystemdControl::installed(const String& name) { return FileTools::exists(unitFile(name)); }

bool SystemdControl::running(const String& name) {
    return manage({QStringLiteral("is-active"), name + QStringLiteral(".service")});
}

bool SystemdControl::install(const UnitSpec& unit) {
    return isAvailable() &&
           FileTools::writeFile(unitFile(unit.name), toByteString(unitText(unit))) &&
           manage({QStringLiteral("daemon-reload")}) && enable(unit.name, true);
}

bool SystemdControl::enable(const String& name, bool on) {
    return installed(name) && manage({on ? QStringLiteral("enable") : QStringLiteral("disable"),
                                      name + QStringLiteral(".service")});
}

bool SystemdControl::start(const String& name, const String& argument) {
    if (!installed(name) || running(name)) return false;
    const String note = argumentFile(name);
    FileTools::remove(note);
    if (!argument.isEmpty() &&
        !FileTools::writeFile(note, toByteString(argument), FileTools::Access::OwnerOnly))
        return false;
    return manage({QStringLiteral("start"), name + QStringLiteral(".service")});
}

bool SystemdControl::stop(const String& name) {
    return manage({QStringLiteral("stop"), name + QStringLiteral(".service")});
}

bool SystemdControl::remove(const String& name) {
    if (!installed(name)) return false;
    enable(name, false);
    return FileTools::remove(unitFile(name)) && manage({QStringLiteral("daemon-reload")});
}

bool SystemdControl::enableLingering() {
    return run_({QStringLiteral("loginctl"), QStringLiteral("--no-ask-password"),
                 QStringLiteral("enable-linger")});
}

bool SystemdControl::startedByManager() {
    return qEnvironmentVariableIntValue("SYSTEMD_EXEC_PID") == getpid();
}

String SystemdControl::startArgument(const String& name) {
    const String note = argumentFile(name);
    const String argument = toString(FileTools::readFile(note));
    FileTools::remove(note);
    return argument;
}

void SystemdControl::notifyReady() {
    ByteString path = qgetenv("NOTIFY_SOCKET");
    sockaddr_un address{};
    if (path.isEmpty() || path.size() >= static_cast<qsizetype>(sizeof address.sun_path)) return;
    if (path[0] == '@') path[0] = '\0';  // a name without a file
    address.sun_family = AF_UNIX;
    std::memcpy(address.sun_path, path.constData(), static_cast<std::size_t>(path.size()));
    const int fd = socket(AF_UNIX, SOCK_DGRAM | SOCK_CLOEXEC, 0);
    constexpr char kReady[] = "READY=1";
    if (fd < 0) return;
    sendto(fd, kReady, sizeof kReady - 1, MSG_NOSIGNAL, reinterpret_cast<sockaddr*>(&address),
           static_cast<socklen_t>(offsetof(sockaddr_un, sun_path) +
                                  static_cast<std::size_t>(path.size())));
    close(fd);
}

std::unique_ptr<ServiceControl> makeServiceControl() {
    const String folder = QStandardPaths::writableLocation(QStandardPaths::GenericConfigLocation) +
                          QStringLiteral("/systemd/user");
    return std::make_unique<SystemdControl>(folder, [](const StringList& command) {
        // A manager that does not answer must not hold up the program.
        const StringList limited = StringList{QStringLiteral("10")} + command;
        return makeProcesses()->launch({QStringLiteral("timeout"), limited, {}, {}},
                                       Processes::Wait::Yes);
    });
}

}  // namespace vardex

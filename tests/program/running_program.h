#pragma once

#include <QProcess>
#include <QTemporaryDir>

#include "runtime/datetime.h"
#include "runtime/text.h"

namespace vardex {

/// The real program as somebody starts it, in a world of its own: data folder, home, run-time
/// folder. Killed when the test ends. It finds the services that a file "services" in its world
/// names, else none.
class RunningProgram {
public:
    /// Ours: the one that DISPLAY names.
    enum class Display { None, Ours };
    explicit RunningProgram(const QTemporaryDir& world, const StringList& arguments = {},
                            Display display = Display::None,
                            const String& program = String::fromUtf8(VARDEX_PROGRAM));
    ~RunningProgram();

    static String dataFolder(const QTemporaryDir& world);

    int pid() const { return static_cast<int>(process_.processId()); }
    bool isRunning() const { return process_.state() == QProcess::Running; }
    /// Asks it to end as the system does; how long that took. Negative: it did not, or not well.
    Milliseconds terminate();
    void kill();
    /// Waits until it ends by itself; the exit code, negative when it does not or crashed.
    int waitForEnd(Milliseconds limit);

private:
    QProcess process_;
};

}  // namespace vardex

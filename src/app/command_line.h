#pragma once

#include "settings/interface_settings.h"

namespace vardex {

namespace CommandLine {
/// Runs the program as a service.
inline constexpr Name service{u"--service"};
/// The folder follows.
inline constexpr Name dataFolder{u"--data-dir="};
/// For a desktop that starts the program by itself: nobody may be there to enter a password.
inline constexpr Name autostart{u"--autostart"};
/// What somebody types on another computer to run this command, word by word, on this one.
String fromAfar(const StringList& words);
}  // namespace CommandLine

/// What the program was asked to do.
struct CommandLineOptions {
    enum class Task {
        Run,
        RunService,
        InstallService,
        DisableService,
        UninstallService,
        Uninstall,
        TellVersion,
        Help,
        Misused,  ///< an unknown option, or one of the tasks with something else beside it
    };
    /// All but Run stand alone on the command line, but for the data folder.
    Task task = Task::Run;
    String dataFolder;  ///< absolute; empty: the user's own
    bool hidden = false;
    bool autostart = false;
    bool debugLog = false;
    int waitSeconds = 0;  ///< above 0: end by itself after that time

    /// All options, a line each.
    static String help();

    /// The arguments behind the program's name.
    static CommandLineOptions parse(const StringList& arguments);
    /// What another process of the program needs to find the same data.
    StringList dataFolderArguments() const;
    /// For a desktop that brings back at the next log-in what runs now.
    StringList forNextSession(bool hidden) const;

    /// Whether somebody, and not the desktop by itself, wants to see the window now.
    bool isForUser() const { return !hidden && !autostart; }
    /// Whether the program begins with its window.
    bool showsWindow(const InterfaceSettings& settings) const;
};

}  // namespace vardex

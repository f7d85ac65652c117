#pragma once

#include <memory>
#include <optional>
#include <vector>

#include "runtime/thread.h"

namespace vardex {

struct Command {
    String program;
    StringList arguments;  ///< each as it is; no shell reads them
    String folder;         ///< to work in; empty: ours
    ByteString input;      ///< for its standard input
};

struct ProcessEntry {
    int pid = 0, parentPid = 0;
    String program;  ///< the full path
    StringList arguments;
};

/// Other programs: start them, see them, end them. All on the same user's account.
struct Processes {
    virtual ~Processes() = default;
    enum class Wait { No, Yes };
    /// True when it started, and with Wait::Yes when it ended with success. A script that does not
    /// name its shell gets /bin/sh. When it answers false errno says why it did not start; 0: it
    /// did.
    virtual bool launch(const Command& command, Wait wait, const StopToken& stop = {}) = 0;
    /// What the command writes until it has ended, with success and in time; else nothing.
    virtual std::optional<ByteString> ask(const Command& command, Milliseconds limit,
                                          const StopToken& stop = {}) = 0;
    /// A file, folder or address, with whatever the desktop uses for it. False when it is missing,
    /// or when that has failed within the time; what still runs then has most likely opened it.
    virtual bool openDocument(const String& target, Milliseconds patience = {}) = 0;
    virtual std::vector<ProcessEntry> list() = 0;
    virtual bool kill(int pid) = 0;
};

std::unique_ptr<Processes> makeProcesses();

}  // namespace vardex

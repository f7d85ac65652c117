#pragma once

#include "platform/processes.h"

/// Starting other programs, and waiting for their end.
namespace vardex {

/// Where a child reads and writes. Below 0: nowhere.
struct ChildStreams {
    int input = -1, output = -1;
};
/// Starts the command in a session of its own, with nothing of ours but the environment and the
/// streams; the process id, or an error number below 0. Does not look at Command::input.
int startChild(const Command& command, const ChildStreams& streams = {});

/// False when the stop or the end of the time came first. A negative time has no end.
bool waitForEnd(int pid, const StopToken& stop, int timeMs);
/// Takes the exit status of a child that nobody waits for, or it would stay in the process list.
void reapLater(int pid);

}  // namespace vardex

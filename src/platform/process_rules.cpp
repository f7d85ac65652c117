#include "platform/process_rules.h"

#include <algorithm>
#include <functional>

#include "runtime/files.h"
#include "runtime/paths.h"

namespace vardex {

String programFile(const Command& command) {
    if (command.folder.isEmpty() || FileTools::exists(command.program)) return command.program;
    const String inFolder = PathTools::join(command.folder, command.program);
    // A bare name may also be one of the system's programs.
    return FileTools::exists(inFolder) ? inFolder : command.program;
}

bool isSameProgram(const String& a, const String& b) {
    if (a.isEmpty() || b.isEmpty()) return false;
    const bool whole = a.contains(u'/') && b.contains(u'/');
    return whole ? a == b : PathTools::fileNameOf(a) == PathTools::fileNameOf(b);
}

std::vector<int> processesToEnd(const std::vector<ProcessEntry>& all, const String& program,
                                Descendants descendants, int ownPid) {
    std::vector<int> pids;
    const std::function<void(int)> add = [&](int pid) {
        if (pid == ownPid || std::find(pids.begin(), pids.end(), pid) != pids.end()) return;
        if (descendants == Descendants::End)
            for (const ProcessEntry& entry : all)
                if (entry.parentPid == pid && entry.pid != pid) add(entry.pid);
        pids.push_back(pid);
    };
    for (const ProcessEntry& entry : all)
        if (isSameProgram(entry.program, program)) add(entry.pid);
    return pids;
}

}  // namespace vardex

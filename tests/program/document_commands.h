#pragma once

#include <QRegularExpression>

#include "runtime/files.h"

namespace vardex {

/// The commands of a document in docs/, as they stand there; the first one that fails ends them.
inline ByteString documentCommands(const String& name) {
    const String document =
        toString(FileTools::readFile(String::fromUtf8(VARDEX_SOURCES) + u"/docs/"_s + name));
    static const QRegularExpression block(u"```sh\n(.*?)```"_s,
                                          QRegularExpression::DotMatchesEverythingOption);
    String commands = u"set -e\n"_s;
    for (auto all = block.globalMatch(document); all.hasNext();) commands += all.next().captured(1);
    return toByteString(commands);
}

}  // namespace vardex

#pragma once

#include <QTemporaryDir>

#include "runtime/text.h"

namespace vardex {

/// The commands of a document in docs/, as they stand there; the first one that fails ends them.
String documentCommands(const String& name);

/// A user who follows a document, with a home and a source folder of their own.
class Reader {
public:
    Reader();

    String home() const { return world_.filePath(u"home"_s); }
    String data() const { return home() + u"/.local/share/vardex"_s; }
    /// Stands in for a program of the system.
    void putTool(const String& name, const ByteString& script) const;
    /// Empty; else what was said until a command failed.
    String follow(const String& commands) const;

private:
    String tools() const { return world_.filePath(u"tools"_s); }

    const QTemporaryDir world_;
};

}  // namespace vardex

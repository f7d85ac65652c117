#pragma once

#include "runtime/text.h"

namespace vardex {

class SkinnedWindow;

/// The skins that there are: those that ship with the program, and packages that the user has put
/// into the skin folder. A skin is known by its file's name without the extension.
class Skins {
public:
    /// Looks at both folders again.
    void rescan();

    /// The shipped ones first, each name once.
    StringList names() const;
    bool has(const String& name) const { return !packagePath(name).isEmpty(); }
    /// The skin for whoever has chosen none, or one that is gone.
    static String defaultName();
    /// A shipped skin wins over a user's of the same name; empty when there is none.
    String packagePath(const String& name) const;

private:
    StringMap builtIn_, packages_;
};

/// Reads a package into the window. False, and nothing has changed, when it is no skin.
bool loadSkin(SkinnedWindow& window, const String& packagePath);

}  // namespace vardex

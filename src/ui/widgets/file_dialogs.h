#pragma once

#include <functional>
#include <utility>
#include <vector>

#include "runtime/text.h"

class QWidget;

namespace vardex {

struct FileDialog {
    enum class Mode { Open, Save };

    String title = {};
    Mode mode = Mode::Open;
    /// What the user reads, and a pattern like "*.jpg;*.png".
    std::vector<std::pair<String, String>> filters = {};
    int filterIndex = 0;
    /// Where it begins; may name a file.
    String folder = {};
    /// For Save: added to a name without one; no dot.
    String defaultExtension = {};
};

/// For a picture of any format that the program reads.
FileDialog pictureFileDialog();
/// For a sound. Without a folder it proposes one of the program's own.
FileDialog soundFileDialog(const String& folder);

/// The chosen path; empty when cancelled.
String showFileDialog(QWidget* owner, const FileDialog& dialog);
/// The chosen folder; empty when cancelled. A start folder that does not exist is ignored.
String browseForFolder(QWidget* owner, const String& title, const String& startFolder = {});

/// For tests: chooses in place of a person. An empty function shows dialogs again.
void chooseFilesWith(std::function<String(const FileDialog&)> choice);

}  // namespace vardex

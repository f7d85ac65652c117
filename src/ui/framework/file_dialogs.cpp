#include "ui/framework/file_dialogs.h"

#include <QFileDialog>

#include "ui/framework/attended.h"
#include "ui/framework/folder_browser.h"
#include "ui/framework/modal.h"

namespace vardex {
inline namespace framework {

namespace {

std::function<String(const FileDialog&)> choiceFunction;

StringList nameFilters(const FileDialog& dialog) {
    StringList filters;
    for (const auto& [name, pattern] : dialog.filters) {
        filters.append(String("%1 (%2)").arg(name, String(pattern).replace(';', ' ')));
    }
    return filters;
}

}  // namespace

String showFileDialog(Window* owner, const FileDialog& dialog) {
    if (choiceFunction) return choiceFunction(dialog);
    if (!isAttended()) return {};
    const bool save = dialog.mode == FileDialog::Mode::Save;
    QFileDialog window(owner ? owner->widget() : nullptr, dialog.title);
    window.setObjectName(String::number(kFileDialogId));
    window.setOption(QFileDialog::DontUseNativeDialog);
    window.setAcceptMode(save ? QFileDialog::AcceptSave : QFileDialog::AcceptOpen);
    window.setFileMode(save ? QFileDialog::AnyFile : QFileDialog::ExistingFile);
    window.setDefaultSuffix(dialog.defaultExtension);
    const StringList filters = nameFilters(dialog);
    if (!filters.isEmpty()) {
        window.setNameFilters(filters);
        window.selectNameFilter(filters.value(dialog.filterIndex, filters.first()));
    }
    const QFileInfo start(dialog.folder);
    if (start.isDir()) {
        window.setDirectory(start.filePath());
    } else if (!dialog.folder.isEmpty()) {
        window.setDirectory(start.path());
        window.selectFile(start.fileName());
    }
    if (runModal(window) != QDialog::Accepted) return {};
    return window.selectedFiles().value(0);
}

String browseForFolder(Window* owner, const String& title, const String& startFolder) {
    if (choiceFunction) return choiceFunction({.title = title, .folder = startFolder});
    FolderBrowser browser(title, startFolder);
    return browser.showModal(owner) == EndCodes::ok ? browser.folder() : String();
}

void chooseFilesWith(std::function<String(const FileDialog&)> choice) {
    choiceFunction = std::move(choice);
}

}  // namespace framework
}  // namespace vardex

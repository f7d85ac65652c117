#pragma once

#include "ui/framework/controls.h"
#include "ui/framework/picture_control.h"

class QFileSystemModel;
class QTreeView;

namespace vardex {
inline namespace framework {

/// Lets the user pick a folder from a tree, type its path or make a new one. Others call
/// browseForFolder.
class FolderBrowser : public Dialog {
public:
    enum Id {
        HeaderIcon = 1095,
        TitleLabel,
        FolderTree,
        PathLabel,
        PathEdit,
        NewButton,
        OkButton,
        CancelButton = EndCodes::cancel,
    };

    FolderBrowser(const String& title, const String& startFolder);
    /// What was chosen.
    const String& folder() const { return folder_; }

protected:
    void initialise() override;
    void afterClose() override { end(EndCodes::cancel); }

private:
    void makeTree();
    void select(const String& folder);
    void onNewFolder();
    void onOk();

    String title_, folder_;
    PictureControl icon_{*this, HeaderIcon, HeaderPicture::Folder};
    EditControl path_{*this, PathEdit};
    QPointer<QFileSystemModel> model_;
    QPointer<QTreeView> tree_;
};

}  // namespace framework
}  // namespace vardex

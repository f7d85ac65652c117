#include "ui/framework/folder_browser.h"

#include <QDir>
#include <QFileIconProvider>
#include <QFileSystemModel>
#include <QHeaderView>
#include <QTreeView>
#include <QVBoxLayout>

#include "texts/common_texts.h"
#include "texts/folder_browser.h"
#include "ui/framework/message_box.h"
#include "ui/framework/widgets.h"

namespace vardex {
inline namespace framework {

namespace {
using Id = FolderBrowser::Id;

constexpr ControlTemplate controls[] = {
    {Id::HeaderIcon, ControlKind::Custom, {10, 8, 32, 28}},
    {Id::TitleLabel, ControlKind::Label, {50, 8, 200, 28}, {}, Style::Heading, Anchors::wide},
    {Id::FolderTree, ControlKind::Custom, {10, 44, 240, 130}, {}, Style::None, Anchors::both},
    {Id::PathLabel,
     ControlKind::Label,
     {10, 183, 34, 9},
     FolderBrowserTexts::path,
     Style::None,
     Anchors::atBottom},
    {Id::PathEdit, ControlKind::Edit, {46, 180, 204, 13}, {}, Style::None, Anchors::wideAtBottom},
    {Id::NewButton,
     ControlKind::Button,
     {10, 201, 76, 14},
     FolderBrowserTexts::newFolder,
     Style::None,
     Anchors::atBottom},
    {Id::OkButton,
     ControlKind::Button,
     {142, 201, 52, 14},
     CommonTexts::ok,
     Style::Default,
     Anchors::atCorner},
    {Id::CancelButton,
     ControlKind::Button,
     {198, 201, 52, 14},
     CommonTexts::cancel,
     Style::None,
     Anchors::atCorner},
};
constexpr DialogTemplate layout{.id = 13153,
                                .width = 260,
                                .height = 223,
                                .controls = controls,
                                .title = FolderBrowserTexts::title,
                                .frame = DialogFrame::Resizable};
}  // namespace

FolderBrowser::FolderBrowser(const String& title, const String& startFolder)
    : Dialog(layout), title_(title), folder_(startFolder) {
    on(Msg::Clicked, NewButton, [this] { onNewFolder(); });
    on(Msg::Clicked, OkButton, [this] { onOk(); });
    on(Msg::Clicked, CancelButton, [this] { end(EndCodes::cancel); });
}

void FolderBrowser::initialise() {
    Control(*this, TitleLabel).setText(title_.isEmpty() ? FolderBrowserTexts::title() : title_);
    makeTree();
    select(QDir(folder_).exists() && !folder_.isEmpty() ? folder_ : QDir::homePath());
    tree_->setFocus();
}

void FolderBrowser::makeTree() {
    QWidget* place = controlWidget(FolderTree);
    tree_ = new QTreeView(place);
    model_ = new QFileSystemModel(tree_);
    model_->setFilter(QDir::Dirs | QDir::Drives | QDir::NoDotAndDotDot);
    model_->setReadOnly(false);
    static QFileIconProvider icons;
    model_->setIconProvider(&icons);
    model_->setRootPath("/");
    model_->sort(0);
    tree_->setModel(model_);
    tree_->setItemDelegate(new RoomyRows(tree_));
    tree_->setHeaderHidden(true);
    for (int column = 1; column < model_->columnCount(); ++column) tree_->hideColumn(column);
    // Only a new folder gets a name here.
    tree_->setEditTriggers(QAbstractItemView::NoEditTriggers);

    auto* fill = new QVBoxLayout(place);
    fill->setContentsMargins(0, 0, 0, 0);
    fill->addWidget(tree_);

    const auto showPath = [this] {
        path_.setText(QDir::toNativeSeparators(model_->filePath(tree_->currentIndex())));
    };
    QObject::connect(tree_->selectionModel(), &QItemSelectionModel::currentChanged, tree_,
                     showPath);
    QObject::connect(model_, &QFileSystemModel::fileRenamed, tree_, showPath);
}

void FolderBrowser::select(const String& folder) {
    const QModelIndex index = model_->index(folder);
    tree_->setCurrentIndex(index);
    tree_->expand(index);

    // The folder's neighbours arrive later and push it out of sight. We follow it until the user
    // turns to other folders.
    auto* follower = new QObject(tree_);
    QObject::connect(model_, &QFileSystemModel::layoutChanged, follower, [this] {
        tree_->scrollTo(tree_->currentIndex(), QTreeView::PositionAtCenter);
    });
    QObject::connect(tree_, &QTreeView::expanded, follower, &QObject::deleteLater);
    QObject::connect(tree_, &QTreeView::collapsed, follower, &QObject::deleteLater);
}

void FolderBrowser::onNewFolder() {
    const QDir parent(path_.text());
    String name = FolderBrowserTexts::newFolderName;
    if (parent.exists(name)) name = makeUniqueName(name + ' ', parent.entryList());
    const QModelIndex index = model_->mkdir(model_->index(parent.path()), name);
    if (!index.isValid()) {
        return showMessage(this, FolderBrowserTexts::notCreated, MessageBox::Icon::Warning);
    }
    tree_->setCurrentIndex(index);
    tree_->scrollTo(index);
    tree_->edit(index);
}

void FolderBrowser::onOk() {
    const String chosen = trimmed(path_.text());
    if (chosen.isEmpty() || !QDir(chosen).exists()) {
        showMessage(this, FolderBrowserTexts::noSuchFolder, MessageBox::Icon::Warning);
        return path_.selectAll();
    }
    folder_ = QDir::cleanPath(QDir(chosen).absolutePath());
    end(EndCodes::ok);
}

}  // namespace framework
}  // namespace vardex

#include "ui/framework/tab_control.h"

#include <QSignalBlocker>

#include "ui/framework/widgets.h"

namespace vardex {
inline namespace framework {

bool SettingsTabControl::addPage(const String& caption, Dialog& page) {
    auto* tabs = as<PageTabs>();
    if (!tabs || !page.createPage(tabs)) return false;
    const QSignalBlocker silent(tabs);
    tabs->addTab(page.widget(), String(caption).replace('&', "&&"));
    return true;
}

void SettingsTabControl::setTabText(int index, const String& text) {
    if (auto* tabs = as<PageTabs>()) tabs->setTabText(index, String(text).replace('&', "&&"));
}

int SettingsTabControl::tabCount() const {
    const auto* tabs = as<PageTabs>();
    return tabs ? tabs->count() : 0;
}

int SettingsTabControl::currentSelection() const {
    const auto* tabs = as<PageTabs>();
    return tabs ? tabs->currentIndex() : -1;
}

Dialog* SettingsTabControl::currentPage() const {
    const auto* tabs = as<PageTabs>();
    QWidget* page = tabs ? tabs->currentWidget() : nullptr;
    return page ? dynamic_cast<Dialog*>(Window::of(page)) : nullptr;
}

void SettingsTabControl::select(int index) {
    auto* tabs = as<PageTabs>();
    if (!tabs || index < 0 || index >= tabs->count() || !canLeavePage()) return;
    const QSignalBlocker silent(tabs);
    tabs->setCurrentIndex(index);
}

bool SettingsTabControl::canLeavePage() const {
    auto* tabs = as<PageTabs>();
    return !tabs || tabs->canLeavePage();
}

bool SettingsTabControl::helpCurrentPage() {
    Dialog* page = currentPage();
    if (page) page->onHelp();
    return page != nullptr;
}

}  // namespace framework
}  // namespace vardex

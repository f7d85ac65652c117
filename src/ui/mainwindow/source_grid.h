#pragma once

#include <map>
#include <memory>

#include "runtime/settings_kinds.h"
#include "ui/framework/font_spec.h"
#include "ui/framework/timer_window.h"
#include "ui/mainwindow/cell_board.h"
#include "ui/mainwindow/cell_geometry.h"
#include "ui/mainwindow/skin_layout.h"
#include "ui/mainwindow/zone_overlay.h"

namespace vardex {

class AppContext;
class SourceCell;

namespace NotifyCodes {
/// The grid wants a menu: for clickedSourceId(), or for itself when that is 0.
inline constexpr int popupMenu = 0xED1D;
/// Tab has left the grid, forwards (arg 1) or backwards (arg -1).
inline constexpr int focusLeaves = 0xF0C5;
}  // namespace NotifyCodes

/// The live pictures of all sources, a page at a time, each in a cell of its own.
class SourceGrid : public CellBoard {
public:
    SourceGrid(Dialog& dialog, int id);
    ~SourceGrid() override;

    /// Nothing is shown without one.
    void setAppContext(AppContext* context) { context_ = context; }
    /// Takes the sources that run, and the layout, again. When neither their number nor the layout
    /// has changed, every cell stays where the user put it.
    void rebuild();

    int pageCount() const;
    int currentPage() const { return page_; }
    void previousPage() { showPage(page_ - 1); }
    void nextPage() { showPage(page_ + 1); }

    /// For the keyboard: a cell is selected, so that one sees where it is.
    void takeFocus();

    /// So many pictures a second as the settings ask for.
    int configuredRefreshPeriod() const;
    void setRefreshPeriod(int milliseconds);

    /// The source that the last request for a menu was about; 0: none.
    std::uint32_t clickedSourceId() const { return clickedSourceId_; }
    /// Where that menu belongs: under the mouse, or at the selected cell when the keyboard asked.
    QPoint menuPlace() const { return menuPlace_; }
    /// The newest picture in a source's cell; not valid when there is none.
    VideoFrame frameOf(std::uint32_t sourceId) const;
    /// In the language of the moment.
    void refreshCaptions();
    /// What is wrong with a source, over its picture; empty: nothing.
    void setStatusText(const String& sourceName, const String& text);
    /// What a command has done, over the source's picture for a few seconds.
    void showNote(std::uint32_t sourceId, const String& text);

    /// What the window state remembers: where the user put the cells.
    void storeCells(SettingsNode& state) const;
    /// For the first rebuild.
    void restoreCells(const SettingsNode& state);

    void applySkin(const SkinLayout& layout, const ZipReader& package);
    void setEmptyText(const String& text);

protected:
    void drawEmptyState(QPainter& painter, const QRect& board) override;
    void notifyCell(int index) override;
    void notifyEmptyArea() override;
    bool onKeyDown(int key) override;
    int handleMessage(const Message& message) override;

private:
    SourceCell& sourceCell(int index) const { return *sourceCells_.at(std::size_t(index)); }
    int sourceIndex(std::uint32_t id) const;
    std::vector<int> pageCells(int page) const;
    void makeCells();
    void placeRestoredCells();
    void forgetFrame(int index);
    void showPage(int page);
    void setCellsShown(const std::vector<int>& cells, bool shown);
    void pullFrames();
    bool pullFrame(int index);
    bool checkFailure(int index);

    AppContext* context_ = nullptr;
    std::vector<SourceSettings> sources_;   ///< cell i shows source i
    std::vector<SourceCell*> sourceCells_;  ///< the board's cells as what they are
    std::vector<VideoFrame> frames_;        ///< what the cells show
    std::vector<ZoneOverlay> overlays_;     ///< by cell, as the three before
    std::map<String, String> statusTexts_;  ///< by the source's name; survives a rebuild
    ZoneOverlay::Fill fill_ = ZoneOverlay::Fill::Yes;

    GridLayout layout_;
    int page_ = -1;
    std::uint32_t clickedSourceId_ = 0;
    QPoint menuPlace_;

    SettingsNode restored_;  ///< until the cells are made

    TimerWindow refresh_;
    int refreshPeriod_ = 100;

    SkinPicture emptyPicture_;
    QColor emptyTextColor_;
    String emptyText_;
};

}  // namespace vardex

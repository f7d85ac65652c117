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
class DxMainPreview : public CellBoard {
public:
    DxMainPreview(Dialog& dialog, int id);
    ~DxMainPreview() override;

    /// Nothing is shown without one.
    void setAppContext(AppContext* context) { context_ = context; }
    /// Takes sources and layout from the settings again. When neither their number nor the layout
    /// has changed, every cell stays where the user put it.
    enum class Sources { Settings, Running };
    void rebuild(Sources from);

    int pageCount() const;
    int currentPage() const { return page_; }
    void previousPage() { showPage(page_ - 1); }
    void nextPage() { showPage(page_ + 1); }

    /// So many pictures a second as the settings ask for.
    int configuredRefreshPeriod() const;
    void setRefreshPeriod(int milliseconds);

    /// The source that the last request for a menu was about; 0: none.
    std::uint32_t clickedSourceId() const { return clickedSourceId_; }
    /// Where that menu belongs: under the mouse, or at the selected cell when the keyboard asked.
    QPoint menuPlace() const { return menuPlace_; }
    /// The newest picture in a source's cell; not valid when there is none.
    VideoFrame frameOf(std::uint32_t sourceId) const;
    /// After a source was switched, or starts or stops recording.
    void refreshCaptions();
    /// What is wrong with a source, over its picture; empty: nothing.
    void setStatusText(const String& sourceName, const String& text);

    // What the window state remembers.
    String cellRectsText() const;
    String cellOrderText() const;
    /// For the next rebuild.
    void restoreCells(const String& rects, const String& order);

    void applySkin(const SkinLayoutNode& layout, const ZipReader& package);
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
    void rebuildCells();
    void showPage(int page);
    void setCellsShown(const std::vector<int>& cells, bool shown);
    void pullFrames();
    bool pullFrame(int index);

    AppContext* context_ = nullptr;
    std::vector<SourceSettingsNode> sources_;  ///< cell i shows source i
    std::vector<SourceCell*> sourceCells_;     ///< the board's cells as what they are
    std::vector<VideoFrame> frames_;           ///< what the cells show
    std::vector<ZoneOverlay> overlays_;
    std::map<String, String> statusTexts_;  ///< by the source's name; survives a rebuild
    ZoneOverlay::Fill fill_ = ZoneOverlay::Fill::Yes;

    GridLayout layout_;
    int page_ = -1;
    std::uint32_t clickedSourceId_ = 0;
    QPoint menuPlace_;

    std::vector<QRect> restoredRects_;
    std::vector<int> restoredOrder_;

    TimerWindow refresh_;
    int refreshPeriod_ = 100;

    SkinPicture emptyPicture_;
    QColor emptyTextColor_;
    String emptyText_;
};

}  // namespace vardex

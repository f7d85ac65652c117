#include "ui/mainwindow/source_grid.h"

#include <QCursor>
#include <QPainter>
#include <algorithm>

#include "app/app_context.h"
#include "capture/source_registry.h"
#include "texts/dialog_texts.h"
#include "ui/mainwindow/source_caption.h"
#include "ui/mainwindow/source_cell.h"

namespace vardex {

namespace {
constexpr Name kCellRects{u"cellRects"}, kCellOrder{u"cellOrder"};
constexpr Name kCellBoard{u"cellBoard"};  ///< the size that the rectangles belong to
}  // namespace

SourceGrid::SourceGrid(Dialog& dialog, int id) : CellBoard(dialog, id), refresh_(*this) {}
SourceGrid::~SourceGrid() = default;

// --- sources and cells ---------------------------------------------------------------------------

void SourceGrid::rebuild() {
    if (!context_) return;
    const std::vector<SourceSettings> before =
        std::exchange(sources_, context_->liveModel().applied().sources());
    const InterfaceSettings interface = context_->settings().interfaceSettings();
    const GridLayout layout =
        parseGridLayout(interface.previewLayout(), static_cast<int>(sources_.size()));
    fill_ = interface.noZoneFill() ? ZoneOverlay::Fill::No : ZoneOverlay::Fill::Yes;

    if (sources_.size() != before.size() || layout != layout_ || page_ < 0) {
        layout_ = layout;
        makeCells();
    }
    overlays_.clear();
    for (int i = 0; i < cellCount(); ++i) {
        const SourceSettings& source = sources_[std::size_t(i)];
        if (i < static_cast<int>(before.size()) && source.id() != before[std::size_t(i)].id())
            forgetFrame(i);
        overlays_.emplace_back(source);
    }
    refreshCaptions();
    if (sources_.empty())
        refresh_.stop();
    else
        refresh_.start(refreshPeriod_);
}

void SourceGrid::makeCells() {
    clearCells();
    sourceCells_.clear();
    frames_.assign(sources_.size(), {});
    for (std::size_t i = 0; i < sources_.size(); ++i) {
        auto cell = std::make_unique<SourceCell>();
        sourceCells_.push_back(cell.get());
        addCell(std::move(cell));
        forgetFrame(int(i));
    }
    placeRestoredCells();
    page_ = 0;
    setCellsShown(pageCells(page_), true);
}

void SourceGrid::forgetFrame(int index) {
    frames_[std::size_t(index)] = {};
    frames_[std::size_t(index)].tickCount = 0;  // so that the next one counts as new
    sourceCell(index).setFrame({}, {}, {});
}

void SourceGrid::refreshCaptions() {
    for (std::size_t i = 0; i < sources_.size(); ++i) {
        const SourceSettings& source = sources_[i];
        SourceCell& cell = *sourceCells_[i];
        cell.caption = sourceCaption(source);
        cell.on = source.isOn();
        cell.recording = isRecording(source);
        cell.scheduled = source.scheduled();
        cell.statusText = statusTexts_[source.name()];
    }
    invalidate();
}

int SourceGrid::sourceIndex(std::uint32_t id) const {
    const auto found = std::find_if(sources_.begin(), sources_.end(),
                                    [id](const auto& source) { return source.id() == id; });
    return id == 0 || found == sources_.end() ? -1 : static_cast<int>(found - sources_.begin());
}

void SourceGrid::setStatusText(const String& sourceName, const String& text) {
    statusTexts_[sourceName] = text;
    refreshCaptions();
}

void SourceGrid::showNote(std::uint32_t sourceId, const String& text) {
    const int index = sourceIndex(sourceId);
    if (index < 0) return;
    sourceCell(index).setNote(text);
    redrawCell(index);
}

VideoFrame SourceGrid::frameOf(std::uint32_t sourceId) const {
    const int index = sourceIndex(sourceId);
    return index < 0 ? VideoFrame() : frames_[std::size_t(index)];
}

// --- pages ---------------------------------------------------------------------------------------

int SourceGrid::pageCount() const {
    return (static_cast<int>(sources_.size()) + layout_.cells() - 1) / layout_.cells();
}

std::vector<int> SourceGrid::pageCells(int page) const {
    std::vector<int> cells;
    const int end = std::min((page + 1) * layout_.cells(), static_cast<int>(sources_.size()));
    for (int i = page * layout_.cells(); page >= 0 && i < end; ++i) cells.push_back(i);
    return cells;
}

void SourceGrid::showPage(int page) {
    if (page < 0 || page >= pageCount()) return;
    setCellsShown(pageCells(page_), false);
    page_ = page;
    setCellsShown(pageCells(page_), true);
}

void SourceGrid::setCellsShown(const std::vector<int>& cells, bool shown) {
    const std::vector<QRect> slots_ = pageSlots(size(), layout_);
    for (std::size_t i = 0; i < cells.size(); ++i) {
        if (shown && cellRect(cells[i]).isEmpty() && i < slots_.size())
            setCellRect(cells[i], slots_[i]);
        setCellVisible(cells[i], shown);
    }
}

void SourceGrid::takeFocus() {
    if (!isValid()) return;
    widget()->setFocus();
    const std::vector<int> cells = pageCells(page_);
    if (!isCell(selectedCell()) && !cells.empty()) select(cells.front());
}

// --- pictures ------------------------------------------------------------------------------------

int SourceGrid::configuredRefreshPeriod() const {
    const int rate = context_ ? context_->settings().interfaceSettings().previewRate() : 0;
    return 1000 / (rate < 1 ? 10 : std::min(rate, 1000));
}

void SourceGrid::setRefreshPeriod(int milliseconds) {
    refreshPeriod_ = milliseconds;
    if (refresh_.isRunning()) refresh_.start(refreshPeriod_);
}

int SourceGrid::handleMessage(const Message& message) {
    if (message.msg != Msg::Tick || message.from != &refresh_)
        return CellBoard::handleMessage(message);
    pullFrames();
    return 1;
}

void SourceGrid::pullFrames() {
    if (!context_ || !isVisible() || widget()->window()->isMinimized()) return;
    const std::vector<int> cells = pageCells(page_);
    const auto zoomed = std::find_if(cells.begin(), cells.end(),
                                     [this](int index) { return sourceCell(index).zoomed; });
    for (const int index : cells)
        if (zoomed == cells.end() || *zoomed == index) {
            const bool pulled = pullFrame(index);
            if (checkFailure(index) || pulled) redrawCell(index);
        }
}

bool SourceGrid::pullFrame(int index) {
    VideoFrame& frame = frames_[std::size_t(index)];
    const std::uint32_t id = sources_[std::size_t(index)].id();
    if (id == 0 || !context_->liveModel().sources().copyPublishedFrame(id, frame, frame.tickCount))
        return false;
    QImage image = frame.image();
    if (image.isNull()) return false;
    std::vector<RectText> fired = overlays_[std::size_t(index)].apply(frame, image, fill_);
    sourceCell(index).setFrame(frame, image, std::move(fired));
    return true;
}

bool SourceGrid::checkFailure(int index) {
    constexpr std::chrono::seconds kPatience(5);
    SourceCell& cell = sourceCell(index);
    const auto source = context_->liveModel().sources().find(sources_[std::size_t(index)].id());
    String failure;
    if (source && source->waitedForPicture() > kPatience)
        failure = cell.hasPicture() ? String(DialogTexts::noPictureSince).arg(cell.time())
                                    : String(DialogTexts::noPicture);
    return std::exchange(cell.failure, failure) != failure;
}

// --- what the user asks for ----------------------------------------------------------------------

void SourceGrid::notifyCell(int index) {
    clickedSourceId_ = isCell(index) ? sources_[std::size_t(index)].id() : 0;
    menuPlace_ = QCursor::pos();
    notifyParent(NotifyCodes::popupMenu);
}

void SourceGrid::notifyEmptyArea() { notifyCell(-1); }

bool SourceGrid::onKeyDown(int key) {
    const std::vector<int> cells = pageCells(page_);
    const auto selected = std::find(cells.begin(), cells.end(), selectedCell());
    const auto selectAt = [&](std::ptrdiff_t at) {
        if (at >= 0 && at < static_cast<std::ptrdiff_t>(cells.size()))
            select(cells[std::size_t(at)]);
    };
    const std::ptrdiff_t at = selected == cells.end() ? -1 : selected - cells.begin();
    switch (key) {
        case Qt::Key_Right:
            selectAt(at + 1);
            return true;
        case Qt::Key_Left:
            selectAt(at < 0 ? 0 : at - 1);
            return true;
        case Qt::Key_Down:
            selectAt(at < 0 ? 0 : at + layout_.columns);
            return true;
        case Qt::Key_Up:
            selectAt(at < 0 ? 0 : at - layout_.columns);
            return true;
        case Qt::Key_Return:
        case Qt::Key_Enter:
            toggleZoom(selectedCell());
            return true;
        case Qt::Key_Escape:
            if (isCell(selectedCell()) && sourceCell(selectedCell()).zoomed)
                toggleZoom(selectedCell());
            else
                clearSelection();
            return true;
        case Qt::Key_Menu:
        case Qt::Key_Space:
            clickedSourceId_ =
                isCell(selectedCell()) ? sources_[std::size_t(selectedCell())].id() : 0;
            menuPlace_ = widget()->mapToGlobal(cellRect(selectedCell()).center());
            notifyParent(NotifyCodes::popupMenu);
            return true;
        case Qt::Key_Tab:
        case Qt::Key_Backtab:
            notifyParent(NotifyCodes::focusLeaves, key == Qt::Key_Tab ? 1 : -1);
            return true;
        default:
            return false;  // goes on to the window around us
    }
}

// --- looks ---------------------------------------------------------------------------------------

void SourceGrid::applySkin(const SkinLayout& layout, const ZipReader& package) {
    emptyPicture_ = SkinPicture::load(package, layout.emptyPicture());
    emptyTextColor_ = layout.emptyTextColor();
    setLook({.body = layout.cellBody(),
             .frame = layout.cellFrame(),
             .titleBar = layout.titleBar(),
             .titleText = layout.titleText(),
             .selectedTitleBar = layout.selectedTitleBar(),
             .selectedTitleText = layout.selectedTitleText(),
             .motionFrame = layout.motionFrame(),
             .noSignal = SkinPicture::load(package, layout.noSignalIcon()),
             .scheduled = SkinPicture::load(package, layout.scheduledIcon()),
             .headerButton = SkinPicture::load(package, layout.headerButtonIcon()),
             .motion = SkinPicture::load(package, layout.motionIcon())},
            layout.gridBackground(), layout.gridFrame());
}

void SourceGrid::setEmptyText(const String& text) {
    emptyText_ = text;
    invalidate();
}

void SourceGrid::drawEmptyState(QPainter& painter, const QRect& board) {
    if (emptyPicture_.isNull()) return;
    const QSize free(board.width() - 20, board.height() - 80);
    QSize size = emptyPicture_.size();
    if (size.width() > free.width() || size.height() > free.height())
        size.scale(free, Qt::KeepAspectRatio);
    QRect picture(QPoint(), size);
    picture.moveCenter(board.center() - QPoint(0, 20));
    emptyPicture_.draw(painter, picture);
    painter.setPen(emptyTextColor_);
    painter.drawText(QRect(board.x() + 10, picture.bottom() + 10, board.width() - 20,
                           board.bottom() - picture.bottom() - 10),
                     Qt::AlignHCenter | Qt::AlignTop | Qt::TextWordWrap, emptyText_);
}

// --- window state --------------------------------------------------------------------------------

void SourceGrid::storeCells(SettingsNode& state) const {
    StringList rects, order;
    for (int i = 0; i < cellCount(); ++i) {
        const QRect place = unzoomedRect(i);
        rects.append(formatRectText(
            {place.x(), place.y(), place.x() + place.width(), place.y() + place.height()}));
    }
    for (const int index : zOrder()) order.append(String::number(index));
    state.setAttribute(kCellRects, rects.join(u';'));
    state.setAttribute(kCellOrder, order.join(u';'));
    state.setAttribute(kCellBoard,
                       QStringLiteral("%1,%2").arg(size().width()).arg(size().height()));
}

void SourceGrid::restoreCells(const SettingsNode& state) { restored_ = state; }

void SourceGrid::placeRestoredCells() {
    if (cellCount() == 0) return;  // they may still come
    const auto [width, height] = parsePair(restored_.attribute(kCellBoard));
    const auto parts = [this](const Name& key) {
        return splitString(restored_.attribute(key), QStringLiteral(";"), {.skipEmpty = true});
    };
    const StringList rects = parts(kCellRects);
    for (int i = 0; i < rects.size(); ++i) {
        const RectText rect = parseRect(rects[i]);
        const QRect place(rect.left, rect.top, rect.width(), rect.height());
        if (!place.isEmpty())
            setCellRect(i, clampPosition(scaledCell(place, {width, height}, size()), size()));
    }
    std::vector<int> order;
    for (const String& index : parts(kCellOrder)) order.push_back(toInt(index, -1));
    setZOrder(order);
    restored_ = {};
}

}  // namespace vardex

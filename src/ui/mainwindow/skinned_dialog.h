#pragma once

#include <memory>
#include <vector>

#include "ui/framework/dialog.h"
#include "ui/mainwindow/skin_element.h"
#include "ui/mainwindow/skin_frame.h"
#include "ui/mainwindow/skin_layout.h"

namespace vardex {

/// A window without a system frame: a skin draws it, its edges resize it, and everywhere else it
/// can be dragged. It knows nothing of what its buttons do.
class SkinnedDialog : public Dialog, private SkinHost {
public:
    using Dialog::Dialog;
    ~SkinnedDialog() override;

    /// Replaces frame, buttons and colours; the base of what a window does with a new skin.
    virtual void relayout(const SkinLayout& layout, const ZipReader& package);

    void setElementText(const String& name, const String& text);
    /// Two elements for the same place: the second takes over from the first.
    void exchangeElements(const String& hidden, const String& shown);
    void setElementEnabled(const String& name, bool enabled);
    /// Null when the skin has no such element.
    SkinElement* findElement(const String& name) const;

    // --- size --------------------------------------------------------------------------------

    bool isMaximised() const { return maximised_; }
    void maximizeToWorkArea();
    /// Nothing unless it is maximised.
    void restoreRect();
    void toggleMaximised() { maximised_ ? restoreRect() : maximizeToWorkArea(); }
    /// The place that it has, or goes back to.
    QRect restoredGeometry() const { return maximised_ ? restoredPlace_ : widget()->geometry(); }
    /// What the skin wants, when it says so.
    QSize skinDefaultSize() const { return defaultSize_; }

    /// Which edges a point belongs to; none in the middle.
    static Qt::Edges frameHitTest(QPoint point, QSize window);

protected:
    /// A button of the skin was clicked.
    virtual void onSkinCommand(const String& name) = 0;
    virtual void afterMaximize() {}
    virtual void afterRestore() {}
    /// Tab has left the last element, or Shift+Tab the first: true when something else in the
    /// window took the focus.
    virtual bool focusBehindElements() { return false; }
    /// The focus comes back to the elements: to the first one, or with a negative step to the last.
    void focusElements(int step);

    void initialise() override;
    bool onPaint(QPainter& painter) override;
    bool onSize(QSize size) override;
    bool onLButtonDown(QPoint point) override;
    bool onLButtonUp(QPoint point) override;
    bool onLButtonDblClk(QPoint point) override;
    bool onMouseMove(QPoint point) override;
    bool onMouseLeave() override;
    bool onKeyDown(int key) override;
    bool onKeyUp(int key) override;

private:
    void redrawElement(const SkinElement& element) override;
    bool pressElement(SkinElement& element) override;
    void releaseElement(SkinElement& element) override;
    void raiseSkinCommand(const String& name) override;

    void addButton(const SkinButtonLayout& node, QSize reference, const ZipReader& package);
    SkinElement* elementAt(QPoint point) const;
    void focusElement(SkinElement* element);
    void focusNextElement(int step);
    void beginDrag(QPoint point);
    void drag(QPoint screenPoint);

    SkinFrame frame_;
    QColor frameColor_;
    std::vector<std::unique_ptr<SkinElement>> elements_;
    SkinElement* pressed_ = nullptr;  ///< has all mouse input
    SkinElement* focused_ = nullptr;

    bool maximised_ = false;
    QRect restoredPlace_;
    QSize defaultSize_;

    /// Moving and resizing, until the window system takes it over, if it does.
    struct Drag {
        bool active = false, moved = false;
        Qt::Edges edges;  ///< none: the window moves
        QPoint from;
        QRect place;
    } drag_;
};

}  // namespace vardex

#pragma once

#include <functional>
#include <type_traits>
#include <unordered_map>
#include <vector>

#include "ui/framework/dialog_template.h"
#include "ui/framework/window.h"

namespace vardex {
inline namespace framework {

class CustomWindow;
class DialogFrameWidget;
class TimerWindow;

/// What OK and Cancel end a dialog with.
namespace EndCodes {
inline constexpr int ok = 1;
inline constexpr int cancel = 2;
}  // namespace EndCodes

/// The behaviour of a dialog. It outlives its window: a member of whoever opens it, shown as often
/// as needed. The window is made from the template at each showing and destroyed at its end.
///
///     class NameDialog : public Dialog {
///     public:
///         NameDialog() : Dialog(layout) {
///             on(Msg::Clicked, OkButton, [this] { end(EndCodes::ok); });
///             on(Msg::Clicked, CancelButton, [this] { end(EndCodes::cancel); });
///             on(Msg::TextChanged, NameEdit, [this] { enableOk(); });
///         }
///     private:
///         EditControl name_{*this, NameEdit};
///         Control ok_{*this, OkButton};
///     };
///
/// At each showing: beforeShow, the window and its controls, applyTexts, initialise, onInitDialog.
class Dialog : public Window {
public:
    explicit Dialog(const DialogTemplate& layout) : layout_(layout) {}
    ~Dialog() override;

    // --- showing ---------------------------------------------------------------------------------

    /// Waits until the dialog has ended and returns the code that it ended with; 2 when it was
    /// ended from outside, or when nobody could see it (see attended.h).
    int showModal(Window* owner = nullptr);
    /// Shows it and returns at once; end() closes it.
    void createModeless(Window* owner = nullptr);
    /// As createModeless, but it appears only with show().
    void createHidden(Window* owner = nullptr);
    /// Makes it a page of a tab control: no frame, no onInitDialog.
    bool createPage(QWidget* parent);
    /// Ends what the dialog has opened itself (closeChildren), then the dialog.
    void end(int code);
    /// Ends every modal window that is open, the innermost first, as if each had been cancelled.
    static void endAll();

    // --- what others may ask of it ---------------------------------------------------------------

    /// Sets every text again, in the current language. The template's own texts are set by this
    /// one; a dialog that has more overrides it and calls it first.
    virtual void applyTexts();
    /// False, after telling the user why: the dialog, or the page, may not be left like this.
    virtual bool validate() { return true; }
    /// Ends the dialogs that this one has opened.
    virtual void closeChildren() {}
    /// F1. Opens the template's help topic, else asks the window around it.
    virtual void onHelp();
    /// Language or look have changed: climbs to the topmost window, which then applies its texts.
    virtual void propagateLook();

    /// preHook first, then the handler that on() named for the control, else onMessage.
    int handleMessage(const Message& message) override;

    // --- placement -------------------------------------------------------------------------------

    void setTitle(const String& title);
    /// "left,top,right,bottom" on the screen, as the settings store it.
    String placement() const;
    /// Moves it there without changing its size. Does nothing unless right and bottom are above 0.
    void restorePlacement(const String& placement);
    /// Replaces what the template says about a control.
    void addAnchor(int id, Anchors anchors);

    const DialogTemplate& dialogTemplate() const { return layout_; }
    /// The widget of a control; null while there is no window.
    QWidget* controlWidget(int id) const;

protected:
    // --- what a dialog adds ----------------------------------------------------------------------

    /// The handler takes nothing or the message, and may return an answer (else it is 1).
    template <class Handler>
    void on(Msg msg, int id, Handler handler) {
        handlers_.push_back({msg, id, nullptr, wrap(std::move(handler))});
    }
    template <class Handler>
    void on(const TimerWindow& timer, Handler handler) {
        handlers_.push_back({Msg::Tick, 0, &timer, wrap(std::move(handler))});
    }

    virtual void beforeShow() {}
    /// The controls exist and have their texts.
    virtual void initialise() {}
    /// As initialise, behind it, but not for pages.
    virtual void onInitDialog() {}
    /// Puts the model into the controls, and the controls into the model.
    virtual void loadValues() {}
    virtual void storeValues() {}

    /// Sees every message before its handler does.
    virtual void preHook(const Message&) {}
    /// For messages that on() names no handler for. Returns 0 when it does not know them either.
    virtual int onMessage(const Message&) { return 0; }

    /// The close box: first the one, then the other, which decides whether the dialog ends.
    virtual void onClose() {}
    virtual void afterClose() {}

    /// Moves the anchored controls; whoever overrides it calls this one too.
    bool onSize(QSize size) override;
    bool onHelpKey() override;

private:
    friend class CustomWindow;
    friend class DialogFrameWidget;

    using Function = std::function<int(const Message&)>;
    struct Handler {
        Msg msg;
        int id;
        const void* from;
        Function function;
    };
    struct Anchored {
        Anchors anchors;
        QRect place;  ///< in a dialog of the template's size
    };

    template <class Handler>
    static Function wrap(Handler handler) {
        return [handler = std::move(handler)](const Message& message) mutable -> int {
            const auto call = [&]() -> decltype(auto) {
                if constexpr (std::is_invocable_v<Handler&, const Message&>) {
                    return handler(message);
                } else {
                    return handler();
                }
            };
            if constexpr (std::is_void_v<decltype(call())>) {
                call();
                return 1;
            } else {
                return call();
            }
        };
    }

    void create(QWidget* window);
    void applyAnchors();

    const DialogTemplate& layout_;
    std::vector<Handler> handlers_;
    std::vector<CustomWindow*> customWindows_;
    std::unordered_map<int, QPointer<QWidget>> controls_;
    std::unordered_map<int, Anchored> anchored_;
    QSize templateSize_;
    int endCode_ = EndCodes::cancel;
};

}  // namespace framework
}  // namespace vardex

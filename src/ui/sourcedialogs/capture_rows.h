#pragma once

#include <QLabel>
#include <QTimer>
#include <functional>
#include <map>
#include <vector>

#include "texts/source_kinds.h"
#include "ui/sourcedialogs/camera_address_rows.h"
#include "ui/sourcedialogs/found_list.h"
#include "ui/sourcedialogs/source_choices.h"
#include "ui/sourcedialogs/source_windows.h"

namespace vardex {

/// The rows of a form in which the user chooses what a source captures. Each kind of source has its
/// own, and some search for the choices.
class CaptureRows {
public:
    /// What the source captures now stays available, even if it is no longer found. Without
    /// `typeChange`, a search selects nothing by itself.
    CaptureRows(AppContext& context, const SourceSettings& source, TypeChange typeChange);
    /// `owner` is the form's window.
    void addTo(Form& form, QWidget* owner);

    /// Called when another choice is selected, by the user or by a search.
    std::function<void()> onChosen;
    /// Called while the user is entering text.
    std::function<void()> onTyped;

    /// The user has chosen another kind of source. show() comes next.
    void changeKind(const String& kind);
    /// Shows the rows of this kind, and searches for its choices. At first when the form is in its
    /// window.
    void show();
    SourceChoice chosen() { return choosers_[kind_].chosen(); }

    /// The field in which the user can correct the choice; null if there is none.
    QWidget* field();
    CameraAddressRows& camera() { return camera_; }

private:
    /// The rows of one kind of source.
    struct Chooser {
        /// Their fields; messages about the choice select the first.
        std::vector<QWidget*> rows = {};
        std::function<void(const String& address)> show = [](const String&) {};
        std::function<SourceChoice()> chosen = [] { return SourceChoice(); };
    };
    /// What a search has found for one kind of source.
    struct Found {
        FoundList* list = nullptr;  ///< null for a source that uses all of it
        SourceChoices choices{};
        bool isSearching = false;
    };

    Chooser makeChooser(const SourceKindTexts::Words& words);
    Chooser makeList(const SourceKindTexts::Words& words);
    void find();
    void showSearch();
    void showSearchNotice();
    void showFound(const String& kind, const SourceChoices& choices);
    void tellNothingFound();

    AppContext& context_;
    const TypeChange typeChange_;
    const SourceChoice stored_;
    String kind_;
    bool isKindChosen_ = false;

    Form* form_ = nullptr;
    QWidget* owner_ = nullptr;
    std::map<String, Chooser> choosers_;
    std::map<String, Found> found_;  ///< only for kinds that need a search
    CameraAddressRows camera_;
    QLabel* searchNotice_ = nullptr;  ///< below the list of network cameras
    QTimer searching_;                ///< updates the network cameras found so far
};

}  // namespace vardex

#pragma once

#include <QComboBox>
#include <QListWidget>
#include <QRadioButton>
#include <functional>
#include <optional>

#include "archive/archive_paths.h"
#include "runtime/settings.h"

namespace vardex {

/// The way to a recording: its kind, source, destination, day and minute. The newest comes first.
/// Whoever has found something sees the same time when they choose another source.
class RecordingLists : public QWidget {
public:
    explicit RecordingLists(ArchiveMedia media);

    // Both with what a page remembers.
    /// Reads the archive anew and tells onTree. As long as nobody has chosen, it begins with the
    /// newest recording.
    void load(const SettingsNode& state);
    void store(SettingsNode state) const;
    /// The next load() begins with the source and time that the user has chosen there, if any.
    void goOnFrom(const RecordingLists& other);
    /// Reads the days anew, after some were deleted, and tells onTree.
    void refresh();
    /// As refresh(), but tells nobody: the same day and minute are chosen, or none.
    void reread();

    /// Nothing when the archive holds none.
    std::optional<ArchiveTree> tree() const;
    /// "2024-05-07" and "13:45", of several the first; empty without one.
    String day() const;
    String minute() const;
    /// The user looks closer at what is chosen: another source is to show the same time.
    void keepTime();
    /// Selects the rows of a recording that is shown, unless the user has selected several.
    void follow(const String& path);

    std::function<void()> onTree;    ///< other recordings are chosen
    std::function<void()> onMinute;  ///< the user has chosen another minute of them, or none
    using Folders = std::function<void(const StringList& folders)>;
    Folders onSaveDays, onSaveMinutes, onDeleteDays, onDeleteMinutes;

private:
    QLayout* listWithButtons(QListWidget* list, bool days);
    void fillSources(const String& source, const String& destination);
    void fillDestinations(const String& destination);
    enum class Otherwise { Newest, Nothing };
    void fillDays();
    void fillMinutes(const String& minute, Otherwise otherwise = Otherwise::Newest);
    /// The minute of the chosen source and day that shows most likely what happened at that time.
    String minuteFor(const String& time) const;
    static void fill(QListWidget* list, StringList texts, const String& wanted,
                     Otherwise otherwise = Otherwise::Newest);
    void noteSelection();
    void updateButtons();
    StringList folders(bool days) const;

    const ArchiveMedia media_;
    QRadioButton *motion_, *continuous_;
    QComboBox *source_, *destination_;
    QListWidget *days_, *minutes_;
    QList<QWidget*> dayButtons_, minuteButtons_;
    std::vector<ArchiveTree> trees_;  ///< one for each destination
    String shownDay_, shownMinute_;
    String soughtDay_, soughtMinute_;   ///< what another source is to show; empty: its newest
    bool hasChosen_ = false;            ///< the user, a kind, source or destination
    std::optional<ArchiveTree> start_;  ///< for the next load()
};

}  // namespace vardex

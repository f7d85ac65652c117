#pragma once

#include <deque>
#include <functional>

#include "ui/archiveviewer/archive_place.h"

namespace vardex {

/// What the user has clicked on a page of the archive viewer, until the page shows where it leads.
/// The first click is under way; each of the others goes on from the place that the one before it
/// leads to, so a slow disk changes nothing but the time.
class ClickQueue {
public:
    enum class Kind {
        Own,      ///< nobody's: the page asks by itself, for example during a slide show
        Command,  ///< "Delete", "Play": for the place that is shown by then; has no question
        Day,
        Minute,
        Step,  ///< everything else: another source, the next recording
    };
    using Question = std::function<void(ArchivePlace&)>;
    struct Click {
        Kind kind = Kind::Step;
        Question question = {};           ///< to the archive's disk: goes to the place
        std::function<void()> then = {};  ///< called when the page is there
    };

    /// The last clicks are dropped if they give way to this one. Returns whether it is the first
    /// now, so that the page has to begin with it.
    bool add(Click click);
    void clear() { *this = {}; }

    bool isEmpty() const { return clicks_.empty(); }
    const Click& first() const { return clicks_.front(); }
    /// Whether the user has already moved on from the place that the first click leads to.
    bool hasNext() const;
    /// Whether another row would have to wait for the last click. It never waits for a row.
    bool wouldWait() const;

    /// The page begins to show the answer to the first click, which stays the first until next().
    /// Returns its `then`.
    std::function<void()> show();
    /// The click that is being shown has to go further, before all others.
    void goFurther(Question question, std::function<void()> then);
    /// The first click is done. Returns it.
    Click next();

    /// The place that the last click leads to from here. The function reads the disk.
    std::function<ArchivePlace()> goalFrom(const ArchivePlace& here) const;

private:
    std::deque<Click> clicks_;
    bool isShown_ = false;  ///< the first one
};

}  // namespace vardex

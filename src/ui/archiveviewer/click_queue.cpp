#include "ui/archiveviewer/click_queue.h"

#include <algorithm>
#include <ranges>
#include <utility>

namespace vardex {

namespace {

using Kind = ClickQueue::Kind;

/// Whether the next click takes the place of this one.
bool givesWay(Kind click, Kind next) {
    switch (click) {
        case Kind::Own:
        case Kind::Command:
            return true;
        case Kind::Day:
        case Kind::Minute:
            return next == click;  // people leaf through a list
        case Kind::Step:
            break;
    }
    return false;
}

}  // namespace

bool ClickQueue::add(Click click) {
    const std::size_t kept = isShown_ ? 1 : 0;
    while (clicks_.size() > kept && givesWay(clicks_.back().kind, click.kind)) clicks_.pop_back();
    clicks_.push_back(std::move(click));
    return clicks_.size() == 1;
}

bool ClickQueue::hasNext() const { return clicks_.size() > 1 && clicks_[1].kind != Kind::Command; }

bool ClickQueue::wouldWait() const {
    const auto isMove = [](const Click& click) { return click.kind != Kind::Command; };
    const auto last = std::ranges::find_if(clicks_.rbegin(), clicks_.rend(), isMove);
    return last != clicks_.rend() && last->kind == Kind::Step;
}

std::function<void()> ClickQueue::show() {
    isShown_ = true;
    return std::exchange(clicks_.front().then, {});
}

void ClickQueue::goFurther(Question question, std::function<void()> then) {
    clicks_.insert(clicks_.begin() + 1, {first().kind, std::move(question), std::move(then)});
}

ClickQueue::Click ClickQueue::next() {
    Click done = std::move(clicks_.front());
    clicks_.pop_front();
    isShown_ = false;
    return done;
}

std::function<ArchivePlace()> ClickQueue::goalFrom(const ArchivePlace& here) const {
    std::vector<Question> questions;
    for (const Click& click : clicks_ | std::views::drop(isShown_ ? 1 : 0))
        if (click.question && click.kind != Kind::Own) questions.push_back(click.question);
    return [place = here, questions = std::move(questions)]() mutable {
        for (const Question& question : questions) question(place);
        return place;
    };
}

}  // namespace vardex

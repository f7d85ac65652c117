#include "ui/sourcedialogs/device_talk.h"

#include <algorithm>

#include "runtime/ask_behind.h"

namespace vardex {

void DeviceTalk::ask(int subject, Question question) {
    const auto same = std::ranges::find(waiting_, subject, &std::pair<int, Question>::first);
    if (same == waiting_.end())
        waiting_.emplace_back(subject, std::move(question));
    else
        same->second = std::move(question);
    if (!isAsking_) askNext();
}

void DeviceTalk::askNext() {
    isAsking_ = !waiting_.empty();
    if (!isAsking_) return;
    const Question question = std::move(waiting_.front().second);
    waiting_.erase(waiting_.begin());
    askBehind(
        alive_, [device = device_, question] { return question(*device); },
        [this](const std::function<void()>& act) {
            if (act) act();
            askNext();
        });
}

}  // namespace vardex

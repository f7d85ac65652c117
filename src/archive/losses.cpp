#include "archive/losses.h"

#include <QDataStream>
#include <QIODevice>
#include <algorithm>
#include <utility>

#include "runtime/key_store.h"
#include "runtime/log.h"
#include "runtime/thread.h"
#include "texts/amounts.h"
#include "texts/loss_texts.h"
#include "texts/startup_texts.h"

namespace vardex {

namespace {

using Kind = Loss::Kind;

constexpr std::int64_t kHourMs = 3'600'000;
constexpr std::size_t kMostLines = 200;
const String kKey = u"losses"_s;

/// "20:06", or with its date if that is another one.
String timeText(DateTime time) {
    const String text = time.format();
    return text.left(10) == DateTime::now().format().left(10) ? text.mid(11, 5) : momentText(time);
}

bool isSame(const Loss& a, const Loss& b) {
    return a.kind == b.kind && a.source == b.source && a.destination == b.destination &&
           (a.kind != Kind::Note || a.reason == b.reason);
}

/// Since when, and until when if it is over.
const Text& wordsFor(Kind kind, bool isOver) {
    switch (kind) {
        case Kind::Saving:
            return isOver ? LossTexts::wasNotSaved : LossTexts::notSaved;
        case Kind::Copies:
            return isOver ? LossTexts::hadNoCopies : LossTexts::noCopies;
        default:
            return isOver ? LossTexts::didNotWork : LossTexts::notWorking;
    }
}

}  // namespace

LossList& LossList::all() {
    static LossList& list = *new LossList;  // never destroyed: writers may outlive main()
    return list;
}

void LossList::keepIn(KeyStore* keys) {
    const std::lock_guard order(storing_);
    const std::lock_guard guard(mutex_);
    keys_ = keys;
    lines_.clear();
    if (!keys) return;
    const ByteString stored = keys->get(kKey);
    QDataStream in(stored);
    while (!in.atEnd()) {
        Line line;
        qint64 began = 0, ended = 0;
        in >> line.loss.source >> line.loss.destination >> line.loss.kind >> line.loss.reason >>
            began >> ended >> line.isRead;
        if (in.status() != QDataStream::Ok) break;
        line.began = DateTime(began);
        line.ended = DateTime(ended);
        lines_.push_back(line);
    }
}

void LossList::store() {
    const std::lock_guard order(storing_);
    ByteString bytes;
    KeyStore* keys = nullptr;
    {
        const std::lock_guard guard(mutex_);
        if (!std::exchange(hasChanged_, false)) return;
        keys = keys_;
        QDataStream out(&bytes, QIODevice::WriteOnly);
        for (const Line& line : lines_)
            out << line.loss.source << line.loss.destination << line.loss.kind << line.loss.reason
                << qint64{line.began.ticks()} << qint64{line.ended.ticks()} << line.isRead;
    }
    if (keys) keys->put(kKey, bytes);
}

void LossList::storeSoon() {
    {
        const std::lock_guard guard(mutex_);
        if (!hasChanged_ || std::exchange(isStoring_, true)) return;
    }
    Background::run([this](const StopToken&) {
        store();
        const std::lock_guard guard(mutex_);
        isStoring_ = false;
    });
}

bool LossList::add(const Loss& loss, DateTime now) {
    const std::lock_guard guard(mutex_);
    auto line =
        std::ranges::find_if(lines_, [&](const Line& known) { return isSame(known.loss, loss); });
    if (line == lines_.end()) {
        if (lines_.size() == kMostLines) lines_.erase(lines_.begin());
        line = lines_.insert(lines_.end(), {.began = now, .isRead = true});
    }
    const bool isNews = line->isRead || line->loss.reason != loss.reason;
    if (std::exchange(line->isRead, false)) {
        line->isShown = false;
        line->loss = loss;
        hasChanged_ = true;
    }
    // A note about no destination is over when it is written.
    const DateTime ended = loss.destination.isEmpty() ? now : DateTime();
    hasChanged_ = hasChanged_ || line->loss.reason != loss.reason || line->ended != ended;
    const bool isLate = line->loss.isLate && loss.isLate;
    line->loss = loss;
    line->loss.isLate = isLate;
    line->ended = ended;
    return isNews;
}

void LossList::end(const Loss& loss, DateTime now) {
    const std::lock_guard guard(mutex_);
    const auto line = std::ranges::find_if(lines_, [&](const Line& known) {
        return isSame(known.loss, loss) && !known.ended.isSet();
    });
    if (line == lines_.end()) return;
    hasChanged_ = true;
    line->ended = now;
    if (line->isRead || line->loss.isLate || loss.kind == Kind::Note) lines_.erase(line);
}

String LossList::text(const std::vector<Loss>& told) const {
    std::vector<Line> lines;
    {
        const std::lock_guard guard(mutex_);
        std::ranges::copy_if(lines_, std::back_inserter(lines), [&](const Line& line) {
            return !line.isRead && std::ranges::none_of(told, [&](const Loss& loss) {
                return isSame(loss, line.loss);
            });
        });
    }
    StringList paragraphs;
    while (!lines.empty()) {
        // One paragraph for all sources with the same loss.
        const Line first = lines.front();
        const auto others = std::ranges::stable_partition(lines, [&](const Line& line) {
            return line.loss.destination == first.loss.destination &&
                   line.loss.kind == first.loss.kind && line.loss.reason == first.loss.reason &&
                   line.ended.isSet() == first.ended.isSet();
        });
        StringList sources;
        DateTime began = first.began, ended = first.ended;
        for (auto line = lines.begin(); line != others.begin(); ++line) {
            if (!line->loss.source.isEmpty()) sources += line->loss.source;
            began = std::min(began, line->began);
            ended = std::max(ended, line->ended);
        }
        lines.erase(lines.begin(), others.begin());
        if (first.loss.kind == Kind::Note) {
            paragraphs += first.loss.reason;
            continue;
        }
        // One within a minute is not "from 02:26 to 02:26".
        if (ended.isSet()) ended = std::max(ended, began.addSeconds(60));
        const String destination = StartupTexts::shownName(first.loss.destination);
        const String who =
            sources.isEmpty() ? destination : sources.join(u", "_s) + u": "_s + destination;
        const Text& words = wordsFor(first.loss.kind, ended.isSet());
        paragraphs += ended.isSet()
                          ? words(who, timeText(began), first.loss.reason, timeText(ended))
                          : words(who, timeText(began), first.loss.reason);
    }
    return paragraphs.join(u"\n\n"_s);
}

bool LossList::isDue(std::int64_t tick) const {
    const std::lock_guard guard(mutex_);
    return std::ranges::any_of(lines_, [&](const Line& line) {
        return !line.isRead && (!line.shownAt || tick - *line.shownAt >= kHourMs);
    });
}

void LossList::noteShown(std::int64_t tick) {
    const std::lock_guard guard(mutex_);
    for (Line& line : lines_) {
        if (line.isRead) continue;
        line.shownAt = tick;
        line.isShown = true;
    }
}

void LossList::noteRead() {
    const std::lock_guard guard(mutex_);
    hasChanged_ = true;
    std::erase_if(lines_, [](Line& line) {
        line.isRead = line.isRead || line.isShown;
        return line.isRead && line.ended.isSet();
    });
}

void tellPeople(const String& news) {
    writeLog(news);
    LossList::all().add({{}, {}, Loss::Kind::Note, news});
}

}  // namespace vardex

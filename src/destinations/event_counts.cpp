#include "destinations/event_counts.h"

#include <QtEndian>

namespace vardex {

namespace {

constexpr std::int64_t kTicksPerDay = 86400 * DateTime::kTicksPerSecond;
constexpr int kDaysKept = 30, kEntrySize = 12;

std::int64_t midnightOf(DateTime time) { return time.ticks() - time.ticks() % kTicksPerDay; }

}  // namespace

EventCounts EventCounts::fromBytes(const ByteString& bytes) {
    EventCounts counts;
    for (qsizetype at = 0; at + kEntrySize <= bytes.size(); at += kEntrySize) {
        const auto day = qFromLittleEndian<std::int64_t>(bytes.constData() + at);
        const auto count = qFromLittleEndian<std::int32_t>(bytes.constData() + at + 8);
        if (day > 0 && count > 0) counts.days_[day] = count;
    }
    return counts;
}

ByteString EventCounts::toBytes() const {
    ByteString bytes(static_cast<qsizetype>(days_.size()) * kEntrySize, '\0');
    char* to = bytes.data();
    for (const auto& [day, count] : days_) {
        qToLittleEndian(day, to);
        qToLittleEndian(count, to + 8);
        to += kEntrySize;
    }
    return bytes;
}

void EventCounts::add(DateTime now) {
    const std::int64_t day = midnightOf(now);
    ++days_[day];
    days_.erase(days_.begin(), days_.lower_bound(day - kDaysKept * kTicksPerDay));
}

std::uint32_t EventCounts::today(DateTime now) const {
    const auto found = days_.find(midnightOf(now));
    return found == days_.end() ? 0 : static_cast<std::uint32_t>(found->second);
}

std::uint32_t EventCounts::total() const {
    std::uint32_t sum = 0;
    for (const auto& [day, count] : days_) sum += static_cast<std::uint32_t>(count);
    return sum;
}

}  // namespace vardex

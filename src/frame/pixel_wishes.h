#pragma once

#include <QSize>
#include <cstdint>
#include <mutex>
#include <vector>

namespace vardex {

/// In how large a room people see a source's pictures, so that it makes them no larger: the largest
/// wish of the last two seconds holds. On any thread.
class PixelWishes {
public:
    void add(const QSize& room, std::int64_t now);
    /// Holds all the rooms; not valid when nobody has asked for pixels.
    QSize largest(std::int64_t now) const;

private:
    struct Wish {
        QSize room;
        std::int64_t tick;
        bool holds(std::int64_t now) const { return now - tick < 2000; }
    };
    mutable std::mutex mutex_;
    std::vector<Wish> wishes_;  ///< each room once
};

}  // namespace vardex

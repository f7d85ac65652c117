#include "processing/luma_grid.h"

#include <gtest/gtest.h>

#include <QPainter>
#include <cmath>
#include <random>

namespace vardex {
namespace {

/// How a camera shows the same street at different times.
struct Look {
    double light = 1;
    double contrast = 1;
    int grey = 60;    ///< what is left without any contrast
    int shift = 0;    ///< in pixels, when the camera shakes
    int sun = 0;      ///< how strongly it shines on a wall, 0 to 255
    int ceiling = 0;  ///< the height of a white one, in pixels
    int person = 72;  ///< the height of somebody who walks by, in pixels
    int clothes = 180;
};

/// Walls and windows below a bright sky, and perhaps somebody who walks by.
VideoFrame street(const Look& look, std::int64_t tick, int personAt) {
    const auto grey = [&look](int level) {
        const double seen = (look.grey + (level - look.grey) * look.contrast) * look.light;
        return QColor::fromHsv(0, 0, std::clamp(static_cast<int>(seen), 0, 255));
    };
    QImage image(320, 240, QImage::Format_BGR888);
    image.fill(grey(240));
    QPainter painter(&image);
    painter.translate(look.shift, look.shift);
    std::minstd_rand random(1);
    for (int y = 60; y < 240; y += 20)
        for (int x = -10; x < 320; x += 20)
            painter.fillRect(x, y, 20, 20, grey(random() % 2 == 0 ? 30 : 150));
    painter.fillRect(80, 80, 100, 80, QColor(255, 255, 255, look.sun));
    painter.fillRect(0, 0, 320, look.ceiling, Qt::white);
    painter.fillRect(personAt, 120, look.person / 3, look.person, grey(look.clothes));
    VideoFrame frame;
    frame.setImage(image);
    frame.tickCount = tick;
    return frame;
}

/// In each scene nothing happens for 10 s, and then something does.
TEST(LumaGrid, WeatherIsNoMotionAndPeopleAre) {
    const struct {
        const char* name;
        Look (*look)(std::int64_t tick);
        bool isSomebodyThere = true;
    } scenes[] = {
        {"a calm day", [](std::int64_t) { return Look{}; }},
        {"clouds",
         [](std::int64_t tick) { return Look{.light = 0.8 + 0.2 * std::cos(tick / 1e3)}; }},
        {"clouds, and a white ceiling",
         [](std::int64_t tick) {
             return Look{.light = 0.8 + 0.2 * std::cos(tick / 1e3), .ceiling = 130};
         }},
        {"a camera that adapts its exposure",
         [](std::int64_t tick) { return Look{.light = tick / 3000 % 2 == 0 ? 1 : 1.3}; }},
        {"wind", [](std::int64_t tick) { return Look{.shift = tick / 250 % 4 == 3 ? 2 : 0}; }},
        {"night", [](std::int64_t) { return Look{.contrast = 0.15}; }},
        {"a white corridor in the sun",
         [](std::int64_t tick) {
             return Look{.contrast = 0.2,
                         .grey = 180,
                         .sun = static_cast<int>(60 + 60 * std::sin(tick / 1e3))};
         }},
        {"somebody in grey, far away",
         [](std::int64_t) { return Look{.person = 27, .clothes = 90}; }},
        {"a lamp is turned on",
         [](std::int64_t tick) { return Look{.light = tick < 10'000 ? 0.3 : 1}; }, false},
        {"a hand covers the camera",
         [](std::int64_t tick) { return Look{.light = tick < 10'000 ? 1 : 0.1}; }, false},
    };
    for (const auto& scene : scenes) {
        LumaGrid grid;
        std::int64_t tick = 0;
        const auto isMotion = [&] {
            const bool isThere = scene.isSomebodyThere && tick >= 10'000;
            const int person = isThere ? static_cast<int>(tick - 10'000) / 20 : -100;
            grid.updateFromFrame(street(scene.look(tick), tick, person));
            return grid.zoneHasMotion({0, 0, 320, 240}, 20, {});
        };
        while (tick < 14'000 && !isMotion()) tick += 250;
        EXPECT_GE(tick, 10'000) << scene.name;
        EXPECT_LT(tick, 14'000) << scene.name;
    }
}

}  // namespace
}  // namespace vardex

#pragma once

#include <gtest/gtest.h>

#include "processing/recording.h"
#include "support/beeping_microphone.h"

/// Films as the recorder writes them, whose pictures show their time.
namespace vardex {

constexpr int kTestFilmSeconds = 20, kTestFilmRate = 10;

/// White comes down from above, one row for each sixth of a second.
inline QImage pictureAt(std::int64_t ms) {
    QImage image(160, 120, QImage::Format_BGR888);
    image.fill(Qt::black);
    const int rows = static_cast<int>(ms * image.height() / (kTestFilmSeconds * 1000));
    std::memset(image.bits(), 255, static_cast<std::size_t>(rows * image.bytesPerLine()));
    return image;
}

inline double secondsShown(const QImage& picture) {
    int rows = 0;
    while (rows < picture.height() && qGray(picture.pixel(80, rows)) > 128) ++rows;
    return double(rows) * kTestFilmSeconds / picture.height();
}

enum class TestSound { None, Beeps };
inline void recordTestFilm(const String& path, TestSound sound = TestSound::None) {
    std::int64_t now = 1'000'000;
    const std::int64_t begin = now;
    BeepingMicrophone microphone;
    microphone.clock = [&] { return now; };
    Recording::Format format{.framesPerSecond = kTestFilmRate};
    if (sound == TestSound::Beeps) format.soundSource = microphone.deviceDescriptions().first();
    const auto film = Recording::begin(path, format, &microphone, pictureAt(0), now);
    ASSERT_TRUE(film);
    for (; now < begin + kTestFilmSeconds * 1000; now += 20) {
        if (now % 100 == 0) film->addPicture(pictureAt(now - begin), now);
        film->advance(now);
    }
    ASSERT_TRUE(film->finish(now));
}

}  // namespace vardex

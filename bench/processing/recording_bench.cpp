// What recording a camera costs: processor time for each second of its pictures, from the JPEG that
// it sent to the file on the disk. 1 is a whole core.

#include <benchmark/benchmark.h>

#include <QTemporaryDir>
#include <random>

#include "frame/jpeg.h"
#include "frame/picture.h"
#include "processing/recording.h"
#include "support/ratio.h"

namespace vardex {
namespace {

constexpr int kFramesPerSecond = 25;

/// Two seconds of a room in which somebody walks, with the noise of a sensor.
std::vector<ByteString> cameraPictures(int width, int height) {
    std::vector<ByteString> pictures;
    std::minstd_rand random(1);
    for (int i = 0; i < 2 * kFramesPerSecond; ++i) {
        QImage image(width, height, QImage::Format_BGR888);
        const int walker = i * width / 80;
        for (int y = 0; y < height; ++y) {
            uchar* row = image.scanLine(y);
            for (int x = 0; x < width; ++x) {
                const bool isWalker = x > walker && x < walker + width / 8 && y > height / 3;
                const int wall = isWalker ? (x - walker) % 50 + y % 30
                                          : (x / 90 + y / 70) % 3 * 40 + x / 20 + y / 15;
                const int noise = static_cast<int>(random() % 7);
                for (int channel = 0; channel < 3; ++channel)
                    row[x * 3 + channel] =
                        static_cast<uchar>(std::min(255, wall + channel * 15 + noise));
            }
        }
        pictures.push_back(Jpeg::encode(image, 80));
    }
    return pictures;
}

void recordCamera(benchmark::State& state) {
    const std::vector<ByteString> camera =
        cameraPictures(static_cast<int>(state.range(0)), static_cast<int>(state.range(1)));
    const QTemporaryDir folder;
    std::int64_t now = 0;
    const auto picture = [&](std::size_t i) { return Picture::fromJpeg(camera[i])->image(); };
    PatientDisk disk;
    const auto recording =
        Recording::begin(disk, folder.filePath(u"film.ogv"_s),
                         {.framesPerSecond = kFramesPerSecond}, nullptr, picture(0), now);
    const double begin = threadSeconds();
    for ([[maybe_unused]] auto _ : state)
        for (std::size_t i = 0; i < camera.size(); ++i) {
            now += 1000 / kFramesPerSecond;
            recording->addPicture(picture(i), now);
            if (!recording->advance(now)) state.SkipWithError("the file takes nothing");
        }
    state.counters["cores"] = (threadSeconds() - begin) * 1000 / static_cast<double>(now);
    state.counters["allowed"] = 1;
}

BENCHMARK(recordCamera)
    ->Args({640, 480})
    ->Args({1280, 720})
    ->Args({1920, 1080})
    ->Iterations(4)
    ->Unit(benchmark::kMillisecond);

}  // namespace
}  // namespace vardex

BENCHMARK_MAIN();

// What it costs to store a camera's picture of 1920 × 1080, against decoding and encoding it anew.

#include "actions/prepared_picture.h"
#include "camera_picture.h"
#include "support/ratio.h"

namespace vardex {
namespace {

/// A camera of quality 85, whose pictures are wanted at 75. Whether one is whole is seen first.
void storedPicture(benchmark::State& state) {
    const ByteString camera = Jpeg::encode(cameraScene(), 85);
    reportRatio(
        state,
        [&] {
            const PicturePtr picture = Picture::fromJpeg(camera);
            benchmark::DoNotOptimize(picture->eighth());
            benchmark::DoNotOptimize(PreparedPicture(picture, 75).jpeg());
        },
        [&] { benchmark::DoNotOptimize(Jpeg::encode(Jpeg::decode(camera), 75)); }, 0.25);
}
BENCHMARK(storedPicture)->Iterations(100);

}  // namespace
}  // namespace vardex

BENCHMARK_MAIN();

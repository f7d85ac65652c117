// What a picture of a camera of 1920 × 1080 costs on its way to a browser, against one plain decode
// of it.

#include "camera_picture.h"
#include "support/ratio.h"
#include "webserver/web_pictures.h"

namespace vardex {
namespace {

/// The views that the web page offers, and the small pictures of the archive's page.
void picture(benchmark::State& state, WebPictureLook look, double allowed) {
    reportRatio(
        state,
        [look] {
            benchmark::DoNotOptimize(encodePicture(*Picture::fromJpeg(cameraBytes()), look));
        },
        [] { plainDecode(); }, allowed);
}
BENCHMARK_CAPTURE(picture, smallView, WebPictureLook{30, -300}, 0.8)->Iterations(100);
BENCHMARK_CAPTURE(picture, middleView, WebPictureLook{40, 70}, 1.2)->Iterations(100);
BENCHMARK_CAPTURE(picture, archive, WebPictureLook{30, -300}, 0.8)->Iterations(100);

}  // namespace
}  // namespace vardex

// What a picture costs on its way from the camera to the motion detector, against what cannot be
// avoided: one plain decode of the same JPEG, or one memcpy of the same pixels.

#include <cstdio>
#include <cstring>

#include <jpeglib.h>

#include <random>

#include "frame/jpeg.h"
#include "processing/luma_grid.h"
#include "support/ratio.h"

namespace vardex {
namespace {

constexpr QSize kSize(1920, 1080);

/// Smooth areas, edges and the noise of a sensor.
const QImage& scene() {
    static const QImage scene = [] {
        QImage image(kSize, QImage::Format_BGR888);
        std::minstd_rand random(1);
        for (int y = 0; y < image.height(); ++y) {
            uchar* row = image.scanLine(y);
            for (int x = 0; x < image.width(); ++x) {
                const int wall = (x / 90 + y / 70) % 3 * 40 + x / 20 + y / 15;
                for (int channel = 0; channel < 3; ++channel)
                    row[x * 3 + channel] = static_cast<uchar>(
                        std::min(255, wall + channel * 15 + static_cast<int>(random() % 9)));
            }
        }
        return image;
    }();
    return scene;
}

const ByteString& cameraBytes() {
    static const ByteString jpeg = Jpeg::encode(scene(), 80);
    return jpeg;
}

void plainDecode() {
    static std::vector<uchar> pixels(std::size_t{3} * kSize.width() * kSize.height());
    jpeg_decompress_struct info{};
    jpeg_error_mgr errors{};
    info.err = jpeg_std_error(&errors);
    jpeg_create_decompress(&info);
    jpeg_mem_src(&info, reinterpret_cast<const uchar*>(cameraBytes().constData()),
                 static_cast<unsigned long>(cameraBytes().size()));
    jpeg_read_header(&info, TRUE);
    jpeg_start_decompress(&info);
    while (info.output_scanline < info.output_height) {
        uchar* row = pixels.data() + std::size_t{3} * kSize.width() * info.output_scanline;
        jpeg_read_scanlines(&info, &row, 1);
    }
    jpeg_finish_decompress(&info);
    jpeg_destroy_decompress(&info);
    benchmark::DoNotOptimize(pixels.data());
}

/// From the bytes that the camera sent to the verdict on a zone of the whole picture. A viewer
/// wants the full pixels as well.
void verdict(benchmark::State& state, bool watched, double allowed) {
    LumaGrid grid;
    VideoFrame published;  // the one before, as a source keeps it
    reportRatio(
        state,
        [&] {
            VideoFrame frame;
            frame.picture = Picture::fromJpeg(cameraBytes());
            frame.framesPerSecond = 25;
            if (watched) frame.image();
            grid.updateFromFrame(frame);
            benchmark::DoNotOptimize(grid.zoneHasMotion({0, 0, 1920, 1080}, 20, {}));
            published = frame;
        },
        plainDecode, allowed);
}
BENCHMARK_CAPTURE(verdict, nobodyWatches, false, 0.7)->Iterations(150);
BENCHMARK_CAPTURE(verdict, withPreview, true, 1.3)->Iterations(150);

void meansOfRawPixels(benchmark::State& state) {
    QImage copy(kSize, QImage::Format_BGR888);
    reportRatio(
        state, [] { Picture::fromImage(scene())->eighth(); },
        [&copy] {
            std::memcpy(copy.bits(), scene().constBits(),
                        static_cast<std::size_t>(scene().sizeInBytes()));
        },
        4);
}
BENCHMARK(meansOfRawPixels)->Iterations(500);

}  // namespace
}  // namespace vardex

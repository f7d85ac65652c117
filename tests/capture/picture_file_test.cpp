#include <gtest/gtest.h>

#include "frame/picture_files.h"
#include "runtime/files.h"
#include "runtime/paths.h"
#include "source_tests.h"

namespace vardex {
namespace {

String savePicture(const QColor& colour, const char* name = "seen.jpg") {
    QImage image(64, 48, QImage::Format_RGB32);
    image.fill(colour);
    const String path = Paths::temporary() + u'/' + QString::fromUtf8(name);
    EXPECT_TRUE(savePictureFile(image, path, 95));
    return path;
}

bool isLike(const QImage& image, const QColor& colour) {
    const QColor pixel = image.pixelColor(5, 5);
    return std::abs(pixel.red() - colour.red()) + std::abs(pixel.green() - colour.green()) +
               std::abs(pixel.blue() - colour.blue()) <
           20;
}

TEST(PictureFileSource, deliversEachStateOfTheFileOnce) {
    SourceTest test;
    const String path = savePicture(Qt::red);
    test.add(sourceElement(SourceKinds::file, path));
    ASSERT_TRUE(test.processors->waitForPictures(1));
    const VideoFrame frame = test.processors->last();
    EXPECT_EQ(frame.sourceName, QStringLiteral("Source 1"));
    EXPECT_EQ(frame.targetIds, std::vector<std::uint32_t>{100});
    EXPECT_EQ(frame.framesPerSecond, 50);
    EXPECT_TRUE(isLike(frame.image(), Qt::red));

    // A file in the making is no picture, and no reason to stop.
    FileTools::writeFile(path, FileTools::readFile(path).left(500));
    savePicture(Qt::blue);
    ASSERT_TRUE(test.processors->waitForPictures(2));
    EXPECT_TRUE(isLike(test.processors->last().image(), Qt::blue));

    // A preview reads the same file without telling the processors.
    const std::uint32_t id =
        test.sources->acquirePreview(sourceElement(SourceKinds::file, path, 7));
    EXPECT_EQ(id, 1U);
    VideoFrame seen;
    EXPECT_TRUE(waitUntil([&] { return test.sources->copyPreviewFrame(id, seen); }));
    test.sources->releasePreview(id);
    EXPECT_EQ(test.processors->pictures().size(), 2U);
    EXPECT_TRUE(test.sources->find(1)) << "only its preview has ended";
}

}  // namespace
}  // namespace vardex

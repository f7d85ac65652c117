#include "app/camera_models.h"

#include <gtest/gtest.h>

#include "runtime/files.h"
#include "runtime/paths.h"

namespace vardex {
namespace {

TEST(CameraModels, AreReadFromATableThatShipsEmpty) {
    EXPECT_TRUE(cameraModels().empty());
    const String table = Paths::inData(u"tables/cameras.xml"_s);
    FileTools::writeFile(table,
                         "<CameraModels><Model model='One' rate='3' url='http://127.0.0.1/a'/>"
                         "<Model model='No address'/><Model url='http://127.0.0.1/b'/>"
                         "</CameraModels>");
    const std::vector<CameraModel> models = cameraModels();
    FileTools::remove(table);
    ASSERT_EQ(models.size(), 1U);
    EXPECT_EQ(models[0].name, u"One"_s);
    EXPECT_EQ(models[0].url, u"http://127.0.0.1/a"_s);
    EXPECT_EQ(models[0].rate, 3);
}

}  // namespace
}  // namespace vardex

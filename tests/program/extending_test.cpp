#include <gtest/gtest.h>

#include "app/camera_models.h"
#include "capture/plugin_manager.h"
#include "destinations/sms_operator_table.h"
#include "program/document_commands.h"
#include "runtime/files.h"
#include "runtime/paths.h"
#include "ui/mainwindow/skins.h"
#include "webserver/page_template.h"

namespace vardex {
namespace {

TEST(Extending, TheProgramTakesWhatTheDocumentSays) {
    const Reader reader;
    ASSERT_EQ(String(), reader.follow(u"cmake --install build/release --prefix ~/.local\n"_s +
                                      documentCommands(u"extending.md"_s)));
    Paths::setData(reader.data());

    PluginManager plugins;
    plugins.start(Paths::inData(u"plugins"_s));
    EXPECT_EQ(StringList{u"Pulse"_s}, plugins.sourceNames(std::chrono::seconds(10)));
    ASSERT_TRUE(plugins.acquireSource(u"Pulse"_s, {}));
    EXPECT_TRUE(plugins.getSourceFrame(u"Pulse"_s));
    plugins.releaseSource(u"Pulse"_s);

    Skins skins;
    skins.rescan();
    EXPECT_TRUE(skins.has(u"Copper"_s));
    EXPECT_TRUE(PageTemplate::load(u"style.css"_s).endsWith(u"120%; }\n"_s));
    ASSERT_EQ(1U, cameraModels().size());
    EXPECT_EQ(u"Example 100"_s, cameraModels()[0].name);
    EXPECT_TRUE(toString(FileTools::readFile(Paths::tables(u"probes.xml"_s)))
                    .endsWith(u"{HOST}/live.jpg\"/>\n</CameraProbes>\n"_s));
    EXPECT_EQ(StringList{u"Example"_s}, SmsOperatorTable().countries());
}

}  // namespace
}  // namespace vardex

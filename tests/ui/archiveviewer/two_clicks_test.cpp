#include <QComboBox>
#include <QListWidget>

#include "settings/window_states.h"
#include "support/other_disk.h"
#include "ui/archiveviewer/viewer_test.h"
#include "ui/widgets/file_dialogs.h"

namespace vardex {
namespace {

class ThoroughTwoClicksTest : public ViewerTest {
protected:
    /// Two sources with the same pictures: all the time and on motion, for two destinations.
    ThoroughTwoClicksTest() {
        for (const String& source : {u"Gate"_s, u"Yard"_s})
            for (const String& destination : {u"Copies"_s, u"Pictures"_s})
                for (const ArchiveTree& tree :
                     {photos(source, destination),
                      ArchiveTree{ArchiveKind::Motion, ArchiveMedia::Photo, source, destination,
                                  u"Door"_s}})
                    for (const int day : {19, 20, 21, 22})
                        for (const int minute : {0, 1, 2})
                            pictures.push_back(
                                {tree, u"2024-05-%1 08:0%2:00"_s.arg(day).arg(minute), {}});
    }

    void bringBackDeleted() {
        for (auto& [tree, time, path] : pictures)
            if (path.isEmpty() || !FileTools::exists(path)) path = addPicture(tree, time, 50);
    }

    /// Everything that a person sees and is asked, and what is left of the archive.
    String outcome(QWidget& window) {
        String all = textsIn(window).join(u'\n') + u'\n' + told.join(u'\n');
        for (const String& label : {ArchiveTexts::days(), ArchiveTexts::minutes()})
            for (const auto* item : fieldOf<QListWidget>(window, label).selectedItems())
                all += u"\nselected: "_s + item->text();
        for (const auto& picture : pictures)
            if (!FileTools::exists(picture.path)) all += u"\ndeleted: "_s + picture.path;
        return all;
    }

    struct Recorded {
        ArchiveTree tree;
        String time, path;
    };
    std::vector<Recorded> pictures;
    StringList told;
};

/// People do not wait for a slow disk before they click again.
TEST_F(ThoroughTwoClicksTest, LeadToTheSamePlaceOnASlowDisk) {
    const auto press = [](const Text& name) {
        return [caption = name()](QWidget& window) {
            if (fieldOf<QPushButton>(window, caption).isEnabled()) vardex::click(window, caption);
        };
    };
    /// For what is selected in the lists, and so it has to be seen.
    const auto pressWhenShown = [&](const Text& name) {
        return [press = press(name)](QWidget& window) {
            EXPECT_TRUE(awaitAnswer(window));
            press(window);
        };
    };
    const auto pick = [](const Text& list, const String& item) {
        return [label = list(), item](QWidget& window) { vardex::choose(window, label, item); };
    };
    const std::pair<const char*, std::function<void(QWidget&)>> clicks[] = {
        {"source", pick(ArchiveTexts::source, u"Gate"_s)},
        {"kind", [](QWidget& window) { vardex::click(window, ArchiveTexts::motion); }},
        {"destination",
         [](QWidget& window) {
             const auto& box = fieldOf<QComboBox>(window, ArchiveTexts::destination);
             vardex::choose(window, ArchiveTexts::destination, box.itemText(0));
         }},
        {"day", pick(ArchiveTexts::days, u"2024-05-20"_s)},
        {"time", pick(ArchiveTexts::minutes, u"08:01"_s)},
        {"next", press(ArchiveTexts::next)},
        {"previous", press(ArchiveTexts::previous)},
        {"newest", press(ArchiveTexts::last)},
        {"play",
         [](QWidget& window) {
             const bool isPlaying = textsIn(window).contains(PhotoPageTexts::stop());
             vardex::click(window, isPlaying ? PhotoPageTexts::stop : PhotoPageTexts::play);
         }},
        {"save", press(ArchiveTexts::saveOne)},
        {"delete", press(ArchiveTexts::removeOne)},
        {"delete times", pressWhenShown(ArchiveTexts::removeMinutes)},
        {"delete days", pressWhenShown(ArchiveTexts::removeDays)},
    };
    answerMessagesWith([&](const Message& message) {
        told += message.text;
        return QMessageBox::Yes;
    });
    chooseFilesWith([&](const FileDialog& dialog) {
        told += PathTools::fileNameOf(dialog.folder);
        return String();
    });
    const auto play = [&](const auto& first, const auto& second, OtherDisk::Kind kind) {
        bringBackDeleted();
        told.clear();
        SettingsNode state = context.settings().windowState(WindowStateNames::photoPage);
        state.setFlag(Keys::motion, false);
        state.setAttribute(Keys::source, u"Yard"_s);
        state.setAttribute(Keys::destination, u"Pictures"_s);
        String result;
        open(
            [&](QWidget& window) {
                choose(window, ArchiveTexts::days, u"2024-05-21"_s);
                {
                    const OtherDisk disk(kind);
                    first(window);
                    second(window);
                    EXPECT_TRUE(awaitAnswer(window));
                }
                result = outcome(window);
                click(window, CommonTexts::ok);
            },
            context);
        return result;
    };
    for (const auto& [firstName, first] : clicks)
        for (const auto& [secondName, second] : clicks)
            EXPECT_EQ(play(first, second, OtherDisk::Kind::Busy),
                      play(first, second, OtherDisk::Kind::None))
                << firstName << ", " << secondName;
    chooseFilesWith({});
}

}  // namespace
}  // namespace vardex

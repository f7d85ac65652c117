#include <gtest/gtest.h>

#include <QTest>

#include "support/gallery.h"
#include "ui/mainwindow/about_dialog.h"
#include "ui/mainwindow/brainrace_dialog.h"
#include "ui/mainwindow/mail_direct_dialog.h"
#include "ui/widgets/look.h"

namespace vardex {
namespace {

template <class Dialog>
void draw(const char* name) {
    std::unique_ptr<Dialog> dialog;
    drawGallery(
        name,
        [&] {
            dialog = std::make_unique<Dialog>();
            dialog->show();
            return dialog.get();
        },
        [&] { dialog.reset(); });
}

TEST(MainWindowGallery, ItsDialogs) {
    applyLook();
    draw<AboutDialog>("about");
    draw<MailDirectDialog>("mail-direct");
    draw<BrainraceDialog>("puzzle");
}

TEST(BrainraceDialog, AnswersEachMove) {
    BrainraceDialog puzzle;
    puzzle.show();
    const auto& board = *static_cast<const BrainraceBoard*>(puzzle.focusWidget());
    const auto pieces = [&] {
        int count = 0;
        for (int column = 0; column < board.grid().side(); ++column)
            count += board.grid().lowestFree(column);
        return count;
    };
    QTest::keyClick(puzzle.focusWidget(), Qt::Key_Right);
    QTest::keyClick(puzzle.focusWidget(), Qt::Key_Space);
    EXPECT_EQ(board.grid().at(1, 0), CellGrid::Human);
    EXPECT_EQ(pieces(), 2);
    const QRect lastColumn = board.part(4).place;
    QTest::mouseClick(puzzle.focusWidget(), Qt::LeftButton, {},
                      {lastColumn.center().x(), lastColumn.bottom() - 10});
    EXPECT_EQ(pieces(), 4);
}

}  // namespace
}  // namespace vardex

#pragma once

#include <QImage>
#include <QProcess>

#include "runtime/text.h"

namespace vardex {

/// A screen that nobody sees, and DISPLAY pointing to it: white, with a red upper left and a blue
/// lower right quarter.
class TestScreen {
public:
    explicit TestScreen(QSize size = {640, 480});
    ~TestScreen();

    bool isThere() const { return !display_.isEmpty(); }
    /// What it shows now.
    QImage picture() const;

private:
    void draw() const;

    const QSize size_;
    QProcess server_;
    ByteString display_, displayBefore_;
};

/// Makes one scanner known, which sees red, green and blue lines in this order from the top. Call
/// it before anything asks for scanners.
void useTestScanner();

}  // namespace vardex

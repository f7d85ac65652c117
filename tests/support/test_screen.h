#pragma once

#include <QProcess>

#include "runtime/text.h"

namespace vardex {

/// A screen of 640 × 480 that nobody sees, and DISPLAY pointing to it: white, with a red upper left
/// and a blue lower right quarter.
class TestScreen {
public:
    TestScreen();
    ~TestScreen();

    bool isThere() const { return !display_.isEmpty(); }

private:
    void draw() const;

    QProcess server_;
    ByteString display_, displayBefore_;
};

/// Makes one scanner known, which sees red, green and blue lines in this order from the top. Call
/// it before anything asks for scanners.
void useTestScanner();

}  // namespace vardex

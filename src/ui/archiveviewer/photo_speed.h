#pragma once

#include "runtime/datetime.h"
#include "runtime/text.h"

namespace vardex {

/// How pictures are played, by the position of the speed's slider: from 9 on forwards, below it
/// backwards, the faster the farther from the middle.
struct PhotoSpeed {
    static constexpr int kMost = 18, kMiddle = 9;

    bool isBackward = false;
    Milliseconds period{1000};
    int passedOver = 0;  ///< pictures between two that are shown

    static PhotoSpeed at(int position);
    /// "-10/s"; with those passed over, "100/s x16".
    String text() const;
};

}  // namespace vardex

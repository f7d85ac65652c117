#pragma once

#include <QSlider>
#include <functional>

#include "runtime/text.h"

namespace vardex {

/// A slider whose places stand for other numbers. A screen reader says what people see beside it.
class SpokenSlider : public QSlider {
public:
    SpokenSlider();

    /// What is shown at a place: "8 %". Without it the place itself is said.
    std::function<String(int place)> words;
};

}  // namespace vardex

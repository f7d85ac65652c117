#pragma once

#include <QWidget>

#include "runtime/text.h"

/// What a window is made of, for whoever judges it.
namespace vardex {

template <class... Kinds>
bool isOneOf(const QWidget& widget) {
    return (dynamic_cast<const Kinds*>(&widget) || ...);
}

/// What a person takes for one thing each: a spin box, but not the line in it. Frames and other
/// widgets around them go into `around`.
QWidgetList controlsIn(const QWidget& window, QWidgetList* around = nullptr);

/// Can be pressed, filled in or chosen from.
bool takesInput(const QWidget& widget);
/// Lets the mouse through, so it is only there to look at.
bool isDecoration(const QWidget* widget);

/// What a person would call it: its kind and its text, else where it is.
String describe(const QWidget& widget);

}  // namespace vardex

#pragma once

#include "app/user_interface.h"

namespace vardex {

/// A user in front of a window. Without one, the program would print its messages among those of
/// the tests.
struct QuietUser : UserInterface {
    bool hasWindow() const override { return true; }
    void tell(const String& /*text*/) override {}
    void print(const String& /*text*/) override {}
};

}  // namespace vardex

#pragma once

#include <QTimer>

#include "runtime/text.h"

namespace vardex {

/// What a desktop does to the programs in it at a log-out. SESSION_MANAGER points to it until a
/// program has come; others start outside of it.
class TestSession {
public:
    TestSession();
    ~TestSession();

    /// What the program wants to be started with at the next log-in; empty when it does not answer.
    StringList save();
    /// A log-out: ends the program.
    void end();

private:
    QTimer serve_;
};

}  // namespace vardex

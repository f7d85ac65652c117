#pragma once

#include <functional>

#include "net/sending.h"
#include "runtime/thread.h"
#include "texts/text.h"

class QWidget;

namespace vardex {

/// What is said around a test in a dialog. Its SendResult adds the failure, or the answer of the
/// server.
struct SendingTexts {
    const Text& underWay;
    const Text& sent;
    const Text& sentCaption;
    const Text& failedCaption;
};

/// Sends behind a progress window, whose Cancel ends it, and says how it went.
void trySending(QWidget* owner, const SendingTexts& texts,
                const std::function<SendResult(const StopToken&)>& send);

}  // namespace vardex

#pragma once

#include <functional>

#include "net/sending.h"

namespace vardex {

class SmsQueue;
class EventQueue;
class KeyStore;
struct Processes;
struct SoundCapture;

/// What destinations need of the program around them. All of it outlives them, and any of it may be
/// missing.
struct ActionContext {
    EventQueue* events = nullptr;
    KeyStore* keyStore = nullptr;
    Processes* processes = nullptr;
    SoundCapture* sound = nullptr;
    SmsQueue* smsQueue = nullptr;
    /// Called on a destination's thread; posts and returns at once.
    std::function<void()> showMainWindow;
    SendTimes sendTimes{};
};

}  // namespace vardex

#pragma once

#include <functional>

#include "net/sending.h"
#include "runtime/memory.h"

namespace vardex {

class MailQueue;
class SmsQueue;
class EventQueue;
class KeyStore;
struct Processes;
struct SoundCapture;

/// The parts of the program that destinations need. All of them outlive the destinations, and any
/// may be missing.
struct DestinationContext {
    EventQueue* events = nullptr;
    KeyStore* keyStore = nullptr;
    Processes* processes = nullptr;
    SoundCapture* sound = nullptr;
    MailQueue* mailQueue = nullptr;
    SmsQueue* smsQueue = nullptr;
    /// Called on a destination's thread; posts and returns immediately.
    std::function<void()> showMainWindow;
    SendTimes sendTimes{};
    std::int64_t memory = memoryBytes();  ///< of the computer
};

}  // namespace vardex

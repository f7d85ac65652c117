#pragma once

#include "net/sending.h"
#include "runtime/thread.h"

namespace vardex {

struct WebPost {
    String url{};  ///< without a login
    String contentType{};
    ByteString body{};
    /// Never shown to anybody, even when the server repeats it.
    StringList secrets{};
};

namespace WebTransfer {

/// Every answer of the kind 2xx means that it has arrived. It goes out once: where the server sends
/// us afterwards is only looked at, and another server gets nothing of it.
SendResult post(const WebPost& post, const StopToken& stop, const SendTimes& times);

struct Answer {
    SendResult result{};          ///< "Sent" when the answer came to its end and is no refusal
    ByteString header{}, body{};  ///< the first 64 KB
};
/// A GET when there is no body. Asks this server and no other: a redirection is a refusal.
Answer ask(const WebPost& question, const StopToken& stop, const SendTimes& times);

}  // namespace WebTransfer

}  // namespace vardex

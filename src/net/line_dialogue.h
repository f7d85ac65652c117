#pragma once

#include "net/sending.h"
#include "net/tcp_stream.h"

namespace vardex {

/// A conversation in lines, as mail servers have it: a command out, an answer in. Each step tells
/// whether the server did as it was asked; the first that fails says why.
class LineDialogue {
public:
    enum class Answers {
        OneLine,
        Coded,  ///< a "-" behind the three digits announces another line
    };
    LineDialogue(Answers answers, StopToken stop, const SendTimes& times);

    /// Never shown to anybody, even when the server repeats it.
    void hide(const String& secret);

    enum class Security { Plain, Tls /* from the first byte */ };
    bool connect(const String& host, int port, Security security);

    using Outcome = SendResult::Outcome;
    /// The answer must begin with one of `expected`.
    bool hear(std::initializer_list<const char*> expected, Outcome refusal = Outcome::Refused);
    /// Sends one line before that.
    bool ask(const String& line, std::initializer_list<const char*> expected,
             Outcome refusal = Outcome::Refused);
    /// As ask(), but a refusal is no failure.
    bool suggest(const String& line, std::initializer_list<const char*> expected);
    /// Sends whole content before that.
    bool send(const ByteString& content, std::initializer_list<const char*> expected);

    /// Of the first step that failed.
    const SendResult& failure() const { return failure_; }

private:
    /// The limit holds for each wait.
    bool readAnswer(ByteString& answer, Milliseconds limit);
    bool fail(Outcome outcome, const String& text);
    bool fail(TcpStream::State state);
    Milliseconds left() const;

    const Answers answers_;
    const StopToken stop_;
    const SendTimes times_;
    const std::int64_t end_;
    TcpStream stream_;
    String host_;
    StringList secrets_;
    SendResult failure_{Outcome::Sent};
};

/// Texts from outside that end up in one line of a protocol must not end it.
bool isOneLine(const String& text);

}  // namespace vardex

#pragma once

#include <mutex>

#include "destinations/destination.h"
#include "destinations/sending_watch.h"

namespace vardex {

/// A destination whose work may take long, such as sending something to a server. It does so on a
/// second thread, which never costs the archive a picture.
class SendingDestination : public Destination {
public:
    explicit SendingDestination(const DestinationContext& context);

protected:
    /// Sends it and returns the result; `nullopt` if there was nothing to send after all. Should
    /// use latestSettings(), since it may have waited for new ones.
    using Sending = std::function<std::optional<SendResult>(const StopToken&)>;
    /// While one is being sent, only the newest waits for its turn. One that the server may take
    /// later is sent again as soon as that works. The message about a failure also names the
    /// source.
    void send(const String& source, Sending sending);
    /// How long everything that waits may still take when the destination ends. 0: nothing is
    /// begun.
    virtual Milliseconds farewell() const { return Milliseconds(0); }

    void onSettingsApplied() override;
    void onThreadEnd() override;

private:
    struct Message {
        String source;
        Sending sending;
        bool isLate = false;  ///< it has failed before
    };
    void run(Thread& thread);
    /// Waits for the next one; `nullopt` at the end.
    std::optional<Message> take(Thread& thread);
    void noteResult(const SendResult& result, Message message);
    bool isFarewell() const { return farewell() > Milliseconds(0); }

    std::mutex mutex_;
    std::optional<Message> next_;
    std::vector<Message> late_;  ///< the first ones of an outage, and its newest
    std::int64_t lateAt_ = 0;    ///< when to try these again, a tick
    SendingWatch watch_;
    bool isEnding_ = false;
    Thread sender_;
};

}  // namespace vardex

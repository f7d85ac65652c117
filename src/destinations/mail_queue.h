#pragma once

#include <condition_variable>
#include <list>
#include <map>
#include <mutex>

#include "destinations/outbox.h"
#include "destinations/sending_watch.h"

namespace vardex {

/// Sends the e-mails of all destinations, as Outbox decides.
class MailQueue {
public:
    explicit MailQueue(const SendTimes& times = {});
    /// Tries again after the system refused a thread.
    void startAgain();

    // For the destinations' threads. None but finish() waits.
    /// Also the e-mails that wait are sent with these, but each keeps its words.
    void applySettings(Outbox::Sender sender, const DestinationSettings& settings);
    void push(Outbox::Sender sender, const String& source, const MailWords& words,
              std::vector<MailPicture> pictures);
    /// The sender ends. Its last e-mails may take this long; then they are lost.
    void finish(Outbox::Sender sender, Milliseconds limit);
    /// Whether this instance only rests. Those who end meanwhile have ten minutes more.
    void setResting(bool on);
    /// The program ends, and nobody has them any more.
    void endFarewells();

    /// To be called when a test e-mail has arrived: all that wait are worth a try.
    void endPauses();

private:
    struct Client {
        DestinationSettings settings{};
        String source{};  ///< of its last e-mail
        SendingWatch watch{};

        void report(const SendResult& result) { watch.report(result, source, settings.name()); }
        void lose(const Text& reason) { watch.lose(source, settings.name(), reason); }
    };
    /// Takes one e-mail at a time to its server.
    struct Carrier {
        explicit Carrier(MailQueue& queue)
            : thread(u"e-mail"_s, [&queue, this](Thread&) { queue.carry(*this); }) {}
        Outbox::MailPtr mail{};
        Thread thread;
    };
    void run(Thread& thread);
    void start(const Outbox::MailPtr& mail);
    void carry(Carrier& carrier);
    void noteResult(const Outbox::MailPtr& mail, SendResult result);

    const SendTimes times_;
    std::mutex mutex_;
    std::condition_variable hasSent_;
    bool isResting_ = false, isEnding_ = false;
    Outbox outbox_;
    std::map<Outbox::Sender, Client> clients_;
    std::list<Carrier> carriers_;
    Thread thread_;
};

}  // namespace vardex

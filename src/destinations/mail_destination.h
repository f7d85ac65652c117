#pragma once

#include "destinations/mail_sender.h"
#include "destinations/sending_destination.h"

namespace vardex {

/// Pictures that are collected for one e-mail.
class MailBatch {
public:
    /// No provider accepts an e-mail that is much larger.
    static constexpr qsizetype kMostBytes = 15 << 20;

    /// Ignores the picture if the batch is full and waits for its turn: it is then only archived.
    void add(MailPicture picture);
    /// No more pictures will come soon: it is complete as it is.
    void close() { isClosed_ = !pictures_.empty(); }
    bool isComplete(int picturesInMail) const;
    std::vector<MailPicture> take();

private:
    std::vector<MailPicture> pictures_;
    qsizetype bytes_ = 0;
    bool isClosed_ = false;
};

/// Which pictures of a motion go into an e-mail. It begins while something moves, so that it shows
/// who came, and at most once in each interval. Its pictures follow a second apart.
class MailPace {
public:
    /// Both in milliseconds.
    bool take(const MotionEvent& event, std::int64_t tick, std::int64_t interval, int pictures);
    /// The e-mail leaves as it is.
    void close() { missing_ = 0; }

private:
    PictureInterval mails_, pictures_;
    int missing_ = 0;  ///< pictures that the present e-mail still waits for
};

/// Sends an e-mail for each picture, or one for several together. When no more pictures will come
/// soon, the e-mail does not wait for them.
class MailDestination : public SendingDestination {
public:
    using SendingDestination::SendingDestination;

protected:
    bool wantsMotionEnd() const override { return true; }
    bool acceptFrame(const AddressedFrame& frame) override;
    void execute(const AddressedFrame& frame, const PreparedPicture& picture) override;
    std::optional<Milliseconds> idle() override;
    void deactivate() override;
    Milliseconds farewell() const override { return context().sendTimes.mailFarewell; }

private:
    void sendIfComplete();
    SendResult sendMail(const std::vector<MailPicture>& pictures, const StopToken& stop,
                        const QDateTime& written) const;

    String sourceName_;
    MailPace pace_;
    std::optional<std::int64_t> motionEnd_;  ///< when the pictures of a motion are sent
    std::mutex mutex_;
    MailBatch batch_;  ///< one thread collects, the other sends
};

}  // namespace vardex

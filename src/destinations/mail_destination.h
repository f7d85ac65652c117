#pragma once

#include "destinations/destination.h"
#include "destinations/mail_sender.h"

namespace vardex {

/// Pictures that are collected for one e-mail.
class MailBatch {
public:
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
    bool take(const AddressedFrame& frame, Milliseconds interval, int pictures);
    /// Somebody who came shortly before the interval ended may have left when the e-mail begins.
    /// This is the picture of them with which it begins, if there is one.
    std::optional<AddressedFrame> takeEarly() { return std::exchange(early_, std::nullopt); }
    /// The motion has ended, and the e-mail leaves as it is.
    void close() {
        missing_ = 0;
        early_.reset();
    }

private:
    PictureInterval mails_, pictures_;
    std::optional<AddressedFrame> early_;
    int missing_ = 0;  ///< pictures that the present e-mail still waits for
};

/// Sends an e-mail for each picture, or one for several together. When no more pictures will come
/// soon, the e-mail does not wait for them.
class MailDestination : public Destination {
public:
    using Destination::Destination;

protected:
    bool wantsMotionEnd() const override { return true; }
    bool acceptFrame(const AddressedFrame& frame) override;
    void execute(const AddressedFrame& frame, const PreparedPicture& picture) override;
    std::optional<Milliseconds> idle() override;
    void onSettingsApplied() override;
    void deactivate() override;
    void onThreadEnd() override;

private:
    void add(const AddressedFrame& frame, const PreparedPicture& picture);
    void sendIfComplete();

    String sourceName_;
    MailPace pace_;
    MailBatch batch_;
    MailWords words_;                        ///< of the pictures that are being collected
    std::int64_t wordsSince_ = 0;            ///< a tick
    std::optional<std::int64_t> motionEnd_;  ///< when the pictures of a motion are sent
};

}  // namespace vardex

#pragma once

#include "runtime/progress.h"
#include "runtime/thread.h"
#include "ui/framework/controls.h"

namespace vardex {

/// Posts a message to the makers' form.
class MailDirectJob : public ProgressSource {
public:
    struct Letter {
        String name, email, message;
    };
    explicit MailDirectJob(Letter letter);

    /// Runs up to 99 every ten seconds, until the answer is there.
    int percent() const override;
    bool hasSucceeded() const { return succeeded_; }

private:
    void run(const StopToken& stop);

    const Letter letter_;
    const std::int64_t startTick_ = tickMs();
    std::atomic<bool> succeeded_{false}, ended_{false};
    Thread thread_;
};

/// Writes to the makers without a mail program.
class MailDirectDialog : public Dialog {
public:
    enum Id {
        NameEdit = 1049,
        EmailEdit = 1051,
        MessageEdit = 1069,
        OkButton = 1193,
        CancelButton = 1194,
        ContentLabel = 1195,
        NameLabel = 1196,
        EmailLabel = 1197,
    };
    MailDirectDialog();

protected:
    void afterClose() override { end(EndCodes::cancel); }

private:
    void onOk();

    EditControl name_{*this, NameEdit}, email_{*this, EmailEdit}, message_{*this, MessageEdit};
};

}  // namespace vardex

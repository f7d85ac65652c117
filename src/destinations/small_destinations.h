#pragma once

#include "destinations/sending_destination.h"

namespace vardex {

/// Does nothing with its frames: its settings say how the source itself records.
class PassiveDestination : public Destination {
public:
    using Destination::Destination;
    bool isEquivalent(const SettingsNode& element) const override;

protected:
    bool wantsMotionEnd() const override { return true; }
    PicturePtr preparePicture(const AddressedFrame&) override { return nullptr; }
    void execute(const AddressedFrame&, const PreparedPicture&) override {}
};

/// Brings the main window to the front.
class MainWindowDestination : public Destination {
public:
    using Destination::Destination;

protected:
    void execute(const AddressedFrame&, const PreparedPicture&) override {
        if (context().showMainWindow) context().showMainWindow();
    }
};

/// Sends a text to another computer on the local network.
class NetMessageDestination : public SendingDestination {
public:
    using SendingDestination::SendingDestination;
    /// Dialogs use this, too, to try it out. False if the message did not get there.
    static bool send(Processes& processes, const String& recipient, const String& message,
                     const StopToken& stop = {});

protected:
    void execute(const AddressedFrame& frame, const PreparedPicture& picture) override;
};

/// Hands a text to the program's one queue for SMS.
class SmsDestination : public Destination {
public:
    using Destination::Destination;

protected:
    void execute(const AddressedFrame& frame, const PreparedPicture& picture) override;
    void onSettingsApplied() override;
};

/// Skype lets no other program send messages any more. The destination keeps its settings and its
/// pictures in the archive.
class SkypeDestination : public Destination {
public:
    using Destination::Destination;

protected:
    void execute(const AddressedFrame&, const PreparedPicture&) override {}
};

}  // namespace vardex

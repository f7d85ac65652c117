#pragma once

#include <functional>
#include <mutex>
#include <optional>

#include "net/address_service.h"

namespace vardex {

/// Keeps the address under which the internet reaches this computer registered with the address
/// service, so that browsers find the web server though it changes.
class DynamicAddress {
public:
    /// What the service was told last.
    struct Registration {
        String address{};  ///< "203.0.113.7:8080"; empty: nothing
        DateTime time{};
        /// Whether it has to be told this one: another, or the same after a day.
        bool isDue(const String& addressNow, DateTime now) const;
    };
    struct Settings {
        bool isOn = false;
        Credentials account{};
        int port = 0;  ///< of the web server; 0 while it does not run
        /// A line that is dialled has its address on this computer: the service is never asked.
        bool hasDialup = false;

        bool isSame(const Settings& other) const;
    };
    /// Tests have others.
    struct World {
        AddressService service{};
        std::function<StringList()> publicAddresses = ownPublicAddresses;
        Milliseconds betweenTries = std::chrono::minutes(1);
        Milliseconds betweenQuestions = std::chrono::minutes(15);
    };

    DynamicAddress() : DynamicAddress(World()) {}
    explicit DynamicAddress(World world);

    /// Other settings begin at once, whatever is under way. `stored` is what an earlier run has
    /// registered.
    void applySettings(const Settings& settings, const Registration& stored);
    /// Tries again what the system has refused.
    void startAgain();
    void stop();

    Registration lastRegistration() const;

    enum class State { Off, Trying, Registered, Failing };
    struct Report {
        State state = State::Off;
        String text{};  ///< for the user: the registered address, or why it fails
    };
    Report report() const;

private:
    static StringList ownPublicAddresses();
    void run(Thread& thread);
    SendResult findAddress(const StopToken& stop);
    SendResult keepRegistered(const String& address, const StopToken& stop);
    void note(const SendResult& result);

    const World world_;
    std::optional<Settings> settings_;  ///< changes only while the thread does not run

    // The thread's own.
    SendResult seenAddress_;  ///< as the service saw it last
    std::int64_t askAgainAt_ = 0;

    mutable std::mutex mutex_;
    Registration last_;
    Report report_;

    Thread thread_;
};

}  // namespace vardex

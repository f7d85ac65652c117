#pragma once

#include <cstdint>

#include "runtime/name.h"

namespace vardex {

namespace DestinationKinds {
inline constexpr Name picture{u"picture"};
inline constexpr Name video{u"video"};
inline constexpr Name videoDevice{u"video-device"};
inline constexpr Name pictureWeb{u"picture-web"};
inline constexpr Name uploadFtp{u"upload-ftp"};
inline constexpr Name uploadHttp{u"upload-http"};
inline constexpr Name sendMail{u"send-mail"};
inline constexpr Name sendSms{u"send-sms"};
inline constexpr Name sendNetwork{u"send-network"};
inline constexpr Name sendSkype{u"send-skype"};
inline constexpr Name runProgram{u"run-program"};
inline constexpr Name playMedia{u"play-media"};
inline constexpr Name showWindow{u"show-window"};
inline constexpr Name stamp{u"stamp"};
}  // namespace DestinationKinds

/// A kind of destination: a row for each below. The compiler then asks for its words
/// (texts/destination_kinds.h), its class (destinations/destination_registry.cpp) and its fields
/// (ui/destinationdialogs/destination_form.cpp). One that only saves pictures also belongs in
/// DestinationSettings::onlyKeeps().
struct DestinationKind {
    Name name;
    std::uint32_t usualMs = 10'000;  ///< see usualInterval()
};

namespace DestinationKinds {
inline constexpr DestinationKind all[] = {
    {picture},           {video},
    {videoDevice},       {pictureWeb},
    {uploadFtp, 30'000}, {uploadHttp, 30'000},
    {sendMail, 30'000},  {sendSms, 60'000},
    {sendNetwork},       {sendSkype},
    {runProgram},        {playMedia},
    {showWindow},        {stamp},
};
}  // namespace DestinationKinds

/// Milliseconds between two pictures or messages of a new destination. Longer for those that reach
/// people or cost money.
std::uint32_t usualInterval(const String& kind);

}  // namespace vardex

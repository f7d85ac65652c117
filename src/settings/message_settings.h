#pragma once

#include "settings/destination_settings.h"

namespace vardex {

namespace Keys {
inline constexpr Key messageTo{u"messageTo"};
inline constexpr Key messageFrom{u"messageFrom"};
inline constexpr Key message{u"message"};
inline constexpr Key skypeTo{u"skypeTo"};
inline constexpr Key skypeText{u"skypeText"};
}  // namespace Keys

/// The short text that a destination sends: another view of the same element.
class MessageSettings : public ElementOf<Elements::destination> {
public:
    using ElementOf::ElementOf;
    String messageTo() const { return attribute(Keys::messageTo); }
    String message() const { return attribute(Keys::message); }
};

}  // namespace vardex

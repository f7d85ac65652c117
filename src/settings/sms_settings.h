#pragma once

#include "runtime/datetime.h"
#include "runtime/settings.h"

namespace vardex {

namespace Elements {
inline constexpr Name smsQueue{u"SmsQueue"};
}  // namespace Elements

namespace Keys {
inline constexpr Key perHour{u"perHour"};
inline constexpr Key perDay{u"perDay"};
inline constexpr Key hourStart{u"hourStart"};
inline constexpr Key periodStart{u"periodStart"};
inline constexpr Key hourCount{u"hourCount"};
inline constexpr Key periodCount{u"periodCount"};
}  // namespace Keys

class SmsQueueSettings : public Kind<Elements::smsQueue> {
public:
    using Kind::Kind;
    std::int32_t perHour() const { return number(Keys::perHour); }
    void setPerHour(std::int32_t value) { setNumber(Keys::perHour, value); }
    /// In twelve hours.
    std::int32_t perDay() const { return number(Keys::perDay); }
    void setPerDay(std::int32_t value) { setNumber(Keys::perDay, value); }
    DateTime hourStart() const { return DateTime::parse(attribute(Keys::hourStart)); }
    void setHourStart(DateTime value) { setAttribute(Keys::hourStart, value.format()); }
    DateTime periodStart() const { return DateTime::parse(attribute(Keys::periodStart)); }
    void setPeriodStart(DateTime value) { setAttribute(Keys::periodStart, value.format()); }
    std::int32_t hourCount() const { return number(Keys::hourCount); }
    void setHourCount(std::int32_t value) { setNumber(Keys::hourCount, value); }
    std::int32_t periodCount() const { return number(Keys::periodCount); }
    void setPeriodCount(std::int32_t value) { setNumber(Keys::periodCount, value); }
};

}  // namespace vardex

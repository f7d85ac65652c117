#pragma once

#include "runtime/settings.h"

namespace vardex {

namespace Elements {
inline constexpr Name vardex{u"Vardex"};
}  // namespace Elements

namespace Keys {
inline constexpr Key version{u"version"};
inline constexpr Key nextId{u"nextId"};
}  // namespace Keys

/// The whole document.
class VardexDocument : public Kind<Elements::vardex> {
public:
    using Kind::Kind;
    /// The next object id to hand out; never handed out twice, not even after a Cancel.
    std::uint32_t nextId() const { return toUnsigned(attribute(Keys::nextId)); }
    void setNextId(std::uint32_t value) { setNumber(Keys::nextId, value); }
};

}  // namespace vardex

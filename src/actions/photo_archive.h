#pragma once

#include "actions/prepared_picture.h"

namespace vardex {

/// Writes the single pictures of the archive.
namespace PhotoArchive {

struct Result {
    String path;     ///< the new picture; empty when there is none
    String failure;  ///< why not
};
/// Names the picture after its tick. Never replaces another one.
Result store(const String& folder, std::int64_t tick, const PreparedPicture& picture);

}  // namespace PhotoArchive

}  // namespace vardex

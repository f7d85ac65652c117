#pragma once

#include "runtime/text.h"

namespace vardex::MimeTable {

/// The content type of a file extension, in any case and without its dot; empty for an unknown one.
String lookup(const String& extension);

}  // namespace vardex::MimeTable

#pragma once

#include <QFile>
#include <memory>

#include "runtime/text.h"

namespace vardex {

/// The folder whose files everybody may have. Nothing outside it ever leaves, whatever the path and
/// wherever its links lead.
class ServedFolder {
public:
    ServedFolder() = default;
    /// An empty folder serves nothing.
    explicit ServedFolder(String folder) : folder_(std::move(folder)) {}

    /// Ready to be read; null when there is no such file.
    std::unique_ptr<QFile> open(const String& path) const;
    /// The whole file; empty when there is none, or one larger than any page or picture.
    ByteString read(const String& path) const;

private:
    String folder_;
};

}  // namespace vardex

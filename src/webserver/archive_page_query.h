#pragma once

#include "runtime/datetime.h"

namespace vardex {

/// What a request asks of the archive page.
struct ArchivePageQuery {
    static ArchivePageQuery read(const ByteString& query);

    String source;  ///< the key of an archive tree
    String day;     ///< "2024-05-07"
    int hour = 0, minute = 0;
    int pageSize = 5;
    int quality = 30, size = 100;
    bool pictures = false;  ///< not only their times
    bool reverse = false;   ///< the oldest first
    int page = 0;
    /// How many pictures there were when somebody began to look through them: newer ones would
    /// shift all pages. 0: nobody has begun.
    int known = 0;

    /// From when on recordings are listed.
    DateTime startTime() const;
    /// All of it but the page and what was known, for links; begins with "?".
    String text() const;
};

}  // namespace vardex

#pragma once

#include <functional>

#include "webserver/http_connection.h"

/// One endless reply in which each picture takes the place of the one before.
namespace vardex::LiveStream {

/// A picture as the stream carries it; empty when there is none. It ends with the marker that opens
/// the next part, because browsers show a picture only when they have seen that.
ByteString part(const ByteString& picture, bool base64);

/// The next part; an empty one means that there is no picture now, and nothing at all ends the
/// stream.
using NextPart = std::function<std::optional<ByteString>()>;

/// Returns when the browser leaves, the server stops or the pictures end.
void run(HttpConnection& connection, Milliseconds interval, const NextPart& next);

}  // namespace vardex::LiveStream

#pragma once

#include "net/http_request.h"

/// Reading what a request asks for, and writing it into links.
namespace vardex::WebQuery {

/// The value of a parameter as it is written; its name may be in any case. The first that is not
/// empty counts.
ByteString queryParam(const ByteString& query, const ByteString& name);
/// The decoded value of a parameter of exactly that name.
String queryValue(const ByteString& query, const ByteString& name);
int number(const ByteString& query, const ByteString& name);

/// JPEG quality in percent; 30 unless the request asks for another.
int pictureQuality(const ByteString& query);
/// Percent, or -N for "fits into N × N pixels"; 100 unless the request asks for another.
int pictureScale(const ByteString& query);
/// Milliseconds between the pictures that a page shows; 100 unless the request asks for others.
int streamInterval(const ByteString& query);
/// Whether the request asks for live pictures rather than single ones.
bool isStreamMode(const ByteString& query);

/// "name=value", encoded.
String queryPair(const char* name, const String& value);
String queryPair(const char* name, int value);

/// The source that a path names: its web id, or all of them.
struct Source {
    std::uint32_t webId = 0;
    bool all = false;
    /// False when the path names none.
    explicit operator bool() const { return all || webId != 0; }
};
Source sourceOfPath(const String& path);

}  // namespace vardex::WebQuery

#pragma once

#include "net/http_request.h"

/// Who may see pictures and pages.
namespace vardex::WebLogin {

/// The user name and password in the address of a request, decoded.
Credentials ofQuery(const ByteString& query);

/// The query without them.
ByteString removedFrom(const ByteString& query);

/// What the request tries to log in with, as one text; empty when it doesn't.
ByteString triedBy(const HttpRequest& request);

/// `web` is the server's own login; an empty one lets everybody in. Who has registered with a
/// service that makes the server reachable from outside may also use that account, or mix the two,
/// and may write either into the address.
bool isRight(const HttpRequest& request, const Credentials& web, const Credentials& registration);

}  // namespace vardex::WebLogin

#include "net/redirect_policy.h"

#include <algorithm>

#include "net/curl_transfer.h"

namespace vardex {
namespace {

bool isSameServer(const Url& from, const Url& to) {
    return from.isSecure() == to.isSecure() && equalNoCase(from.place(), to.place());
}

/// Many servers first send each request on to their full name, to an encrypted connection, or to a
/// folder's last "/". Nothing has looked at it until then.
bool isSentOn(const Url& from, const Url& to) {
    const ByteString before = CurlTransfer::targetOf(from), after = CurlTransfer::targetOf(to);
    if (after == before) return !isSameServer(from, to);
    const auto question = before.indexOf('?');
    return after == ByteString(before).insert(question < 0 ? before.size() : question, '/');
}

/// A page that has taken the body often leads to itself.
bool isItself(const Url& from, const Url& to) {
    return isSameServer(from, to) && CurlTransfer::targetOf(from) == CurlTransfer::targetOf(to);
}

}  // namespace

Posted judgePost(const Url& from, const Url& to, int status) {
    if (status == 303) return Posted::Read;
    if (status >= 307 || isSentOn(from, to)) return Posted::Unread;
    return status == 301 && !isItself(from, to) ? Posted::PerhapsUnread : Posted::Read;
}

Posted judgeQuestion(const Url& from, const Url& to, int status, const String& location) {
    if (status / 100 == 3)
        return redirectedTo(from, location) == to ? Posted::Unread : Posted::Read;
    // A server that limits requests, or fails, has not looked at the page.
    constexpr int kFromThePage[] = {400, 404, 405, 410, 415, 422};
    const bool isKnown = status / 100 == 2 || std::ranges::count(kFromThePage, status) > 0;
    return isKnown ? Posted::Read : Posted::PerhapsUnread;
}

}  // namespace vardex

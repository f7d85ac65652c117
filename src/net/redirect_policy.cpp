#include "net/redirect_policy.h"

#include "net/curl_transfer.h"

namespace vardex {

Posted judgePost(const Url& from, const Url& to, int status) {
    if (status == 303) return Posted::Read;
    if (status >= 307) return Posted::Unread;
    // Servers write the same address with other escapes.
    const auto targetOf = [](const Url& url) {
        return UrlTools::decodeUtf8Escapes(CurlTransfer::targetOf(url));
    };
    const String before = targetOf(from), after = targetOf(to);
    const auto question = before.indexOf(u'?');
    const bool isSameServer =
        from.isSecure() == to.isSecure() && equalNoCase(from.place(), to.place());
    // Many servers first send each request on to their full name, to an encrypted connection, or to
    // a folder's last "/". Nothing has looked at it until then.
    if (after == before
            ? !isSameServer
            : after == String(before).insert(question < 0 ? before.size() : question, u'/'))
        return Posted::Unread;
    return status == 301 && after != before ? Posted::Moved : Posted::Read;
}

}  // namespace vardex

#include "net/web_transfer.h"

#include <algorithm>

#include "net/curl_transfer.h"
#include "net/redirect_policy.h"
#include "net/system_proxy.h"
#include "texts/sending_texts.h"

namespace vardex {
namespace {

using Outcome = SendResult::Outcome;

struct Answer {
    CURLcode code = CURLE_OK;
    int status = 0;
    String location{};
    ByteString body{};
};

/// A POST when there is a body.
Answer ask(const Url& url, const WebPost& post, bool withBody, const StopToken& stop,
           const SendTimes& times) {
    CurlTransfer transfer("http,https");
    transfer.set(CURLOPT_URL, u"%1://%2:%3"_s.arg(url.scheme(), url.host()).arg(url.port()) +
                                  toString(UrlTools::encodeTarget(url.requestTarget())));
    transfer.set(CURLOPT_PROXY, SystemProxy::fromEnvironment().proxyFor(url));
    transfer.set(CURLOPT_USERAGENT, "Vardex");
    curl_slist* headers = nullptr;
    if (withBody) {
        const ByteString type = "Content-Type: " + toByteString(post.contentType);
        headers = curl_slist_append(headers, type.constData());
        headers = curl_slist_append(headers, "Expect:");  // nobody answers to that
        transfer.set(CURLOPT_HTTPHEADER, headers);
        transfer.set(CURLOPT_POSTFIELDSIZE_LARGE, static_cast<curl_off_t>(post.body.size()));
        transfer.set(CURLOPT_POSTFIELDS, post.body.constData());
    }
    const CURLcode code = transfer.run(stop, times);
    curl_slist_free_all(headers);
    return {code, static_cast<int>(transfer.number(CURLINFO_RESPONSE_CODE)),
            transfer.text(CURLINFO_REDIRECT_URL), transfer.body()};
}

/// A server that only wants a protected connection has not looked at the request.
bool isOnlyProtected(const Url& from, const Url& to) {
    return !from.isSecure() && to.isSecure() && from.requestTarget() == to.requestTarget();
}

}  // namespace

SendResult WebTransfer::post(const WebPost& post, const StopToken& stop, const SendTimes& times) {
    const std::int64_t end = tickMs() + times.whole.count();
    SendTimes left = times;
    Url url(post.url);
    bool withBody = true;
    for (int followed = 0;; ++followed) {
        left.whole = Milliseconds(std::max<std::int64_t>(end - tickMs(), 0));
        const Answer answer = ask(url, post, withBody, stop, left);
        if (answer.status < 200 || answer.code == CURLE_ABORTED_BY_CALLBACK)
            return connectionFailure(answer.code, url.host());
        const String words = serverWords(answer.body, post.secrets);
        if (answer.status / 100 == 2) return {Outcome::Sent, words};

        const Url next(answer.location);
        const Redirect verdict = judgeRedirect(url, next, followed);
        if (answer.status / 100 != 3 || verdict == Redirect::Refuse) {
            const bool isLogin = answer.status == 401 || answer.status == 403;
            const String said = trimmed(String::number(answer.status) + u' ' + words);
            return isLogin ? SendResult{Outcome::LoginRefused,
                                        SendingTexts::loginRefused(url.host(), said)}
                           : SendResult{Outcome::Refused, SendingTexts::refused(url.host(), said)};
        }
        const bool isUnread = answer.status >= 307 || isOnlyProtected(url, next);
        if (withBody && isUnread && verdict == Redirect::Fetch)
            return {Outcome::Refused, SendingTexts::movedAway(url.host(), next.host())};
        withBody = withBody && isUnread;
        url = next;
    }
}

}  // namespace vardex

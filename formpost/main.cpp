// formpost ADDRESS?DATA
//
// Sends the data as a web form, or, without any, only asks for the address. Says nothing, throws
// the answer away, and always ends with 0. Other users of the computer can read the arguments of a
// program, so give it no secrets.

#include <curl/curl.h>

#include <cstdlib>
#include <memory>
#include <string>

namespace {

struct Request {
    std::string url, data;
};

/// All arguments are one text, which may stand in quotes.
Request parse(int count, char** arguments) {
    std::string text;
    for (int i = 1; i < count; ++i) text += (i > 1 ? " " : "") + std::string(arguments[i]);
    if (text.starts_with('"')) text = text.size() > 1 ? text.substr(1, text.size() - 2) : "";
    const std::size_t question = text.find('?');
    if (question == std::string::npos) return {text, {}};
    return {text.substr(0, question), text.substr(question + 1)};
}

/// One part of an address; empty when it has none.
std::string part(CURLU* url, CURLUPart which, unsigned flags = 0) {
    char* text = nullptr;
    if (curl_url_get(url, which, &text, flags) != CURLUE_OK) return {};
    std::string result = text;
    curl_free(text);
    return result;
}

std::size_t throwAway(char*, std::size_t size, std::size_t count, void*) { return size * count; }

void send(const Request& request) {
    const std::unique_ptr<CURLU, decltype(&curl_url_cleanup)> url(curl_url(), curl_url_cleanup);
    const std::unique_ptr<CURL, decltype(&curl_easy_cleanup)> easy(curl_easy_init(),
                                                                   curl_easy_cleanup);
    if (curl_url_set(url.get(), CURLUPART_URL, request.url.c_str(), CURLU_URLENCODE) != CURLUE_OK)
        return;
    const auto set = [&](CURLoption option, auto value) {
        curl_easy_setopt(easy.get(), option, value);
    };
    const std::string user = part(url.get(), CURLUPART_USER, CURLU_URLDECODE),
                      password = part(url.get(), CURLUPART_PASSWORD, CURLU_URLDECODE),
                      fragment = part(url.get(), CURLUPART_FRAGMENT),
                      target = part(url.get(), CURLUPART_PATH) +
                               (fragment.empty() ? "" : '#' + fragment);
    if (!user.empty()) {
        set(CURLOPT_USERNAME, user.c_str());
        set(CURLOPT_PASSWORD, password.c_str());
        curl_url_set(url.get(), CURLUPART_USER, nullptr, 0);
        curl_url_set(url.get(), CURLUPART_PASSWORD, nullptr, 0);
    }
    set(CURLOPT_CURLU, url.get());
    set(CURLOPT_REQUEST_TARGET, target.c_str());
    set(CURLOPT_PROTOCOLS_STR, "http,https");
    set(CURLOPT_HTTP_VERSION, static_cast<long>(CURL_HTTP_VERSION_1_0));
    set(CURLOPT_USERAGENT, "Microsoft Internet Explorer");
    set(CURLOPT_FOLLOWLOCATION, 1L);
    set(CURLOPT_MAXREDIRS, 10L);
    set(CURLOPT_WRITEFUNCTION, throwAway);
    // A server that says nothing for a minute will not say anything more.
    set(CURLOPT_LOW_SPEED_LIMIT, 1L);
    set(CURLOPT_LOW_SPEED_TIME, 60L);
    if (const char* trusted = std::getenv("SSL_CERT_FILE")) set(CURLOPT_CAINFO, trusted);
    if (!request.data.empty()) {
        set(CURLOPT_POSTFIELDSIZE_LARGE, static_cast<curl_off_t>(request.data.size()));
        set(CURLOPT_POSTFIELDS, request.data.c_str());
    }
    curl_easy_perform(easy.get());
}

}  // namespace

int main(int count, char** arguments) {
    curl_global_init(CURL_GLOBAL_DEFAULT);
    send(parse(count, arguments));
    curl_global_cleanup();
    return 0;
}

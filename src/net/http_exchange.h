#pragma once

#include <memory>

#include "net/camera_keys.h"
#include "net/curl_transfer.h"

namespace vardex {

/// What is said to one web server, and what it answers: libcurl speaks, and this knows the habits
/// of cameras. One that wants a Digest login gets it, also with the next requests; headers that
/// libcurl refuses are read all the same.
class HttpExchange {
public:
    struct Request {
        Url url{};
        String user{}, password{};
        std::vector<ByteString> headers{};
        /// Makes it a POST.
        ByteString body{};
        CurlTransfer::Reach reach = CurlTransfer::Reach::Everybody;
        /// Say whether a certificate is right; without them only an authority does.
        CameraKeys* keys = nullptr;

        bool operator==(const Request&) const = default;
    };

    /// Waits for the header and, after a success, for the first byte of the body. False when no
    /// whole header came.
    bool ask(const Request& request, Milliseconds timeout, const StopToken& stop);
    /// Without the empty line at its end.
    const ByteString& header() const { return header_; }
    int status() const;
    /// Only the codes 200 and 202 with at least one byte behind the header.
    bool isSuccess() const { return hasGoodStatus() && !body_.isEmpty(); }
    /// True when the server's certificate is not trusted.
    bool isUntrusted() const { return isUntrusted_; }
    /// For where it sends us.
    CurlTransfer::Reach reachFromHere() const { return transfer_->reachFromHere(); }

    /// Waits until there is something of the body.
    CURLcode waitForBody(Milliseconds timeout);
    /// True when nothing more will come.
    bool isOver() const { return transfer_->isOver(); }
    /// What there is of the body, at most `most` bytes.
    ByteString takeBody(qsizetype most);

    void setStop(const StopToken& stop);
    void close();
    /// The last answer.
    void forget();

private:
    /// All that libcurl was told. It keeps that, so a camera's next picture costs less.
    struct Told {
        Request request{};
        bool isDigest = false, isByHand = false;

        bool operator==(const Told&) const = default;
    };

    bool isForSameLogin(const Request& request) const;
    void startAnew();
    CURLcode exchange(const Request& request, Milliseconds timeout, const StopToken& stop);
    void tell(const Request& request);
    void prepare(const Request& request);
    void prepareByHand(const Request& request);
    bool hasGoodStatus() const;
    bool isAnswered() const;
    bool isWorthAnotherLogin();

    static CURLcode prepareTls(CURL*, void* tls, void* self);
    static int judgeCertificate(x509_store_ctx_st* connection, void* self);
    static std::size_t countHeader(char* bytes, std::size_t size, std::size_t count, void* self);
    static std::size_t keep(char* bytes, std::size_t size, std::size_t count, void* self);
    bool readHeader(const char* bytes, qsizetype size);

    std::unique_ptr<CurlTransfer> transfer_;  ///< null before the first request
    bool isDigest_ = false;                   ///< how this server wants the login
    bool hasLoggedIn_ = false;                ///< by Digest, with the last request
    bool isByHand_ = false;                   ///< libcurl refuses this server's headers
    bool isUntrusted_ = false;
    Told told_;

    ByteString header_, body_;  ///< of the body, what nobody has taken yet
    bool hasHeader_ = false;    ///< it is whole
    int headerCameOn_ = 0;      ///< the number of its connection
    qsizetype headerSize_ = 0;  ///< of all answers to this request
};

}  // namespace vardex

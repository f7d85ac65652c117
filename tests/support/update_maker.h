#pragma once

#include <limits>
#include <map>
#include <mutex>

#include "support/loopback_server.h"

namespace vardex {

/// Somebody who publishes updates: with a key of their own, and a server on loopback that has what
/// they publish.
class UpdateMaker {
public:
    UpdateMaker();

    ByteString publicKey() const { return publicKey_; }
    /// The signature and the text.
    ByteString signedText(const ByteString& text) const;

    /// "http://127.0.0.1:…/"
    String address() const;
    /// What VARDEX_SERVICES names to get updates from here.
    ByteString services() const;
    void publish(const String& name, const ByteString& bytes);
    /// Takes the program's archive under that name, and an offer of it.
    void publishVersion(const String& version, const ByteString& archive);
    /// How often a file was asked for.
    int asked(const String& name) const;
    /// The file is sent up to this byte, and then nothing more comes.
    void stopAt(qsizetype byte) { stopAt_ = byte; }

private:
    void serve(LoopbackConnection& peer);

    ByteString privateKey_, publicKey_;
    mutable std::mutex mutex_;
    std::map<String, ByteString> files_;
    std::map<String, int> asked_;
    std::atomic<qsizetype> stopAt_{std::numeric_limits<qsizetype>::max()};
    LoopbackServer server_;
};

/// What an offer says of a file: its address, size and hash.
ByteString offeredFile(const String& name, const ByteString& content);

struct ZippedFile {
    ByteString name;
    ByteString content;
};
/// A ZIP archive with whatever names.
ByteString zipOf(const std::vector<ZippedFile>& files);

}  // namespace vardex

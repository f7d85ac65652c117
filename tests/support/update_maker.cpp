#include "support/update_maker.h"

#include <openssl/evp.h>
#include <sys/utsname.h>
#include <zip.h>

#include <QCryptographicHash>
#include <QTemporaryDir>

#include "runtime/files.h"

namespace vardex {

namespace {

using Key = std::unique_ptr<EVP_PKEY, decltype(&EVP_PKEY_free)>;

unsigned char* bytesOf(ByteString& bytes) { return reinterpret_cast<unsigned char*>(bytes.data()); }

ByteString machine() {
    utsname system{};
    uname(&system);
    return system.machine;
}

}  // namespace

UpdateMaker::UpdateMaker()
    : privateKey_(32, '\0'),
      publicKey_(32, '\0'),
      server_([this](LoopbackConnection& peer) { serve(peer); }) {
    const Key key(EVP_PKEY_Q_keygen(nullptr, nullptr, "ED25519"), EVP_PKEY_free);
    std::size_t size = 32;
    EVP_PKEY_get_raw_private_key(key.get(), bytesOf(privateKey_), &size);
    EVP_PKEY_get_raw_public_key(key.get(), bytesOf(publicKey_), &size);
}

ByteString UpdateMaker::signedText(const ByteString& text) const {
    ByteString secret = privateKey_, signature(64, '\0');
    const Key key(EVP_PKEY_new_raw_private_key(EVP_PKEY_ED25519, nullptr, bytesOf(secret), 32),
                  EVP_PKEY_free);
    const std::unique_ptr<EVP_MD_CTX, decltype(&EVP_MD_CTX_free)> context(EVP_MD_CTX_new(),
                                                                          EVP_MD_CTX_free);
    std::size_t size = 64;
    EVP_DigestSignInit(context.get(), nullptr, nullptr, nullptr, key.get());
    EVP_DigestSign(context.get(), bytesOf(signature), &size,
                   reinterpret_cast<const unsigned char*>(text.constData()),
                   static_cast<std::size_t>(text.size()));
    return signature + text;
}

String UpdateMaker::address() const { return u"http://127.0.0.1:%1/"_s.arg(server_.port()); }

ByteString UpdateMaker::services() const {
    return "update = " + toByteString(address()) + "\nupdateKeys = " + publicKey_.toBase64() + '\n';
}

void UpdateMaker::publish(const String& name, const ByteString& bytes) {
    const std::lock_guard guard(mutex_);
    files_[name] = bytes;
}

void UpdateMaker::publishVersion(const String& version, const ByteString& archive) {
    const String name = u"vardex-%1.zip"_s.arg(version);
    publish(name, archive);
    publish(u"offer-"_s + toString(machine()),
            signedText("<Offer serial='1' processor='" + machine() +
                       "'><Group><Component program='TRUE' name='vardex' version='" +
                       toByteString(version) + "' date='2030-01-02 03:04:05' " +
                       offeredFile(name, archive) + "/></Group></Offer>"));
}

int UpdateMaker::asked(const String& name) const {
    const std::lock_guard guard(mutex_);
    const auto found = asked_.find(name);
    return found == asked_.end() ? 0 : found->second;
}

void UpdateMaker::serve(LoopbackConnection& peer) {
    const String path = toString(peer.receiveUntil("\r\n\r\n").split(' ').value(1)).mid(1);
    ByteString content;
    {
        const std::lock_guard guard(mutex_);
        ++asked_[path];
        if (!files_.contains(path)) {
            peer.send("HTTP/1.0 404 Not Found\r\n\r\n");
            return;
        }
        content = files_[path];
    }
    peer.send("HTTP/1.0 200 OK\r\nContent-Length: " + ByteString::number(content.size()) +
              "\r\n\r\n");
    const qsizetype end = stopAt_;
    peer.send(content.left(end));
    if (end < content.size()) peer.pause(std::chrono::hours(1));
}

ByteString offeredFile(const String& name, const ByteString& content) {
    return "url='" + toByteString(name) + "' size='" + ByteString::number(content.size()) +
           "' sha256='" + QCryptographicHash::hash(content, QCryptographicHash::Sha256).toHex() +
           "'";
}

ByteString zipOf(const std::vector<ZippedFile>& files) {
    const QTemporaryDir folder;
    const String path = folder.filePath(u"new.zip"_s);
    zipFile zip = zipOpen(toByteString(path).constData(), APPEND_STATUS_CREATE);
    for (const ZippedFile& file : files) {
        const zip_fileinfo info{};
        zipOpenNewFileInZip(zip, file.name.constData(), &info, nullptr, 0, nullptr, 0, nullptr,
                            Z_DEFLATED, Z_BEST_SPEED);
        zipWriteInFileInZip(zip, file.content.constData(),
                            static_cast<unsigned>(file.content.size()));
        zipCloseFileInZip(zip);
    }
    zipClose(zip, nullptr);
    return FileTools::readFile(path);
}

}  // namespace vardex

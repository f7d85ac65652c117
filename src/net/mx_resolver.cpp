#include "net/mx_resolver.h"

#include <QRandomGenerator>

#include "net/local_network.h"
#include "net/tcp_stream.h"

namespace vardex {
namespace {

constexpr int kMailExchanger = 15, kInternet = 1;

ByteString number16(int value) {
    return ByteString(1, static_cast<char>(value >> 8)) + static_cast<char>(value);
}

/// Reads an answer from the front to the back; whatever would lead outside of it damages it.
class Reader {
public:
    explicit Reader(const ByteString& bytes) : bytes_(bytes) {}

    bool isSound() const { return sound_; }
    void skip(int count) { take(count); }
    int number8() {
        const int at = take(1);
        return sound_ ? static_cast<unsigned char>(bytes_[at]) : 0;
    }
    int number16() {
        const int high = number8();
        return high << 8 | number8();
    }

    /// Labels joined by dots; a pointer leads back to where a name stood before.
    String name() {
        StringList labels;
        int length = 0, back = -1;
        for (int size = number8(); size != 0 && sound_; size = number8()) {
            if (size >= kPointer) {
                const int target = (size & 0x3F) << 8 | number8();
                if (back < 0) back = at_;
                // Only backwards, so that no chain goes on for ever.
                sound_ = sound_ && target < lowest_;
                lowest_ = at_ = target;
                continue;
            }
            length += size + 1;
            const int begin = take(size);
            sound_ = sound_ && length <= 255;
            if (sound_) labels += toString(bytes_.mid(begin, size));
        }
        if (back >= 0) at_ = back;
        lowest_ = static_cast<int>(bytes_.size());
        return labels.join(u'.');
    }

private:
    static constexpr int kPointer = 192;

    int take(int count) {
        sound_ = sound_ && count <= bytes_.size() - at_;
        return sound_ ? std::exchange(at_, at_ + count) : 0;
    }

    const ByteString& bytes_;
    int at_ = 0;
    int lowest_ = static_cast<int>(bytes_.size());
    bool sound_ = true;
};

/// The answer comes behind its length, in as many pieces as the network likes.
ByteString ask(const ByteString& query, const MxResolver::DnsServer& dns, const StopToken& stop) {
    TcpStream server;
    const String host = dns.host.isEmpty() ? LocalNetwork::firstDnsServer() : dns.host;
    if (!server.connect(host, dns.port, dns.limit, stop) ||
        !server.writeAll(number16(static_cast<int>(query.size())) + query, dns.limit, dns.limit))
        return {};
    const std::int64_t end = tickMs() + dns.limit.count();
    ByteString answer;
    for (int size = 2; answer.size() < size;) {
        char piece[4096];
        const Milliseconds left(std::max<std::int64_t>(end - tickMs(), 0));
        const auto [state, count] = server.read(piece, sizeof piece, left);
        if (state != TcpStream::State::Ready) return {};
        answer.append(piece, count);
        if (answer.size() >= 2) size = 2 + Reader(answer).number16();
    }
    return answer.mid(2);
}

}  // namespace

String MxResolver::resolve(const String& address, const DnsServer& dns, const StopToken& stop) {
    const auto id = static_cast<std::uint16_t>(QRandomGenerator::system()->bounded(65536));
    const ByteString question = query(textAfter(address, u"@"_s), id);
    if (question.isEmpty()) return {};
    const StringList found = exchangers(ask(question, dns, stop), id);
    if (found.size() < 2) return found.value(0);
    return found[QRandomGenerator::system()->bounded(static_cast<int>(found.size()) - 1)];
}

ByteString MxResolver::query(const String& domain, std::uint16_t id) {
    const ByteString name = toByteString(domain);
    if (name.size() < 2 || name.size() > 255) return {};
    ByteString labels;
    for (const ByteString& label : name.split('.')) {
        if (label.isEmpty() || label.size() > 63) return {};
        labels += static_cast<char>(label.size()) + label;
    }
    constexpr int kRecursionWanted = 0x0100;
    return number16(id) + number16(kRecursionWanted) + number16(1) + number16(0) + number16(0) +
           number16(0) + labels + '\0' + number16(kMailExchanger) + number16(kInternet);
}

StringList MxResolver::exchangers(const ByteString& answer, std::uint16_t id) {
    Reader reader(answer);
    if (reader.number16() != id) return {};
    reader.skip(2);
    const int questions = reader.number16(), records = reader.number16();
    reader.skip(4);
    for (int i = 0; i < questions && reader.isSound(); ++i) {
        reader.name();
        reader.skip(4);
    }
    StringList found;
    for (int i = 0; i < records && reader.isSound(); ++i) {
        reader.name();
        const int type = reader.number16();
        reader.skip(6);
        const int size = reader.number16();
        if (type != kMailExchanger) {
            reader.skip(size);
            continue;
        }
        reader.skip(2);  // the preference
        const String host = reader.name();
        // An empty name says that the domain takes no mail.
        if (reader.isSound() && !host.isEmpty()) found += host;
    }
    return found;
}

}  // namespace vardex

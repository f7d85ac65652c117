#include "net/url.h"

#include <QRegularExpression>
#include <cstring>

namespace vardex {
namespace {

int standardPort(const String& scheme) {
    if (equalNoCase(scheme, u"http"_s)) return 80;
    if (equalNoCase(scheme, u"https"_s)) return 443;
    if (equalNoCase(scheme, u"ftp"_s)) return 21;
    return 0;
}

int hexValue(char digit) {
    if (digit >= '0' && digit <= '9') return digit - '0';
    if (digit >= 'A' && digit <= 'F') return digit - 'A' + 10;
    if (digit >= 'a' && digit <= 'f') return digit - 'a' + 10;
    return -1;
}

/// The byte that the escape at the position stands for; -1 when there is none.
int escapedByte(const ByteString& bytes, qsizetype at) {
    if (at + 2 >= bytes.size() || bytes[at] != '%') return -1;
    const int high = hexValue(bytes[at + 1]), low = hexValue(bytes[at + 2]);
    return high < 0 || low < 0 ? -1 : high * 16 + low;
}

void appendEscape(ByteString& out, char byte) {
    constexpr char kDigits[] = "0123456789ABCDEF";
    const auto value = static_cast<unsigned char>(byte);
    out += '%';
    out += kDigits[value >> 4];
    out += kDigits[value & 15];
}

ByteString decodeEscapes(const ByteString& bytes, char plus) {
    ByteString out;
    out.reserve(bytes.size());
    for (qsizetype i = 0; i < bytes.size(); ++i) {
        const int escaped = escapedByte(bytes, i);
        if (escaped >= 0) i += 2;
        out += escaped >= 0 ? static_cast<char>(escaped) : bytes[i] == '+' ? plus : bytes[i];
    }
    return out;
}

}  // namespace

Url::Url(const String& text) {
    const String address = text.trimmed();
    const auto colon = address.indexOf(u"://"_s);
    if (colon < 1) return;
    const int begin = colon + 3;
    const int slash = findFirstOf(address, u"/?#"_s, begin);
    const int end = slash < 0 ? static_cast<int>(address.size()) : slash;
    const String authority = address.mid(begin, end - begin);

    const auto at = authority.lastIndexOf(u'@');
    const String login = authority.left(std::max<qsizetype>(at, 0));
    String host = authority.mid(at + 1);
    const String scheme = address.left(colon);
    int port = standardPort(scheme);
    if (const auto before = host.lastIndexOf(u':'); before >= 0) {
        const String number = host.mid(before + 1);
        bool isNumber = true;
        if (!number.isEmpty()) port = number.toUShort(&isNumber);
        if (!isNumber) return;
        host.truncate(before);
    }
    scheme_ = scheme;
    host_ = host;
    port_ = port;
    user_ = textBefore(login, u":"_s);
    password_ = textAfter(login, u":"_s);

    const String rest = address.mid(end);
    const auto hash = rest.indexOf(u'#');
    fragment_ = hash < 0 ? String() : rest.mid(hash);
    const String target = hash < 0 ? rest : rest.left(hash);
    const auto question = target.indexOf(u'?');
    query_ = question < 0 ? String() : target.mid(question);
    const String path = question < 0 ? target : target.left(question);
    const auto last = path.lastIndexOf(u'/');
    directory_ = path.left(last + 1);
    fileName_ = path.mid(last + 1);
}

String Url::place() const { return host_ + u':' + String::number(port_); }
String Url::hostInRequest() const { return hasStandardPort() ? host_ : place(); }

Credentials Url::login() const {
    return {UrlTools::decodeUtf8Escapes(toByteString(user_)),
            UrlTools::decodeUtf8Escapes(toByteString(password_))};
}

Url Url::withLogin(const Credentials& login) const {
    Url result = *this;
    result.user_ = toString(toByteString(login.user).toPercentEncoding());
    result.password_ = toString(toByteString(login.password).toPercentEncoding());
    return result;
}

String Url::text() const {
    if (scheme_.isEmpty()) return {};
    String login = user_;
    if (!password_.isEmpty()) login += u':' + password_;
    if (!login.isEmpty()) login += u'@';
    const String port = hasStandardPort() ? String() : u':' + String::number(port_);
    return scheme_ + u"://"_s + login + host_ + port + requestTarget();
}

bool Url::isWeb() const { return isSecure() || equalNoCase(scheme_, u"http"_s); }
bool Url::isSecure() const { return equalNoCase(scheme_, u"https"_s); }
bool Url::hasStandardPort() const { return port_ == standardPort(scheme_); }

Url Url::resolve(const String& link) const {
    const String to = link.trimmed();
    if (const Url whole(to); !whole.scheme().isEmpty()) return whole;
    if (to.startsWith(u"//"_s)) return Url(scheme_ + u':' + to);

    Url result = *this;
    result.fragment_.clear();
    if (to.isEmpty()) return result;
    if (to[0] != u'?' && to[0] != u'#') {
        const String path = to.left(findFirstOf(to, u"?#"_s));
        StringList steps = (path[0] == u'/' ? String() : directory_).split(u'/');
        if (path[0] != u'/') steps.removeLast();
        if (steps.isEmpty()) steps.append(String());
        for (const String& step : path.split(u'/').mid(path[0] == u'/' ? 1 : 0)) {
            if (step == u".."_s) {
                if (steps.size() > 1) steps.removeLast();
            } else if (step != u"."_s) {
                steps.append(step);
            }
        }
        if (path.endsWith(u"/.."_s) || path.endsWith(u"/."_s) || path == u".."_s || path == u"."_s)
            steps.append(String());
        result.fileName_ = steps.takeLast();
        result.directory_ = steps.join(u'/') + u'/';
        result.query_.clear();
    }
    const auto question = to.indexOf(u'?'), hash = to.indexOf(u'#');
    if (hash >= 0) result.fragment_ = to.mid(hash);
    if (question >= 0 && (hash < 0 || question < hash))
        result.query_ = to.mid(question, hash < 0 ? -1 : hash - question);
    return result;
}

namespace UrlTools {

ByteString formEncode(const ByteString& bytes) {
    ByteString out;
    out.reserve(bytes.size() + bytes.size() / 4);
    for (const char byte : bytes) {
        const bool plain = (byte >= '0' && byte <= '9') || (byte >= 'A' && byte <= 'Z') ||
                           (byte >= 'a' && byte <= 'z') || (byte && std::strchr("-_.*", byte));
        if (plain)
            out += byte;
        else if (byte == ' ')
            out += '+';
        else
            appendEscape(out, byte);
    }
    return out;
}

ByteString formEncode(const String& text) { return formEncode(toByteString(text)); }

ByteString percentDecode(const ByteString& bytes) { return decodeEscapes(bytes, ' '); }

String decodeUtf8Escapes(const ByteString& bytes) { return toString(decodeEscapes(bytes, '+')); }

ByteString encodeTarget(const String& target) {
    ByteString out;
    for (const char byte : toByteString(target)) {
        const auto value = static_cast<unsigned char>(byte);
        if (value <= 0x20 || value >= 0x7F)
            appendEscape(out, byte);
        else
            out += byte;
    }
    return out;
}

String withoutPassword(const String& address) {
    const auto scheme = address.indexOf(u"://"_s);
    if (scheme < 0) return address;
    // Many cameras want it among the values after the "?".
    static const QRegularExpression value(u"([?&](pwd|psw|pass[^=&]*)=)[^&]+"_s,
                                          QRegularExpression::CaseInsensitiveOption);
    const String shown = String(address).replace(value, u"\\1***"_s);
    const int begin = scheme + 3;
    const int end = findFirstOf(shown, u"/?#"_s, begin);
    const auto at = shown.left(end).lastIndexOf(u'@');
    const auto colon = shown.indexOf(u':', begin);
    if (colon < 0 || colon > at) return shown;
    return shown.left(colon) + shown.mid(colon > begin ? at : at + 1);
}

}  // namespace UrlTools

}  // namespace vardex

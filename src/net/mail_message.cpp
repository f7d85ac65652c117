#include "net/mail_message.h"

#include <QUuid>
#include <algorithm>

#include "net/mime_table.h"
#include "runtime/paths.h"

namespace vardex {
namespace {

/// Longer lines are refused by some servers and cut by others.
constexpr qsizetype kLongestLine = 998;

ByteString uniqueWord() { return QUuid::createUuid().toByteArray(QUuid::Id128); }

ByteString base64Lines(const ByteString& bytes) {
    constexpr qsizetype kBytesInLine = 45;
    ByteString lines;
    lines.reserve(bytes.size() * 4 / 3 + bytes.size() / 20 + 8);
    for (qsizetype at = 0; at < bytes.size(); at += kBytesInLine)
        lines += bytes.mid(at, kBytesInLine).toBase64() + "\r\n";
    return lines;
}

bool hasLongLine(const ByteString& text) {
    const QList<ByteString> lines = text.split('\n');
    return std::any_of(lines.begin(), lines.end(),
                       [](const ByteString& line) { return line.size() > kLongestLine; });
}

bool isAscii(const String& text) {
    return std::all_of(text.begin(), text.end(), [](QChar c) { return c.unicode() < 128; });
}

String encodedWord(const String& text) {
    return u"=?UTF-8?B?"_s + toString(toByteString(text).toBase64()) + u"?="_s;
}

}  // namespace

MailMessage::MailMessage(const String& text) : boundary_("part-" + uniqueWord()) {
    const ByteString bytes = toByteString(text);
    const bool isLong = hasLongLine(bytes);
    parts_ = "This is a message in several parts.\r\n";
    addPart("Content-Type: text/plain; charset=UTF-8\r\nContent-Transfer-Encoding: " +
                ByteString(isLong ? "base64" : "8bit"),
            isLong ? base64Lines(bytes) : bytes + "\r\n");
}

void MailMessage::addAttachment(const String& name, const ByteString& bytes) {
    String fileName = PathTools::fileNameOf(name);
    for (QChar& c : fileName)
        if (c.unicode() < 32 || c.unicode() > 126 || c == u'"' || c == u'\\') c = u'_';
    const String type = MimeTable::lookup(PathTools::extensionOf(fileName));
    const ByteString quoted = "name=\"" + toByteString(fileName) + '"';
    addPart("Content-Type: " + (type.isEmpty() ? "application/octet-stream" : toByteString(type)) +
                "; " + quoted +
                "\r\nContent-Transfer-Encoding: base64\r\nContent-Disposition: attachment; file" +
                quoted,
            base64Lines(bytes));
}

void MailMessage::addPart(const ByteString& headers, const ByteString& body) {
    parts_ += "--" + boundary_ + "\r\n" + headers + "\r\n\r\n" + body + "\r\n";
}

String MailMessage::headers(const String& sender, const QDateTime& written) const {
    const StringList lines{
        u"Date: "_s + written.toUTC().toString(Qt::RFC2822Date),
        u"Message-ID: <%1@%2>"_s.arg(toString(uniqueWord()), textAfter(sender, u"@"_s)),
        u"MIME-Version: 1.0"_s,
        u"Content-Type: multipart/mixed; boundary=\"%1\""_s.arg(toString(boundary_)),
    };
    return lines.join(u"\r\n"_s);
}

String MailMessage::encodeSubject(const String& subject) {
    constexpr qsizetype kRoom = kLongestLine - sizeof "Subject: ";
    String plain = subject;
    for (QChar& c : plain)
        if (c.unicode() < 32 || c.unicode() == 127) c = u' ';
    if (isAscii(plain) && plain.size() <= kRoom) return plain;
    if (const String word = encodedWord(plain); word.size() <= kRoom) return word;

    // Too long for one line: several words, each on its own.
    constexpr qsizetype kInWord = 12;
    StringList words;
    for (qsizetype at = 0; at < plain.size();) {
        qsizetype size = kInWord;
        if (at + size < plain.size() && plain[at + size].isLowSurrogate()) ++size;
        words += encodedWord(plain.mid(at, size));
        at += size;
    }
    return words.join(u"\r\n "_s);
}

}  // namespace vardex

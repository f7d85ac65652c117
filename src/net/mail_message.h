#pragma once

#include "runtime/text.h"

namespace vardex {

/// A mail as it travels: a text and files behind it.
class MailMessage {
public:
    explicit MailMessage(const String& text);

    void addAttachment(const String& name, const ByteString& bytes);

    /// What stands above the content beside subject and addresses; lines between CR LF.
    String headers(const String& sender) const;
    ByteString content() const { return parts_ + "--" + boundary_ + "--\r\n"; }

    /// The value of a "Subject" line: as it is, or encoded when it would not survive.
    static String encodeSubject(const String& subject);

private:
    void addPart(const ByteString& headers, const ByteString& body);

    ByteString boundary_, parts_;
};

}  // namespace vardex

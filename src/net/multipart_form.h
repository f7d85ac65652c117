#pragma once

#include "runtime/text.h"

namespace vardex {

/// The body of a web form that carries a picture.
class MultipartForm {
public:
    MultipartForm();

    void addPicture(const String& field, const String& fileName, const ByteString& bytes);
    void addField(const String& field, const String& value);

    /// Complete; more can be added afterwards.
    ByteString body() const { return parts_ + "--" + boundary_ + "--\r\n"; }
    String contentType() const;

private:
    ByteString boundary_, parts_;
};

}  // namespace vardex

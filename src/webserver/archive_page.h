#pragma once

#include "webserver/web_page_builder.h"

/// The photos of the archive, for browsers.
namespace vardex::ArchivePage {

/// The page on which people choose recordings and look through them.
String text(const WebPageBuilder& builder, const ByteString& query);

/// The picture that one of the page's links asks for; empty when there is none. Nothing outside the
/// archive ever leaves.
ByteString picture(const ByteString& query);
/// What that picture is called when somebody saves it: "Front door 2024-05-07 12-00-03.jpg".
String pictureName(const ByteString& query);

}  // namespace vardex::ArchivePage

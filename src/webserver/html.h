#pragma once

#include "runtime/text.h"

/// The pieces of HTML that pages are put together from. Texts and addresses are escaped here.
namespace vardex::Html {

/// How every link and every picture begins, which is how LoginLinks finds them.
inline constexpr char kLinkOpening[] = "<a href=\"";
inline constexpr char kPictureOpening[] = "<img src=\"";

/// `attributes` stand in the tag as they are.
String link(const String& caption, const String& target, const String& attributes = {});
String picture(const String& address, const String& description, const String& attributes = {});
/// A link around any HTML.
String linkAround(const String& content, const String& target, const String& attributes = {});

/// One choice of a list; its caption is the value unless given.
String option(const String& value, bool selected, const String& caption = {});

}  // namespace vardex::Html

#include "net/mime_table.h"

#include <algorithm>

#include "runtime/name.h"

namespace vardex {

namespace {

struct Entry {
    Name extension;
    Name type;
};

constexpr Entry kTypes[] = {
    // Pictures.
    {u"jpg", u"image/jpeg"},
    {u"jpeg", u"image/jpeg"},
    {u"jpe", u"image/jpeg"},
    {u"mjpg", u"image/jpeg"},
    {u"png", u"image/png"},
    {u"gif", u"image/gif"},
    {u"bmp", u"image/bmp"},
    {u"webp", u"image/webp"},
    {u"avif", u"image/avif"},
    {u"svg", u"image/svg+xml"},
    {u"ico", u"image/vnd.microsoft.icon"},
    {u"tif", u"image/tiff"},
    {u"tiff", u"image/tiff"},
    {u"wbmp", u"image/vnd.wap.wbmp"},
    // Video and sound.
    {u"ogv", u"video/ogg"},
    {u"ogg", u"audio/ogg"},
    {u"oga", u"audio/ogg"},
    {u"opus", u"audio/ogg"},
    {u"mp4", u"video/mp4"},
    {u"m4v", u"video/mp4"},
    {u"webm", u"video/webm"},
    {u"mkv", u"video/x-matroska"},
    {u"mpg", u"video/mpeg"},
    {u"mpeg", u"video/mpeg"},
    {u"mov", u"video/quicktime"},
    {u"avi", u"video/x-msvideo"},
    {u"wmv", u"video/x-ms-wmv"},
    {u"mp3", u"audio/mpeg"},
    {u"m4a", u"audio/mp4"},
    {u"aac", u"audio/aac"},
    {u"wav", u"audio/x-wav"},
    {u"flac", u"audio/flac"},
    {u"mid", u"audio/midi"},
    // Pages and what belongs to them.
    {u"html", u"text/html; charset=utf-8"},
    {u"htm", u"text/html; charset=utf-8"},
    {u"xhtml", u"application/xhtml+xml"},
    {u"wml", u"text/vnd.wap.wml; charset=utf-8"},
    {u"css", u"text/css; charset=utf-8"},
    {u"js", u"text/javascript; charset=utf-8"},
    {u"mjs", u"text/javascript; charset=utf-8"},
    {u"json", u"application/json"},
    {u"webmanifest", u"application/manifest+json"},
    {u"xml", u"application/xml"},
    {u"woff", u"font/woff"},
    {u"woff2", u"font/woff2"},
    {u"ttf", u"font/ttf"},
    {u"otf", u"font/otf"},
    // Texts.
    {u"txt", u"text/plain; charset=utf-8"},
    {u"log", u"text/plain; charset=utf-8"},
    {u"csv", u"text/csv; charset=utf-8"},
    {u"md", u"text/markdown; charset=utf-8"},
    {u"ics", u"text/calendar; charset=utf-8"},
    {u"vcf", u"text/vcard; charset=utf-8"},
    {u"rtf", u"application/rtf"},
    {u"pdf", u"application/pdf"},
    {u"epub", u"application/epub+zip"},
    {u"eml", u"message/rfc822"},
    {u"doc", u"application/msword"},
    {u"docx", u"application/vnd.openxmlformats-officedocument.wordprocessingml.document"},
    {u"xls", u"application/vnd.ms-excel"},
    {u"xlsx", u"application/vnd.openxmlformats-officedocument.spreadsheetml.sheet"},
    {u"ppt", u"application/vnd.ms-powerpoint"},
    {u"pptx", u"application/vnd.openxmlformats-officedocument.presentationml.presentation"},
    {u"odt", u"application/vnd.oasis.opendocument.text"},
    {u"ods", u"application/vnd.oasis.opendocument.spreadsheet"},
    {u"odp", u"application/vnd.oasis.opendocument.presentation"},
    // Archives and programs.
    {u"zip", u"application/zip"},
    {u"gz", u"application/gzip"},
    {u"tgz", u"application/gzip"},
    {u"bz2", u"application/x-bzip2"},
    {u"xz", u"application/x-xz"},
    {u"tar", u"application/x-tar"},
    {u"7z", u"application/x-7z-compressed"},
    {u"rar", u"application/vnd.rar"},
    {u"deb", u"application/vnd.debian.binary-package"},
    {u"bin", u"application/octet-stream"},
};

}  // namespace

String MimeTable::lookup(const String& extension) {
    const auto* found = std::find_if(std::begin(kTypes), std::end(kTypes), [&](const Entry& entry) {
        return equalNoCase(extension, entry.extension);
    });
    return found == std::end(kTypes) ? String() : String(found->type);
}

}  // namespace vardex

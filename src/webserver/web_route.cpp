#include "webserver/web_route.h"

#include "runtime/paths.h"
#include "webserver/web_addresses.h"
#include "webserver/web_query.h"

namespace vardex {

namespace {

String nameOr(const String& name, const Name& standard) { return name.isEmpty() ? standard : name; }

WebRoute routeOfPage(const String& path, const WebServerSettings& section) {
    const String stem = PathTools::removeExtension(path, PathTools::Folder::Drop);
    if (stem == nameOr(section.startPage(), WebAddresses::startPage)) return WebRoute::StartPage;
    if (WebQuery::sourceOfPath(path)) return WebRoute::SourcePage;
    if (stem == WebAddresses::detectionSwitch) return WebRoute::DetectionSwitch;
    if (path.contains(WebAddresses::archiveFolder + WebAddresses::archivePicture,
                      Qt::CaseInsensitive))
        return WebRoute::ArchivePicture;
    if (path.contains(WebAddresses::archiveFolder + WebAddresses::archivePage, Qt::CaseInsensitive))
        return WebRoute::ArchivePage;
    return stem == WebAddresses::alive ? WebRoute::Alive : WebRoute::PublishedPage;
}

}  // namespace

WebRoute routeOf(const String& path, const WebServerSettings& section) {
    if (path.isEmpty()) return WebRoute::StartPage;
    const String extension = PathTools::extensionOf(path);
    const WebQuery::Source source = WebQuery::sourceOfPath(path);
    if (extension == WebAddresses::pageExtension) return routeOfPage(path, section);
    if (extension == WebAddresses::wmlExtension &&
        PathTools::removeExtension(path, PathTools::Folder::Keep) ==
            nameOr(section.wmlPage(), WebAddresses::startPage))
        return WebRoute::WmlPage;
    if (extension == WebAddresses::pictureExtension && source) return WebRoute::Picture;
    if (extension == WebAddresses::streamExtension)
        return source && !source.all ? WebRoute::SourceStream : WebRoute::FileStream;
    return WebRoute::File;
}

bool needsLogin(WebRoute route) {
    switch (route) {
        case WebRoute::Alive:
        case WebRoute::File:
        case WebRoute::PublishedPage:
        case WebRoute::FileStream:
            return false;
        default:
            return true;
    }
}

String startPageName(const WebServerSettings& section) {
    return nameOr(section.startPage(), WebAddresses::startPage) + u'.' +
           WebAddresses::pageExtension;
}

}  // namespace vardex

#pragma once

#include "settings/web_settings.h"

namespace vardex {

/// What a path of the web server stands for.
enum class WebRoute {
    // For everybody: the sign of life, and what lies in the web folder.
    Alive,
    File,
    PublishedPage,
    FileStream,
    // For those who may log in.
    StartPage,
    WmlPage,
    SourcePage,
    Picture,
    SourceStream,
    DetectionSwitch,
    ArchivePage,
    ArchivePicture,
};

/// The section names the start pages.
WebRoute routeOf(const String& path, const WebServerSettings& section);
bool needsLogin(WebRoute route);
/// The start page's file name.
String startPageName(const WebServerSettings& section);

}  // namespace vardex

#pragma once

#include "settings/source_settings.h"
#include "webserver/web_query.h"

namespace vardex {

/// The pages that show the cameras. All their links are relative, since a relay may serve them
/// below a folder of its own.
class WebPageBuilder {
public:
    explicit WebPageBuilder(ModelSettings model) : model_(std::move(model)) {}

    String startPageText() const;
    /// For telephones that know no HTML: a link for each camera's picture.
    String wmlStartPageText() const;
    /// One source's page, or that of all; with single or with live pictures, as the query asks.
    String sourceViewPage(const WebQuery::Source& source, const ByteString& query) const;

    enum class Folder { Start, Archive };
    /// Fills a template with the values, and puts it into the frame that all pages share. `folder`
    /// is where the page's address lies.
    String page(const String& templateName, StringMap values, const String& title,
                Folder folder) const;

    /// The first source with that web id; an empty one when there is none.
    SourceSettings findSourceByWebId(std::uint32_t webId) const;

private:
    ModelSettings model_;
};

}  // namespace vardex

#pragma once

#include <functional>

#include "settings/source_settings.h"
#include "texts/text.h"
#include "webserver/web_query.h"

namespace vardex {

/// The pages that show the cameras. All their links are relative, since a relay may serve them
/// below a folder of its own.
class WebPageBuilder {
public:
    /// What the settings don't say.
    struct Facts {
        /// Links that switch something carry it.
        String switchWord{};
        /// Why a source shows no new pictures; empty while it does.
        std::function<String(std::uint32_t sourceId)> silenceOf = [](std::uint32_t) {
            return String();
        };
        /// Opens the program's window from another computer, to add cameras; empty when it has one
        /// here.
        String windowCommand{};
    };
    explicit WebPageBuilder(ModelSettings model) : WebPageBuilder(std::move(model), Facts()) {}
    WebPageBuilder(ModelSettings model, Facts facts)
        : model_(std::move(model)), facts_(std::move(facts)) {}

    String startPageText() const;
    /// For telephones that know no HTML: a link for each camera's picture.
    String wmlStartPageText() const;
    /// One source's page, or that of all; with single or with live pictures, as the query asks.
    String sourceViewPage(const WebQuery::Source& source, const ByteString& query) const;
    /// Says whether motion is detected, and offers to change that.
    String detectionPage() const;

    enum class Folder { Start, Archive };
    /// Fills a template with the values, and puts it into the frame that all pages share. `folder`
    /// is where the page's address lies.
    String page(const String& templateName, StringMap values, const String& title,
                Folder folder) const;

    /// The first source with that web id; an empty one when there is none.
    SourceSettings findSourceByWebId(std::uint32_t webId) const;

private:
    /// All sources to choose from but the one that the page shows already.
    String sourceItems(const SourceSettings& shown = {}) const;
    /// Leads to the other state than that which the settings have.
    String detectionLink(const String& toStart, const Text& caption,
                         const String& attributes) const;

    ModelSettings model_;
    Facts facts_;
};

}  // namespace vardex

#include "webserver/browser.h"

#include <gtest/gtest.h>

#include <QCoreApplication>

#include "archive/archive_paths.h"
#include "runtime/files.h"
#include "runtime/paths.h"
#include "support/wait_until.h"
#include "texts/language.h"
#include "webserver/web_site.h"

namespace vardex {
namespace {

/// Stores what a camera shows as the photos of one day.
void fillArchive(const WebSite& site, const ByteString& login, int photos) {
    ArchivePaths::setRoot(Paths::inData(QStringLiteral("looked-back-at")));
    ArchiveTree tree;
    tree.source = QStringLiteral("Camera 1");
    tree.destination = QStringLiteral("Photos");
    ByteString picture;
    for (int i = 0; i < photos; ++i) {
        EXPECT_TRUE(waitUntil([&] {
            const ByteString reply = get(site.port(), "/live.1.jpg?quality=80", login);
            const ByteString next = reply.mid(reply.indexOf("\r\n\r\n") + 4);
            return !next.isEmpty() && std::exchange(picture, next) != next;
        }));
        const String minute = QStringLiteral("12:%1").arg(i, 2, 10, QChar(u'0'));
        FileTools::writeFile(
            PathTools::join(ArchivePaths::folderPath(tree, QStringLiteral("2024-05-07"), minute),
                            QStringLiteral("photo.jpg")),
            picture);
    }
}

TEST(Browser, LogsInWatchesLooksBackAndSwitches) {
    WebSite site({.login = QStringLiteral("me"), .password = QStringLiteral("p@ss")});
    fillArchive(site, basicLogin("me", "p@ss"), 12);
    Browser browser;

    // The page that people see when they are not logged in. The browser asks by itself first, but
    // a script can't answer that.
    browser.open(site.url(QStringLiteral("alive.html")));
    browser.run(
        QStringLiteral("fetch('/', {credentials: 'omit'}).then(reply => reply.text())"
                       ".then(page => { history.replaceState(null, '', '/'); "
                       "document.open(); document.write(page); document.close(); })"));
    const String fill = QStringLiteral(
        "form = document.forms[0], form.login.value = 'me', form.password.value = '%1', "
        "form.querySelector('button').click()");
    browser.run(fill.arg(QStringLiteral("wrong")));
    EXPECT_TRUE(browser.waitFor(QStringLiteral("!document.querySelector('.wrong').hidden")));
    browser.run(fill.arg(QStringLiteral("p@ss")));
    ASSERT_TRUE(
        browser.waitFor(QStringLiteral("document.querySelectorAll('.card img').length === 2")));

    for (const char* page :
         {"live.1.html", "live.1.html?interval=50", "live.all.html?interval=50"}) {
        browser.open(site.url(QLatin1String(page)));
        browser.run(QStringLiteral(R"(
            canvas = Object.assign(document.createElement('canvas'), {width: 64, height: 48});
            look = () => {
              canvas.getContext('2d').drawImage(document.querySelector('figure img'), 0, 0, 64, 48);
              return canvas.toDataURL();
            };
            shown = new Set; 0)"));
        EXPECT_TRUE(browser.waitFor(QStringLiteral("shown.add(look()).size > 5"))) << page;
    }

    browser.open(site.url());
    browser.run(QStringLiteral("document.querySelector('header a[href*=archive]').click()"));
    EXPECT_TRUE(
        browser.waitFor(QStringLiteral("document.querySelectorAll('li img').length === 12")));
    browser.open(site.url(QStringLiteral("archive/list.html?rows=5&pictures=1")));
    const String first = QStringLiteral("document.querySelector('li img')?.src");
    const String before = browser.run(first).toString();
    browser.run(QStringLiteral("document.querySelector('[rel=next]').click()"));
    EXPECT_TRUE(browser.waitFor(first + QStringLiteral(" !== '%1' && document.querySelector("
                                                       "'[rel=prev]') !== null")
                                            .arg(before)));
    browser.run(QStringLiteral("document.querySelector('li a').click()"));
    EXPECT_TRUE(
        browser.waitFor(QStringLiteral("document.querySelector('dialog[open] img')"
                                       ".naturalWidth === 640")));

    browser.open(site.url());
    browser.run(QStringLiteral("document.querySelector('[role=switch]').click()"));
    EXPECT_TRUE(browser.waitFor(QStringLiteral(
        "document.querySelector('[role=switch]').getAttribute('aria-checked') === 'false'")));
    EXPECT_TRUE(waitUntil([&] { return site.switched == std::vector<bool>{false}; }));
}

/// Into build/<preset>/gallery/, beside the program's windows.
TEST(Browser, PagesFitTheirWindow) {
    WebSite site({.cameras = 3});
    fillArchive(site, {}, 4);
    Browser browser;
    struct Page {
        const char* name;
        const char* address;
    };
    const Page pages[] = {
        {"start", ""},
        {"camera", "live.1.html"},
        {"camera-live", "live.1.html?interval=100"},
        {"cameras", "live.all.html"},
        {"cameras-live", "live.all.html?interval=100"},
        {"archive", "archive/list.html?pictures=1&size=-300"},
        {"archive-list", "archive/list.html"},
    };
    const Browser::Look looks[] = {{{360, 740}, false}, {{1280, 800}, true}};
    for (const Name& language : {Languages::english, Languages::russian}) {
        UiText::loadLanguage(language);
        for (const Page& page : pages) {
            browser.open(site.url(QLatin1String(page.address)));
            for (const Browser::Look& look : looks) {
                browser.setLook(look);
                const int width = browser.run(QStringLiteral("document.body.scrollWidth")).toInt();
                EXPECT_EQ(width, look.size.width()) << page.name;
                browser.savePicture(QStringLiteral("%1/../gallery/web-%2-%3-%4.png")
                                        .arg(QCoreApplication::applicationDirPath(),
                                             QLatin1String(page.name), language,
                                             String::number(look.size.width())));
            }
        }
    }
}

}  // namespace
}  // namespace vardex

#include "ui/widgets/help.h"

#include <QUrl>

#include "platform/processes.h"
#include "runtime/files.h"
#include "runtime/gui_post.h"
#include "runtime/paths.h"
#include "texts/common_texts.h"
#include "ui/widgets/message_box.h"

namespace vardex {

namespace {
std::function<bool(const String&)> opener;

/// Tells the user when the desktop has no program for it, or when that fails.
bool open(const String& target) {
    if (opener) return opener(target);
    Background::run([target](const StopToken&) {
        if (!makeProcesses()->openDocument(target, std::chrono::seconds(5)))
            postToGui([] { showNotice({.text = MessageTexts::notOpened}); });
    });
    return true;
}
}  // namespace

bool Help::showTopic(const String& topic) {
    const String name = topic.section(u'#', 0, 0), place = topic.section(u'#', 1);
    if (name.isEmpty()) return false;
    const String page = Paths::find(u"help/%1/%2.html"_s.arg(MessageTexts::helpLanguage(), name));
    if (!FileTools::exists(page)) return false;
    if (place.isEmpty()) return open(page);
    QUrl address = QUrl::fromLocalFile(page);
    address.setFragment(place);
    return open(address.toString(QUrl::FullyEncoded));
}

void Help::showTopicOrTell(QWidget* owner, const String& topic) {
    if (!showTopic(topic)) showMessage(owner, MessageTexts::helpMissing);
}

bool Help::composeMail(const String& address, const String& subject, const String& body) {
    return open(u"mailto:%1?subject=%2&body=%3"_s.arg(
        encodeLinkText(address), encodeLinkText(subject), encodeLinkText(body)));
}

String Help::encodeLinkText(const String& text) {
    String encoded;
    for (const char byte : toByteString(text)) {
        const bool plain = (byte >= '0' && byte <= '9') || (byte >= 'a' && byte <= 'z') ||
                           (byte >= 'A' && byte <= 'Z');
        encoded += plain ? String(QChar::fromLatin1(byte))
                         : u'%' + u"%1"_s.arg(uchar(byte), 2, 16, QChar(u'0')).toUpper();
    }
    return encoded;
}

void Help::openWith(std::function<bool(const String&)> function) { opener = std::move(function); }

}  // namespace vardex

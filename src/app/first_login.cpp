#include "app/first_login.h"

#include <unistd.h>

#include <cstdio>

#include "app/autorun.h"
#include "runtime/files.h"
#include "runtime/log.h"
#include "runtime/password.h"
#include "runtime/paths.h"
#include "texts/startup_texts.h"

namespace vardex {

static String noteFile() { return Paths::inData(FirstLogin::fileName); }

void FirstLogin::make(WebServerSettings& section) {
    section.setLogin(Autorun::kServiceName);
    section.setPassword(randomLetters(16));
}

void FirstLogin::announce(const WebServerSettings& section, const String& url,
                          const String& windowCommand) {
    String note = StartupTexts::firstLogin(url, section.login(), section.password());
    if (!windowCommand.isEmpty()) note += u"\n\n"_s + StartupTexts::addFromAfar(windowCommand);
    if (!FileTools::writeFile(noteFile(), toByteString(note + u'\n'), FileTools::Access::OwnerOnly))
        return;
    const String where = StartupTexts::firstLoginFile(noteFile());
    writeLog(where);
    if (isLogShown()) return;
    std::puts(toByteString(isatty(STDOUT_FILENO) ? note : where).constData());
    std::fflush(stdout);
}

void FirstLogin::removeWhenChanged(const WebServerSettings& section) {
    const ByteString note = FileTools::readFile(noteFile());
    if (!note.isEmpty() && !note.contains(toByteString(section.password())))
        FileTools::remove(noteFile());
}

}  // namespace vardex

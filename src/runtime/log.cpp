#include "runtime/log.h"

#include <fcntl.h>
#include <sys/stat.h>
#include <sys/syscall.h>
#include <unistd.h>

#include <QFile>
#include <atomic>
#include <cstdio>
#include <mutex>

#include "runtime/datetime.h"

namespace vardex {

namespace {

constexpr off_t kRotateAt = 10 * 1024 * 1024;

struct LogFile {
    std::mutex mutex;
    ByteString path;
};

LogFile& logFile() {
    static LogFile& file = *new LogFile;  // never destroyed: threads may log to the very end
    return file;
}

std::atomic<bool> debugLog{false};

String escaped(const String& text) {
    String result;
    result.reserve(text.size());
    for (const QChar c : text) {
        if (c == u'\n')
            result += u"\n    "_s;
        else if (c.unicode() < 32 || c.unicode() == 127)
            result += u"\\x%1"_s.arg(c.unicode(), 2, 16, QChar(u'0'));
        else
            result += c;
    }
    return result;
}

void append(LogFile& file, const ByteString& line) {
    const int fd = open(file.path.constData(), O_WRONLY | O_APPEND | O_CREAT | O_CLOEXEC, 0600);
    if (fd < 0) return;
    struct stat status {};
    const bool full = fstat(fd, &status) == 0 && status.st_size > kRotateAt;
    [[maybe_unused]] const auto written =
        write(fd, line.constData(), static_cast<std::size_t>(line.size()));
    close(fd);
    if (full) std::rename(file.path.constData(), (file.path + ".old").constData());
}

void writeLine(const char* tag, const String& text) {
    const DateTime now = DateTime::now();
    const ByteString line =
        String::asprintf("%s.%03d %d %ld %s ", qPrintable(now.format()), now.calendar().millisecond,
                         getpid(), static_cast<long>(syscall(SYS_gettid)), tag)
            .toUtf8() +
        escaped(text).toUtf8() + '\n';
    LogFile& file = logFile();
    const std::lock_guard guard(file.mutex);
    if (file.path.isEmpty())
        std::fwrite(line.constData(), 1, static_cast<std::size_t>(line.size()), stderr);
    else
        append(file, line);
}

}  // namespace

void writeLog(const String& text) { writeLine("info ", text); }

void logDebug(const String& text) {
    if (debugLog) writeLine("debug", text);
}

void setDebugLog(bool on) { debugLog = on; }
bool isDebugLogOn() { return debugLog; }

void setLogPath(const String& path) {
    LogFile& file = logFile();
    const std::lock_guard guard(file.mutex);
    file.path = QFile::encodeName(path);
}

String withoutUserInfo(const String& url) {
    const int scheme = indexOf(url, u"://"_s);
    const int begin = scheme < 0 ? 0 : scheme + 3;
    const int slash = findFirstOf(url, u"/?#"_s, begin);
    const String host = url.mid(begin, slash < 0 ? -1 : slash - begin);
    const int at = lastIndexOf(host, u"@"_s);
    return at < 0 ? url : url.left(begin) + url.mid(begin + at + 1);
}

}  // namespace vardex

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
    int fd = -1;  ///< stays open: a program without free descriptors must be able to say so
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

/// Another process may have moved the file away, or deleted it.
bool isStillThere(const LogFile& file) {
    struct stat open {};
    struct stat named {};
    return file.fd >= 0 && fstat(file.fd, &open) == 0 && stat(file.path.constData(), &named) == 0 &&
           open.st_dev == named.st_dev && open.st_ino == named.st_ino;
}

void append(LogFile& file, const ByteString& line) {
    if (!isStillThere(file)) {
        const int fd = open(file.path.constData(),
                            O_WRONLY | O_APPEND | O_CREAT | O_CLOEXEC | O_NONBLOCK, 0600);
        if (fd >= 0 && file.fd >= 0) close(file.fd);
        if (fd >= 0) file.fd = fd;
    }
    if (file.fd < 0) return;
    struct stat status {};
    const bool full = fstat(file.fd, &status) == 0 && status.st_size > kRotateAt;
    [[maybe_unused]] const auto written =
        write(file.fd, line.constData(), static_cast<std::size_t>(line.size()));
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

String hostOnly(const String& url) {
    const int scheme = indexOf(url, u"://"_s);
    const String bare = withoutUserInfo(url);
    return scheme < 0 ? url : bare.left(findFirstOf(bare, u"/?# \n"_s, scheme + 3));
}

}  // namespace vardex

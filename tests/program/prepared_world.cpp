#include "program/prepared_world.h"

#include <netinet/in.h>
#include <sys/socket.h>
#include <unistd.h>

#include <QDirIterator>
#include <random>

#include "app/prepared_settings.h"
#include "archive/archive_paths.h"
#include "net/http_client.h"
#include "program/running_program.h"
#include "runtime/files.h"

namespace vardex {

namespace {

/// %1: number, %2: address, %3: recorded, %4: watched.
const String kSource =
    u"<Source id='%1' webId='%1' name='Camera %1' type='network' on='T' address='%2'"
    u" captureInterval='100'>"
    u"<Processor id='%100' type='interval' on='%3'>"
    u"<Action id='%101' type='video' name='Video' on='T' interval='100' splitLength='6'/>"
    u"<Action id='%102' type='picture' name='Pictures' on='T' interval='500'/>"
    u"</Processor>"
    u"<Processor id='%103' type='motion' on='%4'>"
    u"<Action id='%104' type='picture' name='Motion' on='T' interval='500'/>"
    u"<Zone id='%105' name='Everywhere' on='T' rect='0,0,640,480' threshold='20' hold='1'"
    u" targets='%104'/>"
    u"</Processor><Processor id='%106' type='pacer' on='F'/></Source>"_s;

}  // namespace

int freePort() {
    // Below those that the system gives to anyone who asks for no certain one: it would soon be
    // taken by another test.
    std::uniform_int_distribution<int> ports(20'000, 32'000);
    std::random_device random;
    for (;;) {
        const int port = ports(random);
        const int fd = socket(AF_INET, SOCK_STREAM, 0);
        sockaddr_in address{};
        address.sin_family = AF_INET;
        address.sin_addr.s_addr = htonl(INADDR_LOOPBACK);
        address.sin_port = htons(static_cast<std::uint16_t>(port));
        const bool isFree = bind(fd, reinterpret_cast<sockaddr*>(&address), sizeof address) == 0;
        close(fd);
        if (isFree) return port;
    }
}

PreparedWorld::PreparedWorld(int cameras, const LoopbackCamera::Options& options,
                             const String& more)
    : port_(freePort()) {
    String sources;
    for (int number = 1; number <= cameras; ++number) {
        cameras_.push_back(std::make_unique<LoopbackCamera>(options));
        const bool watches = number == cameras;
        sources += String(kSource)
                       .replace(u"%2"_s, camera(number).streamUrl())
                       .replace(u"%3"_s, flagText(Keys::on, !watches))
                       .replace(u"%4"_s, flagText(Keys::on, watches))
                       .replace(u"%1"_s, String::number(number));
    }
    const String document =
        u"<Vardex><Model>%1</Model>"
        u"<WebServer enabled='TRUE' port='%2' login='owner' password='secret'/>%3</Vardex>"_s.arg(
            sources, String::number(port_), more);
    FileTools::writeFile(RunningProgram::dataFolder(folder_) + u'/' + FileNames::defaultSettings,
                         toByteString(document));
}

StringList PreparedWorld::recordings(const String& source, const String& pattern) const {
    const String folder = u'/' + source + u'/';
    StringList files;
    QDirIterator all(RunningProgram::dataFolder(folder_) + u'/' + FileNames::archive, {pattern},
                     QDir::Files, QDirIterator::Subdirectories);
    while (all.hasNext())
        if (const String path = all.next(); path.contains(folder)) files.append(path);
    files.sort();
    return files;
}

StringList PreparedWorld::videos(int camera) const {
    return recordings(u"Camera %1"_s.arg(camera), u"*.ogv"_s);
}

StringList PreparedWorld::photos(int camera) const {
    return recordings(u"Camera %1"_s.arg(camera), u"*.jpg"_s);
}

bool PreparedWorld::isRecorded(int photosEach) const {
    const int count = static_cast<int>(cameras_.size());
    for (int camera = 1; camera <= count; ++camera)
        if (photos(camera).size() < photosEach || (camera < count && videos(camera).isEmpty()))
            return false;
    return true;
}

ByteString PreparedWorld::fetch(const String& path, const ByteString& login) const {
    HttpOptions options;
    options.headers = u"Authorization: Basic "_s + toString(login.toBase64()) + u"\r\n"_s;
    options.timeout = std::chrono::seconds(5);
    return HttpClient().get(u"http://127.0.0.1:%1/%2"_s.arg(port_).arg(path), options);
}

void PreparedWorld::switchDetection() const {
    const String page = toString(fetch({}));
    fetch(textBetween(page, u"<a href=\"./detection"_s, u"\""_s)
              .prepend(u"detection"_s)
              .replace(u"&amp;"_s, u"&"_s));
}

}  // namespace vardex

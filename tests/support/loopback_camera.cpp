#include "support/loopback_camera.h"

#include <QPainter>
#include <map>
#include <numbers>
#include <random>
#include <span>
#include <tuple>

#include "frame/jpeg.h"
#include "runtime/bytes.h"

namespace vardex {
namespace {

constexpr int kPicturesInRound = 30;
constexpr char kBoundary[] = "next-picture";

QImage drawPicture(const LoopbackCamera::Options& options, LoopbackCamera::Scene scene, int step) {
    const int width = options.width, height = options.height;
    QImage image(width, height, QImage::Format_BGR888);
    if (scene == LoopbackCamera::Scene::Dark) {
        image.fill(Qt::black);
        return image;
    }
    image.fill(options.ground);
    QPainter painter(&image);
    for (int x = 0; x < 8; ++x)  // something for the encoder to do
        painter.fillRect(x * width / 8, height * 5 / 8, width / 16, height / 8,
                         options.ground.lighter(100 + 5 * x));
    const int corner = std::max(8, height / 12);
    painter.fillRect(0, 0, corner, corner, Qt::red);
    painter.fillRect(width - corner, height - corner, corner, corner, Qt::blue);
    const double angle = 2 * std::numbers::pi * step / kPicturesInRound;
    const int size = height / 5;
    const int x = static_cast<int>(width / 2.0 + std::cos(angle) * width / 4) - size / 2;
    const int y = static_cast<int>(height / 2.0 + std::sin(angle) * height / 4) - size / 2;
    painter.fillRect(x, y, size, size, Qt::white);
    painter.end();
    std::minstd_rand random(static_cast<unsigned>(step) + 1);
    for (int row = 0; options.noise > 0 && row < height; ++row)
        for (uchar& value : std::span(image.scanLine(row), std::size_t(width) * 3))
            value = static_cast<uchar>(
                std::min(255, value + int(random() % unsigned(options.noise + 1))));
    return image;
}

ByteString partHeader(qsizetype length) {
    return "--" + ByteString(kBoundary) +
           "\r\nContent-Type: image/jpeg\r\nContent-Length: " + ByteString::number(length) +
           "\r\n\r\n";
}

ByteString randomBytes(qsizetype count) {
    std::mt19937 random(1);
    ByteString bytes(count, '\0');
    for (char& byte : bytes) byte = static_cast<char>(random());
    return bytes;
}

}  // namespace

LoopbackCamera::LoopbackCamera(const Options& options) : options_(options) {
    for (const Scene scene : {Scene::Moving, Scene::Still, Scene::Dark})
        pictures_[static_cast<std::size_t>(scene)] = draw(options, scene);
    server_ = std::make_unique<LoopbackServer>(
        [this](LoopbackConnection& peer) { serve(peer); },
        LoopbackServer::Options{options.port, options.certificate, options.key, options.host});
}

LoopbackCamera::~LoopbackCamera() { server_.reset(); }

LoopbackCamera::Pictures LoopbackCamera::draw(const Options& options, Scene scene) {
    static std::mutex mutex;
    static std::map<std::tuple<int, int, unsigned, int, Scene>,
                    std::weak_ptr<const std::vector<ByteString>>>
        drawn;
    const std::lock_guard guard(mutex);
    auto& known =
        drawn[{options.width, options.height, options.ground.rgb(), options.noise, scene}];
    if (auto pictures = known.lock()) return pictures;
    auto pictures = std::make_shared<std::vector<ByteString>>();
    const int count = scene == Scene::Moving ? kPicturesInRound : 1;
    for (int step = 0; step < count; ++step)
        pictures->push_back(Jpeg::encode(drawPicture(options, scene, step), 80));
    known = pictures;
    return pictures;
}

const std::vector<ByteString>& LoopbackCamera::pictures(Scene scene) const {
    return *pictures_[static_cast<std::size_t>(scene)];
}

String LoopbackCamera::url(const String& path) const {
    return u"%1://127.0.0.%2:%3%4"_s.arg(options_.certificate.isEmpty() ? u"http"_s : u"https"_s)
        .arg(options_.host)
        .arg(port())
        .arg(path);
}

void LoopbackCamera::setScene(Scene scene) { scene_ = scene; }

void LoopbackCamera::setFault(Fault fault) {
    const std::lock_guard guard(mutex_);
    fault_ = fault;
    changed_.notify_all();
}

bool LoopbackCamera::faultByName(const String& name, Fault& fault) {
    static const StringList names{u"none"_s, u"slow"_s,    u"half"_s,  u"garbage"_s,
                                  u"huge"_s, u"silence"_s, u"close"_s, u"password"_s};
    const auto index = names.indexOf(name);
    if (index >= 0) fault = static_cast<Fault>(index);
    return index >= 0;
}

bool LoopbackCamera::waitForPictures(int atLeast, Milliseconds limit) const {
    std::unique_lock guard(mutex_);
    return changed_.wait_for(guard, limit, [&] { return picturesSent_ >= atLeast; });
}

bool LoopbackCamera::waitForConnections(int atLeast, Milliseconds limit) const {
    std::unique_lock guard(mutex_);
    return changed_.wait_for(guard, limit, [&] { return connections() >= atLeast; });
}

bool LoopbackCamera::waitForReaders(int exactly, Milliseconds limit) const {
    std::unique_lock guard(mutex_);
    return changed_.wait_for(guard, limit, [&] { return readers_ == exactly; });
}

void LoopbackCamera::count(std::atomic<int>& number, int change) {
    const std::lock_guard guard(mutex_);
    number += change;
    changed_.notify_all();
}

bool LoopbackCamera::isAllowed(const ByteString& request) const {
    if (fault_ == Fault::WrongPassword) return false;
    if (options_.user.isEmpty()) return true;
    const ByteString login = toByteString(options_.user + u':' + options_.password).toBase64();
    return indexOfNoCase(request, "\r\nAuthorization: Basic " + login + "\r\n") >= 0;
}

void LoopbackCamera::serve(LoopbackConnection& peer) {
    count(readers_, 1);
    answer(peer);
    count(readers_, -1);
}

void LoopbackCamera::answer(LoopbackConnection& peer) {
    const ByteString request = peer.receiveUntil("\r\n\r\n");
    const ByteString path = request.mid(request.indexOf(' ') + 1).split(' ').value(0);
    if (path.startsWith("/fault/")) {
        Fault fault = Fault::None;
        const bool known = faultByName(toString(path.mid(7)), fault);
        if (known) setFault(fault);
        peer.send(known ? "HTTP/1.0 200 OK\r\n\r\ndone\n" : "HTTP/1.0 404 Not found\r\n\r\n");
        return;
    }
    if (fault_ == Fault::Close || request.isEmpty()) return;
    if (!isAllowed(request)) {
        if (request.contains("\r\nAuthorization: ")) count(refusedLogins_, 1);
        // Cameras send the page after the header.
        if (peer.send("HTTP/1.0 401 Unauthorized\r\n"
                      "WWW-Authenticate: Basic realm=\"camera\"\r\n\r\n") &&
            peer.pause(Milliseconds(20)))
            peer.send("no\n");
        return;
    }
    if (!waitWhileSilent(peer)) return;
    if (path.startsWith("/stream")) return stream(peer);
    if (path.startsWith("/picture") || (path == "/" && options_.isPictureAtRoot)) {
        sendPicture(peer, "HTTP/1.0 200 OK\r\nContent-Type: image/jpeg\r\nContent-Length: ", "");
        return;
    }
    peer.send("HTTP/1.0 404 Not found\r\n\r\nno\n");
}

void LoopbackCamera::stream(LoopbackConnection& peer) {
    if (!peer.send("HTTP/1.0 200 OK\r\nContent-Type: multipart/x-mixed-replace; boundary=" +
                   ByteString(kBoundary) + "\r\n\r\n"))
        return;
    const std::int64_t period = 1000 / std::max(1, options_.picturesPerSecond);
    std::int64_t next = tickMs();
    while (waitWhileSilent(peer) && fault_ != Fault::Close && fault_ != Fault::WrongPassword) {
        if (!sendPicture(peer, {}, "\r\n")) return;
        next = std::max(next + period, tickMs());
        if (!peer.pause(Milliseconds(next - tickMs()))) return;
    }
}

bool LoopbackCamera::waitWhileSilent(LoopbackConnection& peer) {
    while (fault_ == Fault::Silence)
        if (!peer.pause(Milliseconds(20))) return false;
    return true;
}

/// `head` is the header of a single picture up to its length; without it a part of a stream is
/// sent.
bool LoopbackCamera::sendPicture(LoopbackConnection& peer, const ByteString& head,
                                 const ByteString& tail) {
    const std::vector<ByteString>& round = pictures(scene_);
    const auto step =
        static_cast<std::size_t>((tickMs() - begin_) * options_.picturesPerSecond / 1000);
    const ByteString picture = options_.draw ? options_.draw() : round[step % round.size()];
    const auto header = [&](qsizetype length) {
        return head.isEmpty() ? partHeader(length) : head + ByteString::number(length) + "\r\n\r\n";
    };
    bool sent = false;
    switch (fault_) {
        case Fault::Slow: {
            sent = peer.send(header(picture.size()));
            const qsizetype piece = picture.size() / 20 + 1;
            for (qsizetype from = 0; sent && from < picture.size(); from += piece)
                sent = peer.pause(Milliseconds(100)) && peer.send(picture.mid(from, piece));
            sent = sent && peer.send(tail);
            break;
        }
        case Fault::HalfPicture:
            sent = peer.send(header(picture.size()) + picture.left(picture.size() / 2) + tail);
            break;
        case Fault::Garbage:
            sent = peer.send(header(picture.size()) + randomBytes(picture.size()) + tail);
            break;
        case Fault::HugePart: {
            const ByteString zeros(1 << 20, '\0');
            sent = peer.send(header(qsizetype{1} << 30));
            for (int i = 0; sent && i < 1024; ++i) sent = peer.send(zeros);
            sent = sent && peer.send(tail);
            break;
        }
        default:
            sent = peer.send(header(picture.size()) + picture + tail);
    }
    count(picturesSent_, 1);
    return sent;
}

}  // namespace vardex

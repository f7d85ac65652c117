#include "app/camera_search.h"

#include <set>

#include "net/camera_keys.h"
#include "net/camera_probe.h"
#include "net/http_client.h"
#include "net/local_network.h"
#include "runtime/files.h"
#include "runtime/gui_post.h"
#include "runtime/paths.h"

namespace vardex {

namespace {

constexpr int kAtOnce = 200;

using Host = std::uint32_t;
using Door = std::pair<Host, int>;  ///< with its port

std::vector<Door> doorsOf(const std::vector<Host>& hosts, const std::vector<FoundCamera>& common) {
    std::set<int> ports;
    for (const FoundCamera& camera : common) ports.insert(Url(camera.urlTemplate).port());
    std::vector<Door> doors;
    for (const int port : ports)
        for (const Host host : hosts) doors.emplace_back(host, port);
    return doors;
}

/// The address, and the usual places of pictures there.
std::vector<Url> placesOf(const Url& camera) {
    std::vector<Url> places{camera.resolve(u"/"_s)};
    const bool isUsual = camera.hasStandardPort() && !camera.isSecure();
    for (FoundCamera common : commonCameras()) {
        common.host = camera.host();
        const Url place(common.url());
        places.push_back(isUsual ? place.withLogin(camera.login())
                                 : camera.resolve(place.requestTarget()));
    }
    return places;
}

PicturePlace findPictures(const std::vector<Url>& places, const StopToken& stop) {
    PicturePlace found;
    std::set<int> silent;
    int refusals = 0;
    for (Url place : places) {
        if (silent.contains(place.port())) continue;
        // All ports may lead to one account, and some cameras lock it after five wrong passwords:
        // people may mistype theirs twice.
        constexpr int kMostRefusals = 2;
        if (refusals >= kMostRefusals) place = place.withLogin({});
        HttpClient client;
        const ByteString answer = client.get(place.text(), {.timeout = Milliseconds(5000),
                                                            .stop = stop,
                                                            .limit = 16 * 1024,
                                                            .keys = &CameraKeys::all(),
                                                            .logins = &CameraLogins::all()});
        if (stop.stop_requested()) break;
        if (answer.contains("\xFF\xD8\xFF")) return {.url = place.text()};
        // The next place may want no login, or accept this one. If it does not, CameraLogins sends
        // it to no other at this port.
        const Refusal refusal = client.refusal();
        const bool isLogInRefused = refusal == Refusal::LoginMissing ||
                                    refusal == Refusal::LoginRefused ||
                                    refusal == Refusal::LoginWrong;
        found.isLogInRefused |= isLogInRefused;
        if (isLogInRefused && client.statusCode() != 0) ++refusals;
        const bool isSilent = client.statusCode() == 0 && refusal == Refusal::None;
        if (isSilent) silent.insert(place.port());
        found.isResponding |= !isSilent;
    }
    return found;
}

}  // namespace

CameraSearch::CameraSearch(SetUp setUp, String network)
    : setUp_(std::move(setUp)),
      network_(std::move(network)),
      thread_(u"camera search"_s, [this](Thread& thread) { search(thread.stopToken()); }) {}

void CameraSearch::start(Then then) {
    if (then == Then::SetUp || !thread_.isRunning()) then_ = then;
    if (thread_.isRunning()) return;
    percent_ = 0;
    thread_.start();
}

CameraSearch::State CameraSearch::state() const {
    State state;
    state.isRunning = thread_.isRunning();
    if (state.isRunning) state.percent = percent_;
    const std::lock_guard guard(mutex_);
    for (const auto& [host, camera] : cameras_) state.cameras.push_back(camera);
    return state;
}

void CameraSearch::search(const StopToken& stop) {
    const std::vector<FoundCamera> common = commonCameras();
    const std::vector<Host> hosts = LocalNetwork::hostsOf(network_, LocalNetwork::interfaces());
    const std::vector<Door> doors = doorsOf(hosts, common);
    std::atomic<std::size_t> done = 0;
    const auto askEach = [&](const auto& all, const auto& ask) {
        forEachAtOnce(static_cast<int>(all.size()), kAtOnce, stop, [&](int number) {
            ask(all[static_cast<std::size_t>(number)]);
            percent_ = static_cast<int>(99 * ++done / (doors.size() + hosts.size()));
        });
    };

    std::mutex mutex;
    std::set<Door> open;
    askEach(doors, [&](const Door& door) {
        const auto [host, port] = door;
        if (!CameraProbe::isOpen(LocalNetwork::addressText(host), port, stop)) return;
        const std::lock_guard guard(mutex);
        open.insert(door);
    });

    std::map<Host, FoundCamera> found;
    askEach(hosts, [&](Host host) {
        for (FoundCamera camera : common) {
            camera.host = LocalNetwork::addressText(host);
            const Url url(camera.url());
            if (!open.contains({host, url.port()}) || !CameraProbe::sendsPicture(url, stop))
                continue;
            const std::lock_guard guard(mutex_);
            found[host] = cameras_[host] = camera;
            return;
        }
    });
    if (stop.stop_requested()) return;

    std::vector<FoundCamera> all;
    for (const auto& [host, camera] : found) all.push_back(camera);
    {
        const std::lock_guard guard(mutex_);
        cameras_ = std::move(found);
    }
    if (then_ == Then::SetUp) postToGui(whileAlive(alive_, [this, all] { setUp_(all); }));
}

std::vector<FoundCamera> commonCameras() {
    SettingsNode table = SettingsNode::make(u"CameraProbes"_s);
    table.parseXml(FileTools::readFile(Paths::tables(u"probes.xml"_s)));
    std::vector<FoundCamera> cameras;
    for (const SettingsNode& probe : table.childrenNamed(u"Probe"_s)) {
        const FoundCamera camera{probe.name(), {}, probe.attribute(u"template"_s)};
        if (!camera.name.isEmpty() && camera.urlTemplate.startsWith(u"http://{HOST}"_s))
            cameras.push_back(camera);
    }
    return cameras;
}

PicturePlace findPictures(const Url& camera, const StopToken& stop) {
    const PicturePlace found = findPictures(placesOf(camera), stop);
    const bool isSilent = found.url.isEmpty() && !found.isResponding;
    if (!isSilent || camera.isSecure() || stop.stop_requested()) return found;
    // Some cameras only have https, which people seldom type.
    const Url secure(u"https"_s + camera.text().sliced(camera.scheme().size()));
    return findPictures(placesOf(secure), stop);
}

}  // namespace vardex

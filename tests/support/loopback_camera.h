#pragma once

#include <QImage>
#include <array>
#include <atomic>
#include <condition_variable>

#include "support/loopback_server.h"

namespace vardex {

/// A network camera on 127.0.0.1: an object that goes round over a still ground, as one endless
/// stream of JPEG pictures or picture by picture. The pictures are encoded once, and cameras of
/// equal looks share them, so that many cameras cost next to nothing.
///
/// Which side is up shows in its corners: red is upper left, blue is lower right.
class LoopbackCamera {
public:
    enum class Scene {
        Moving,
        Still,  ///< always the very same picture, like a frozen camera
        Dark,   ///< black, as at night
    };
    enum class Fault {
        None,
        Slow,           ///< each picture takes two seconds
        HalfPicture,    ///< the second half of each picture is missing
        Garbage,        ///< random bytes where the picture should be
        HugePart,       ///< a picture of 1 GB, as fast as the reader takes it
        Silence,        ///< connections stay open and nothing comes
        Close,          ///< hangs up on everybody
        WrongPassword,  ///< refuses whatever password it gets
    };
    struct Options {
        int width = 320, height = 240;
        int picturesPerSecond = 10;
        int port = 0;  ///< 0: any free one
        /// Asked for unless empty.
        String user{}, password{};
        QColor ground{96, 112, 96};
        int noise = 0;  ///< of its sensor: how far it moves each value
        /// PEM files; with them the addresses are https.
        String certificate{}, key{};
        int host = 1;  ///< the last part of its address
        /// Gives the next picture as JPEG, on the threads of whoever asks. Without it the camera
        /// shows its scenes.
        std::function<ByteString()> draw{};
    };

    LoopbackCamera() : LoopbackCamera(Options()) {}
    explicit LoopbackCamera(const Options& options);
    ~LoopbackCamera();

    /// "http://127.0.0.1:PORT/stream": all pictures in one answer.
    String streamUrl() const { return url(u"/stream"_s); }
    /// "http://127.0.0.1:PORT/picture.jpg": one picture for each request.
    String pictureUrl() const { return url(u"/picture.jpg"_s); }
    int port() const { return server_->port(); }

    /// Both hold from now on, also for those who are connected.
    void setScene(Scene scene);
    void setFault(Fault fault);

    int connections() const { return server_->accepted(); }
    /// How many connections are open now.
    int readers() const { return readers_; }
    /// How many pictures, whole or not, were handed to readers.
    int picturesSent() const { return picturesSent_; }

    // Each waits for that number; false when the time is over first.
    bool waitForPictures(int atLeast, Milliseconds limit = Milliseconds(10000)) const;
    bool waitForConnections(int atLeast, Milliseconds limit = Milliseconds(10000)) const;
    bool waitForReaders(int exactly, Milliseconds limit = Milliseconds(10000)) const;

    /// What the camera shows, one round of the object in order.
    const std::vector<ByteString>& pictures(Scene scene) const;

    /// "none", "slow", "half", "garbage", "huge", "silence", "close", "password": how a person
    /// names faults, also as the address "/fault/NAME" of the camera.
    static bool faultByName(const String& name, Fault& fault);

private:
    using Pictures = std::shared_ptr<const std::vector<ByteString>>;
    static Pictures draw(const Options& options, Scene scene);
    String url(const String& path) const;
    void count(std::atomic<int>& number, int change);
    void serve(LoopbackConnection& peer);
    bool isAllowed(const ByteString& request) const;
    void answer(LoopbackConnection& peer);
    bool sendPicture(LoopbackConnection& peer, const ByteString& head, const ByteString& tail);
    void stream(LoopbackConnection& peer);
    bool waitWhileSilent(LoopbackConnection& peer);

    Options options_;
    std::array<Pictures, 3> pictures_;
    std::atomic<Scene> scene_{Scene::Moving};
    std::atomic<Fault> fault_{Fault::None};
    std::int64_t begin_ = tickMs();
    std::atomic<int> picturesSent_{0}, readers_{0};
    mutable std::mutex mutex_;
    mutable std::condition_variable changed_;
    std::unique_ptr<LoopbackServer> server_;
};

}  // namespace vardex

#pragma once

#include <condition_variable>
#include <functional>
#include <list>
#include <map>
#include <memory>
#include <mutex>

#include "webserver/http_connection.h"

namespace vardex {

/// One endless reply in which each picture takes the place of the one before, for all browsers that
/// watch the same. One of their threads sends to everybody, and never waits for anybody; the others
/// sleep until it leaves.
class LiveStream {
public:
    LiveStream();
    ~LiveStream();

    /// A picture as the stream carries it; empty when there is none. It ends with the marker that
    /// opens the next part, because browsers show a picture only when they have seen that.
    static ByteString part(const ByteString& picture, bool base64);
    /// For a header that says why there is none.
    static ByteString emptyPart();
    /// The next part; an empty one means that there is no picture now, and nothing at all ends the
    /// stream.
    using NextPart = std::function<std::optional<ByteString>()>;

    /// Returns when the browser leaves, the server stops or the pictures end; and at once when the
    /// browser may not watch any more, which is asked only after end() would reach it.
    void watch(HttpConnection& connection, Milliseconds interval, const NextPart& next,
               const std::function<bool()>& mayWatch);
    /// Hangs up on everybody.
    void end();

private:
    struct Viewer;
    using ViewerPtr = std::shared_ptr<Viewer>;

    void lead(Viewer& self, const StopToken& stop, Milliseconds interval, const NextPart& next);
    std::vector<ViewerPtr> viewers();
    void wakeLeader() const;

    std::mutex mutex_;
    std::condition_variable_any changed_;
    std::list<ViewerPtr> viewers_;
    bool hasLeader_ = false;
    int wake_;  ///< an eventfd
};

/// The streams that somebody watches.
class LiveStreams {
public:
    /// Whoever gives the same key gets the same pictures.
    void watch(const String& key, HttpConnection& connection, Milliseconds interval,
               const LiveStream::NextPart& next, const std::function<bool()>& mayWatch);
    void endAll();

private:
    std::mutex mutex_;
    std::map<String, std::weak_ptr<LiveStream>> streams_;
};

}  // namespace vardex

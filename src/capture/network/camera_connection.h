#pragma once

#include <atomic>
#include <optional>

#include "capture/network/multipart_reader.h"
#include "capture/network/silence_news.h"
#include "frame/picture.h"
#include "net/dialup_use.h"
#include "net/http_client.h"

namespace vardex {

/// Gets pictures from a camera's address: out of one endless answer, if that is what the
/// camera sends, else with a request for each.
class CameraConnection {
public:
    /// The next picture; null when there was none or the interrupt came. An interrupted stream goes
    /// on with the next call. Whatever the camera sends that is no picture counts as none. The log
    /// calls the camera by that name.
    PicturePtr nextPicture(const String& url, const String& name, const StopToken& interrupt);
    /// True while an endless answer is being read.
    bool isStreaming() const { return stream_.has_value(); }
    /// False after a request that brought no picture.
    bool isAnswering() const { return answering_; }
    enum class Refusal {
        None,
        LogIn,        ///< it lacks the right name and password
        Certificate,  ///< the camera's, by us: it may be another one
    };
    /// Why the last request brought no picture. On any thread.
    Refusal refusal() const { return refusal_; }
    void close();

private:
    static constexpr Milliseconds kAnswerLimit{10000}, kDataLimit{10000};

    PicturePtr nextPart(const StopToken& interrupt);
    void note(bool answers);

    HttpClient client_;
    String url_, name_;
    std::optional<MultipartReader> stream_;
    std::optional<DialupUse> line_;
    bool answering_ = true;
    std::atomic<Refusal> refusal_{Refusal::None};
    SilenceNews news_;
};

}  // namespace vardex

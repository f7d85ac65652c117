#pragma once

#include <QImage>
#include <memory>

#include "runtime/datetime.h"
#include "runtime/text.h"

namespace vardex {

/// Plays one film or sound file at a time. It has no window or timer of its own: its owner shows
/// the pictures, and asks news() every 20 ms or so while it isBusy(). Nobody waits for a disk, but
/// in open() for as long as the caller likes.
///
///     if (player->open(path)) player->play();
///     while (player->isBusy() && pause(stop, kPeriod)) player->news();
///
/// For one thread at a time; any.
struct MediaPlayer {
    virtual ~MediaPlayer() = default;

    enum class State {
        Closed,
        Stopped,  ///< at the beginning, or at the end after it has played
        Paused,
        Playing,
    };
    virtual State state() const = 0;
    /// Its disk has not answered yet.
    virtual bool isOpening() const = 0;

    /// Closes what is open; the new file stands at its beginning. False, and closed, when it cannot
    /// be played. False, but isOpening(), when its disk has not answered within the limit:
    /// everything that is asked of it meanwhile happens as soon as it comes.
    virtual bool open(const String& path, Milliseconds limit = Milliseconds(3000)) = 0;
    virtual void close() = 0;

    // Each answers false while nothing is open.
    /// Goes on; from the end it begins anew.
    virtual bool play() = 0;
    virtual bool pause() = 0;
    /// Back to the beginning.
    virtual bool stop() = 0;

    enum class Seek {
        Exact,
        Fast,  ///< to a picture near by: while somebody looks for a place
    };
    /// Nobody waits for it. Of several wishes at once only the newest is carried out.
    virtual bool seek(Milliseconds position, Seek how = Seek::Exact) = 0;
    /// 1 is normal; 1/128 to 128. Holds for the files that are opened later, too. Above twice the
    /// normal speed there is no sound.
    virtual void setRate(double rate) = 0;

    /// It grows with a film that is being recorded. 0 while nothing is open.
    virtual Milliseconds length() const = 0;
    virtual Milliseconds position() const = 0;

    /// It plays, or is on its way to another place.
    virtual bool isBusy() const = 0;
    struct News {
        QImage picture;          ///< the newest one; null when there is none since the last time
        bool hasEnded = false;   ///< it has played to its end, and stands there now
        bool hasFailed = false;  ///< it came late and cannot be played: closed
    };
    virtual News news() = 0;
};

enum class MediaOutput { PictureAndSound, Sound };
std::unique_ptr<MediaPlayer> makeMediaPlayer(MediaOutput output);

}  // namespace vardex

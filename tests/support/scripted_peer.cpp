#include "support/scripted_peer.h"

namespace vardex {

ScriptedPeer::ScriptedPeer(std::vector<Script> scripts, const LoopbackServer::Options& options)
    : scripts_(std::move(scripts)),
      server_(std::make_unique<LoopbackServer>([this](LoopbackConnection& peer) { play(peer); },
                                               options)) {}

void ScriptedPeer::play(LoopbackConnection& peer) {
    std::unique_lock guard(mutex_);
    const std::size_t number = received_.size();
    received_.emplace_back();
    guard.unlock();
    const auto remember = [&](const ByteString& bytes) {
        const std::lock_guard remembering(mutex_);
        received_[number] += bytes;
    };
    for (const Step& step : scripts_[std::min(number, scripts_.size() - 1)]) {
        switch (step.kind) {
            case Step::Kind::Expect: {
                const ByteString came = peer.receiveUntil(step.text);
                remember(came);
                if (came.endsWith(step.text)) break;
                const std::lock_guard missing(mutex_);
                if (missed_.isEmpty()) missed_ = step.text;
                return;
            }
            case Step::Kind::Send:
                if (!peer.send(step.text) || !peer.waitUntilRead()) return;
                break;
            case Step::Kind::Think:
                if (!peer.pause(step.time)) return;
                break;
            case Step::Kind::Hold:
                for (ByteString came = " "; !came.isEmpty();) remember(came = peer.receive());
                break;
            case Step::Kind::HangUp:
                return;
        }
    }
}

ByteString ScriptedPeer::received(int connection) const {
    const std::lock_guard guard(mutex_);
    const auto number = static_cast<std::size_t>(connection);
    return number < received_.size() ? received_[number] : ByteString();
}

ByteString ScriptedPeer::missed() const {
    const std::lock_guard guard(mutex_);
    return missed_;
}

}  // namespace vardex

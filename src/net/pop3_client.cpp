#include "net/pop3_client.h"

#include "texts/sending_texts.h"

namespace vardex {

using Outcome = SendResult::Outcome;

SendResult Pop3Client::authorize(const Login& login, const StopToken& stop,
                                 const SendTimes& times) {
    if (!isOneLine(login.user) || !isOneLine(login.password))
        return {Outcome::Incomplete, SendingTexts::badLogin};
    const int standardPort = login.security == LineDialogue::Security::Tls ? 995 : 110;
    LineDialogue server(LineDialogue::Answers::OneLine, stop, times);
    server.hide(login.password);
    const bool isKnown =
        server.connect(login.server, login.port > 0 ? login.port : standardPort, login.security) &&
        server.hear({"+OK"}) &&
        server.ask(u"USER "_s + login.user, {"+OK"}, Outcome::LoginRefused) &&
        server.ask(u"PASS "_s + login.password, {"+OK"}, Outcome::LoginRefused);
    if (!isKnown) return server.failure();
    server.suggest(u"QUIT"_s, {"+OK"});
    return {Outcome::Sent};
}

}  // namespace vardex

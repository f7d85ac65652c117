#include "destination_test.h"
#include "destinations/mail_destination.h"
#include "destinations/mail_queue.h"
#include "destinations/sending_watch.h"
#include "frame/jpeg.h"
#include "net/tcp_stream.h"
#include "processing/motion_zone.h"
#include "settings/mail_settings.h"
#include "settings/upload_settings.h"
#include "support/no_new_threads.h"
#include "support/real_server.h"
#include "support/scripted_peer.h"
#include "support/test_certificates.h"

namespace vardex {
namespace {

using Outcome = SendResult::Outcome;

TEST(MailBatch, IsCompleteByNumberOrBySize) {
    MailBatch batch;
    EXPECT_FALSE(batch.isComplete(0)) << "no e-mail without a picture";
    batch.add({u"a"_s, "x"});
    EXPECT_TRUE(batch.isComplete(0));
    EXPECT_FALSE(batch.isComplete(100));
    for (int i = 0; i < 8; ++i) batch.add({u"b"_s, ByteString(2 << 20, 'x')});
    EXPECT_TRUE(batch.isComplete(100));
    EXPECT_EQ(batch.take().size(), 9U);
    EXPECT_FALSE(batch.isComplete(1));
}

TEST(MailSender, AsksTheRecipientsServerAsNobodysProvider) {
    MailSettings settings;
    settings.ensureDefault();
    settings.setUsualProvider();
    settings.setSmtpServer(u"mail.test"_s);
    settings.setSmtpLogin(u"cam"_s);
    for (const bool isByProvider : {true, false}) {
        settings.setSmtpUse(isByProvider);
        const SmtpSendRequest mail = MailSender::requestFor(settings);
        const bool isTls = mail.security == LineDialogue::Security::Tls;
        EXPECT_EQ(std::tuple(mail.server, mail.port, isTls, mail.user),
                  isByProvider ? std::tuple(u"mail.test"_s, 465, true, u"cam"_s)
                               : std::tuple(String(), 0, false, String()));
    }
}

TEST(MailSender, TakesALoginAsItWasPasted) {
    MailSettings settings;
    settings.ensureDefault();
    settings.setUsualProvider();
    settings.setSmtpLogin(u"cam@home.test "_s);
    settings.setSmtpPassword(u"ab\u00a0cd "_s);
    const SmtpSendRequest mail = MailSender::requestFor(settings);
    EXPECT_EQ(mail.user, u"cam@home.test"_s);
    EXPECT_EQ(mail.password, u"ab cd "_s) << "only its owner knows whether it ends in a space";
}

/// A camera with four pictures a second, and an alarm that lasts five seconds longer than the
/// motion.
TEST(MailPace, AnEMailShowsWhoCame) {
    struct Visit {
        double from, to;
    };
    struct Case {
        const char* name;
        std::vector<Visit> visits;
        std::vector<double> pictures;
    };
    const Case cases[] = {
        {"short", {{0, 0.25}}, {0, 1, 2}},
        {"two seconds", {{0, 2}}, {0, 1, 2}},
        {"twenty", {{0, 20}}, {0, 1, 2}},
        {"gone when the next one is due", {{0, 27}}, {0, 1, 2}},
        {"a second visitor who leaves before", {{0, 2}, {17, 25}}, {0, 1, 2}},
        {"a second visitor who stays", {{0, 2}, {17, 40}}, {0, 1, 2, 25, 30, 31}},
        {"one who is about to leave", {{0, 2}, {27, 30}}, {0, 1, 2, 27, 30, 31}},
        {"one who comes after another", {{0, 27}, {31.5, 33}}, {0, 1, 2, 31.5, 32.5, 33.5}},
        {"long", {{0, 70}}, {0, 1, 2, 25, 30, 31, 55, 60, 61}},
    };
    ZoneSettings settings;
    settings.ensureDefault();
    settings.setName(u"Gate"_s);
    settings.setOn(true);
    settings.setThreshold(20);
    settings.setHold(5);
    for (const Case& c : cases) {
        SCOPED_TRACE(c.name);
        MotionZone zone(settings);
        MailPace pace;
        std::vector<double> pictures;
        for (double second = 0; second < 120; second += 0.25) {
            const bool isMoving = std::ranges::any_of(
                c.visits, [&](const Visit& v) { return second >= v.from && second <= v.to; });
            AddressedFrame frame;
            frame.tickCount = static_cast<std::int64_t>(second * 1000) + 5000;
            frame.motion = zone.update(isMoving, DateTime::now(), frame.tickCount, 4);
            if (frame.motion.isEvent() && pace.take(frame, std::chrono::seconds(30), 3)) {
                if (const auto early = pace.takeEarly())
                    pictures.push_back(static_cast<double>(early->tickCount - 5000) / 1000);
                pictures.push_back(second);
            }
            if (frame.motion.kind == MotionEvent::Kind::Ended) pace.close();
        }
        ASSERT_EQ(pictures.size(), c.pictures.size());
        for (std::size_t i = 0; i < pictures.size(); ++i)
            EXPECT_NEAR(pictures[i], c.pictures[i], 0.5);
    }
}

TEST(MailPace, ALatePictureDoesNotCostTheNextOne) {
    const std::chrono::minutes interval(10);
    for (const int pictures : {1, 2}) {
        MailPace pace;
        for (const auto& [minute, minutesLate] :
             {std::pair(0.0, 0.0), {17, 7}, {29.99, 9.99}, {30, 0}}) {
            AddressedFrame frame;
            frame.tickCount = std::llround(minute * 60'000);
            frame.lateMs = std::llround(minutesLate * 60'000);
            frame.motion.kind = MotionEvent::Kind::Started;
            frame.motion.isMoving = true;
            EXPECT_TRUE(pace.take(frame, interval, pictures)) << minute << " of " << pictures;
        }
    }
}

class SendingTest : public DestinationTest {
protected:
    /// A destination of that kind whose server is on loopback.
    static DestinationSettings toPort(const String& kind, int port) {
        DestinationSettings settings = element(kind);
        const String server = u"127.0.0.1:"_s + String::number(port);
        if (kind == DestinationKinds::uploadFtp) {
            settings.setPath(server + u"/{y}{n}{#1-9}.jpg"_s);
            UploadSettings(settings).setFtpLogin(u"cam"_s);
            UploadSettings(settings).setFtpPassword(u"secret"_s);
        } else if (kind == DestinationKinds::uploadHttp) {
            settings.setPath(u"http://cam:s%65cret@"_s + server + u"/a"_s);
            UploadSettings(settings).setHttpField(u"image"_s);
        } else {
            MailSettings mail(settings);
            mail.setMailFrom(u"yard@home.test"_s);
            mail.setMailTo(u"me@work.test"_s);
            mail.setMailSubject(u"Движение"_s);
            mail.setMailText(u"Смотри"_s);
            mail.setMailAttach(true);
            mail.setMailPictures(1);
            mail.setSmtpUse(true);
            mail.setSmtpServer(u"127.0.0.1"_s);
            mail.setSmtpPort(port);
            mail.setSmtpAuth(true);
            mail.setSmtpLogin(u"cam"_s);
            mail.setSmtpPassword(u"secret"_s);
        }
        return settings;
    }

    ~SendingTest() override { end(); }
    void end() {
        registry.reset();
        Background::drain(std::chrono::seconds(10));  // last e-mails
    }
    /// Uses the context's present times.
    void start(const DestinationSettings& settings) {
        end();
        mailQueue.emplace(context.sendTimes);
        context.mailQueue = &*mailQueue;
        LossList::all().keepIn(nullptr);
        registry.emplace(context);
        registry->addFromSettings(settings);
    }
    /// In the colour of its second. Waits until it is in the archive.
    void deliver(AddressedFrame next) {
        const int second = static_cast<int>(next.tickCount / 1000 % 1000);
        QImage image = next.image();
        image.fill(QColor::fromHsv(second * 30 % 360, 255, 255));
        next.setImage(image);
        next.captureTime = DateTime::now().addSeconds(second);
        const auto before = archived().size();
        handOver(*registry, next);
        ASSERT_TRUE(waitUntil([&] { return archived().size() > before; }));
    }
    void deliver(int frames) {
        for (int i = 0; i < frames; ++i) deliver(frame(tick += 1000));
    }
    ByteString archivedPicture(int index) {
        return FileTools::readFile(ArchivePaths::root() + u'/' + archived().value(index));
    }

    std::optional<MailQueue> mailQueue;
    std::optional<DestinationRegistry> registry;
    /// After any tick of this computer, and long, so that the archive's files sort by time.
    std::int64_t tick = 1'000'000'000'000;
};

TEST_F(SendingTest, NoServerCostsAPicture) {
    context.sendTimes = hundredths();
    context.sendTimes.whole = Milliseconds(200);
    const TestCertificates certificates;
    const auto [certificate, key] = certificates.issue(u"elsewhere.test"_s);
    const auto slowly = [](LoopbackConnection& peer) {
        while (peer.send("2") && peer.pause(Milliseconds(20))) {
        }
    };
    const auto halfway = [](LoopbackConnection& peer) {
        peer.send("220 a\r\n");
        peer.receive();
    };
    const auto refuses = [](LoopbackConnection& peer) {
        peer.send("500 no\r\n");
        peer.pause(std::chrono::hours(1));
    };
    const struct {
        const char* name;
        LoopbackServer::Handler serve;
        LoopbackServer::Options options;
    } troubles[] = {
        {"down", {}, {}},
        {"silent", [](LoopbackConnection& peer) { peer.pause(std::chrono::hours(1)); }, {}},
        {"slow", slowly, {}},
        {"hangs up", [](LoopbackConnection&) {}, {}},
        {"hangs up halfway", halfway, {}},
        {"refuses", refuses, {}},
        {"not trusted", refuses, {.certificate = certificate, .key = key}},
    };
    for (const Name& kind :
         {DestinationKinds::uploadFtp, DestinationKinds::uploadHttp, DestinationKinds::sendMail}) {
        for (const auto& [name, serve, options] : troubles) {
            SCOPED_TRACE(kind().toStdString() + ", " + name);
            std::optional<LoopbackServer> server;
            if (serve) server.emplace(serve, options);
            DestinationSettings settings = toPort(kind, server ? server->port() : 1);
            if (!options.key.isEmpty()) {
                settings.setPath(settings.path().replace(u"http:"_s, u"https:"_s));
                MailSettings(settings).setMailTls(true);
            }
            start(settings);
            deliver(5);
            ASSERT_TRUE(waitUntil([] { return !told().isEmpty(); }));
            deliver(1);
            const std::int64_t begin = tickMs();
            registry->clear();
            EXPECT_LT(tickMs() - begin, 1000);
            const StringList texts = told();
            EXPECT_EQ(texts.size(), 1) << texts.join(u'\n').toStdString();
            EXPECT_TRUE(texts[0].contains(u"“Yard: Pictures” has not always worked: "_s));
            EXPECT_TRUE(texts[0].contains(u"127.0.0.1 "_s)) << texts[0].toStdString();
            EXPECT_FALSE(texts[0].contains(u"secret"_s));
        }
    }
}

struct WayToSend {
    Name kind;
    String server;
    StringList arguments;
    String folder;  ///< where it puts the first thing it receives
};
std::vector<WayToSend> waysToSend() {
    const StringList account{u"cam"_s, u"secret"_s};
    return {{DestinationKinds::sendMail, u"mail_server.py"_s, account, u"1"_s},
            {DestinationKinds::uploadFtp, u"ftp_server.py"_s, account, {}},
            {DestinationKinds::uploadHttp, u"web_server.py"_s, {}, u"1"_s}};
}

/// A connection to a server that can be cut.
class Line {
public:
    explicit Line(int serverPort) : serverPort_(serverPort) {}
    int port() const { return entrance_.port(); }
    std::atomic<bool> isCut{true};
    std::atomic<int> failures{0};  ///< while it was cut

private:
    void join(LoopbackConnection& peer) {
        constexpr Milliseconds kShort(5), kLong(10'000);
        TcpStream server;
        if (isCut) {
            ++failures;
            return;
        }
        if (!server.connect(u"127.0.0.1"_s, serverPort_, kLong, peer.stop())) return;
        char answer[4096];
        for (;;) {
            const TcpStream::Moved moved = server.read(answer, sizeof answer, kShort);
            if (moved.count > 0)
                peer.send(ByteString(answer, moved.count));
            else if (moved.state != TcpStream::State::TimedOut)
                return;
            server.writeAll(peer.receive(kShort), kLong);
        }
    }

    const int serverPort_;
    LoopbackServer entrance_{[this](LoopbackConnection& peer) { join(peer); }};
};

TEST_F(SendingTest, TheFirstPictureAfterATroubleArrives) {
    context.sendTimes.betweenAttempts = Milliseconds(10);
    for (const auto& [kind, script, arguments, folder] : waysToSend()) {
        const RealServer server(script, arguments);
        SCOPED_TRACE(kind().toStdString());
        Line line(server.port());
        start(toPort(kind, line.port()));
        deliver(1);
        ASSERT_TRUE(waitUntil([&] { return !told().isEmpty(); }));
        EXPECT_TRUE(server.files(folder).isEmpty());
        line.isCut = false;
        deliver(1);
        EXPECT_TRUE(waitUntil([&] { return !server.files(folder).isEmpty(); }));
        const bool isLost = kind != DestinationKinds::sendMail;
        EXPECT_TRUE(waitUntil([&] {
            return isLost ? told().value(0).startsWith(u"From "_s) : told().isEmpty();
        })) << "it is over, but a loss is not forgotten";
    }
}

TEST_F(SendingTest, TheFirstPictureLeavesAsSoonAsTheSystemHasAThreadForIt) {
    for (const auto& [kind, script, arguments, folder] : waysToSend()) {
        SCOPED_TRACE(kind().toStdString());
        const RealServer server(script, arguments);
        DestinationSettings settings = toPort(kind, server.port());
        settings.setNoArchive(true);
        start(settings);
        const auto refusals = [] {
            return FileTools::readFile(Paths::inData(u"vardex.log"_s)).count("could not start");
        };
        const auto before = refusals();
        {
            const NoNewThreads none;
            handOver(*registry, frame(tick += 1000));
            ASSERT_TRUE(waitUntil([&] { return refusals() > before; }));
        }
        registry->startAgain();
        mailQueue->startAgain();
        EXPECT_TRUE(waitUntil([&] { return !server.files(folder).isEmpty(); }));
    }
}

TEST_F(SendingTest, AnEMailThatFailedArrivesWhenThatWorksAgain) {
    const RealServer server(u"mail_server.py"_s, {u"cam"_s, u"secret"_s});
    Line line(server.port());
    context.sendTimes.betweenAttempts = Milliseconds(10);
    start(toPort(DestinationKinds::sendMail, line.port()));
    deliver(1);
    ASSERT_TRUE(waitUntil([] { return !told().isEmpty(); }));
    line.isCut = false;
    ASSERT_TRUE(waitUntil([&] { return server.files(u"1"_s).size() == 3; }));
    EXPECT_EQ(server.file(u"1/"_s + server.files(u"1"_s)[0]), archivedPicture(0));
    EXPECT_TRUE(waitUntil([] { return told().isEmpty(); })) << "nothing was lost";
}

TEST_F(SendingTest, ALongOutageLeavesAFewEMails) {
    const RealServer server(u"mail_server.py"_s, {u"cam"_s, u"secret"_s});
    Line line(server.port());
    context.sendTimes.betweenAttempts = std::chrono::minutes(10);
    start(toPort(DestinationKinds::sendMail, line.port()));
    for (int i = 1; i <= 8; ++i) {
        deliver(1);
        ASSERT_TRUE(waitUntil([&] { return line.failures == i; }));
    }
    line.isCut = false;
    deliver(1);
    ASSERT_TRUE(waitUntil([&] { return !server.files(u"5"_s).isEmpty(); }));
    std::set<ByteString> sent;
    for (const char* folder : {"1/", "2/", "3/", "4/", "5/"})
        sent.insert(server.file(toString(folder) + server.files(toString(folder)).value(0)));
    EXPECT_EQ(sent.size(), 5U);
    // The other one is the fourth, or one that was still under way when the next one came.
    for (const int picture : {0, 1, 2, 8}) EXPECT_TRUE(sent.contains(archivedPicture(picture)));
    EXPECT_TRUE(waitUntil([] { return told().value(0).startsWith(u"From "_s); }));
    EXPECT_TRUE(server.files(u"6"_s).isEmpty());
}

TEST_F(SendingTest, AnEMailIsSentAgainOnlyIfTheServerMayTakeItLater) {
    const ScriptedPeer::Script talk{
        send("220 a\r\n"), expect("EHLO"), send("250 a\r\n"), expect("AUTH"),
        send("334 a\r\n"), expect("\r\n"), send("334 a\r\n"), expect("\r\n"),
        send("235 a\r\n"), expect("MAIL"), send("250 a\r\n"), expect("RCPT"),
        send("250 a\r\n"), expect("DATA"), send("354 a\r\n"), expect("\r\n.\r\n")};
    const struct {
        const char* name;
        std::size_t steps;  ///< until something goes wrong
        ScriptedPeer::Step trouble;
        bool isSentAgain;
    } cases[] = {
        {"no time", 0, send("421 a\r\n"), true},
        {"hangs up", 2, hangUp(), true},
        {"wrong password", 8, send("535 a\r\n"), true},
        {"hangs up on a wrong password", 8, hangUp(), true},
        {"no logins now", 8, send("454 a\r\n"), true},
        {"not now", 12, send("450 a\r\n"), true},
        {"no such recipient", 12, send("550 a\r\n"), false},
        {"a full mailbox", 12, send("552 5.2.2 a\r\n"), true},
        {"hangs up before the e-mail", 14, hangUp(), true},
        {"no room for the e-mail", 16, send("452 a\r\n"), true},
        {"does not want the e-mail", 16, send("554 a\r\n"), false},
        {"has perhaps taken it", 16, hangUp(), false},
    };
    context.sendTimes.betweenAttempts = Milliseconds(10);
    context.sendTimes.afterRefusedLogin = Milliseconds(10);
    for (const auto& [name, steps, trouble, isSentAgain] : cases) {
        SCOPED_TRACE(name);
        ScriptedPeer::Script script(talk.begin(), talk.begin() + steps);
        script.push_back(trouble);
        ScriptedPeer peer({script, {hold()}});
        start(toPort(DestinationKinds::sendMail, peer.port()));
        deliver(1);
        ASSERT_TRUE(waitUntil([] { return !told().isEmpty(); }));
        EXPECT_EQ(waitUntil([&] { return peer.connections() > 1; }, Milliseconds(200)),
                  isSentAgain);
        EXPECT_EQ(peer.missed(), "");
    }
}

/// Otherwise, their account would soon be locked.
TEST_F(SendingTest, CamerasWithOneMailboxTryARefusedLoginTogetherAndEverLess) {
    const ScriptedPeer peer({{send("220 a\r\n"), expect("EHLO"), send("250 a\r\n"), expect("AUTH"),
                              send("535 a\r\n")}});
    context.sendTimes.betweenAttempts = Milliseconds(10);
    context.sendTimes.afterRefusedLogin = Milliseconds(300);
    context.sendTimes.mailFarewell = Milliseconds(100);
    DestinationSettings settings = toPort(DestinationKinds::sendMail, peer.port());
    start(settings);
    DestinationSettings other(settings.clone());
    other.setId(kId + 1);
    other.setName(u"Other"_s);
    registry->addFromSettings(other);
    deliver(1);
    ASSERT_TRUE(waitUntil([] { return told().size() == 1; }));
    registry->deliver({{kId + 1, {}}}, frame(tick += 1000));
    ASSERT_TRUE(waitUntil([] { return told().size() == 2; })) << "both e-mails wait";
    ASSERT_TRUE(waitUntil([&] { return peer.connections() == 2; })) << "once more by itself";
    deliver(1);
    EXPECT_FALSE(waitUntil([&] { return peer.connections() > 2; }, Milliseconds(600)));

    const RealServer server(u"mail_server.py"_s, {u"cam"_s, u"secret"_s});
    registry->find(kId)->setSettings(toPort(DestinationKinds::sendMail, server.port()), false);
    EXPECT_TRUE(waitUntil([&] { return !server.files(u"2"_s).isEmpty(); })) << "both arrive";
    EXPECT_TRUE(waitUntil([] { return told().size() == 1; })) << "nothing was lost";
}

TEST_F(SendingTest, WrongEncryptionHoldsUpNoOtherCamera) {
    const LoopbackServer silent(
        [](LoopbackConnection& peer) { peer.pause(std::chrono::hours(1)); });
    context.sendTimes.reply = std::chrono::hours(1);
    context.sendTimes.mailFarewell = Milliseconds(100);
    DestinationSettings settings = toPort(DestinationKinds::sendMail, silent.port());
    start(settings);
    settings = DestinationSettings(settings.clone());
    settings.setId(kId + 1);
    MailSettings(settings).setMailTls(true);
    registry->addFromSettings(settings);
    deliver(1);
    ASSERT_TRUE(waitUntil([&] { return silent.accepted() == 1; }));
    registry->deliver({{kId + 1, {}}}, frame(tick += 1000));
    EXPECT_TRUE(waitUntil([&] { return silent.accepted() == 2; }));
}

TEST_F(SendingTest, PeopleHearOnceOfAnEMailThatWaits) {
    context.sendTimes.betweenAttempts = Milliseconds(10);
    start(toPort(DestinationKinds::sendMail, 1));
    deliver(1);
    ASSERT_TRUE(waitUntil([] { return !told().isEmpty(); }));
    LossList::all().noteShown(0);
    LossList::all().noteRead();
    EXPECT_FALSE(waitUntil([] { return !told().isEmpty(); }, Milliseconds(300)));
    deliver(1);
    EXPECT_TRUE(waitUntil([] { return !told().isEmpty(); })) << "of the next one, too";
}

TEST_F(SendingTest, AnEMailThatWaitsIsLostWithItsDestination) {
    start(toPort(DestinationKinds::sendMail, 1));
    deliver(1);
    ASSERT_TRUE(waitUntil([] { return !told().isEmpty(); }));
    registry->remove(kId);
    const RealServer server(u"mail_server.py"_s, {u"cam"_s, u"secret"_s});
    registry->addFromSettings(toPort(DestinationKinds::sendMail, server.port()));
    deliver(1);
    ASSERT_TRUE(waitUntil([&] { return !server.files(u"1"_s).isEmpty(); }));
    EXPECT_TRUE(waitUntil([] { return told().value(0).startsWith(u"From "_s); }));
}

TEST_F(SendingTest, ASuccessEndsTheFailuresOfAnEarlierRun) {
    const String source = u"Yard"_s, mail = u"E-mail"_s;
    SendingWatch({}).report({SendResult::Outcome::Refused, u"No."_s}, source, mail);
    SendingWatch({}).report({SendResult::Outcome::Sent}, source, mail);
    EXPECT_TRUE(told().value(0).startsWith(u"From "_s)) << told().value(0).toStdString();
}

TEST_F(SendingTest, AMailCarriesThePicturesOfTheArchive) {
    RealServer server(u"mail_server.py"_s, {u"cam"_s, u"secret"_s});
    DestinationSettings settings = toPort(DestinationKinds::sendMail, server.port());
    MailSettings(settings).setMailPictures(3);
    start(settings);
    deliver(3);
    ASSERT_TRUE(waitUntil([&] { return server.files(u"1"_s).size() == 5; }));
    deliver(1);
    const StringList files = server.files(u"1"_s);
    for (int i = 0; i < 3; ++i) EXPECT_EQ(server.file(u"1/"_s + files[i]), archivedPicture(i));
    EXPECT_EQ(toString(server.file(u"1/subject"_s)), u"Движение"_s);
    EXPECT_FALSE(files[0].contains(u':'));
    EXPECT_TRUE(server.files(u"2"_s).isEmpty());

    settings = DestinationSettings(settings.clone());
    MailSettings(settings).setMailPictures(1);
    registry->find(kId)->setSettings(settings, false);
    deliver(1);
    EXPECT_TRUE(waitUntil([&] { return server.files(u"2"_s).size() == 4; }))
        << "the one that waited, and the new one";
}

/// "Nothing has moved" must not leave with the pictures of a visitor, who must not be lost, either.
TEST_F(SendingTest, PicturesLeaveInTheWordsOfTheirTime) {
    const RealServer server(u"mail_server.py"_s, {u"cam"_s, u"secret"_s});
    Line line(server.port());
    context.sendTimes.betweenAttempts = Milliseconds(10);
    DestinationSettings settings = toPort(DestinationKinds::sendMail, line.port());
    MailSettings(settings).setMailPictures(3);
    start(settings);
    deliver(2);
    settings = DestinationSettings(settings.clone());
    MailSettings(settings).setMailSubject(u"Тихо"_s);
    MailSettings(settings).setMailText(u"Никого"_s);
    registry->find(kId)->setSettings(settings, false);
    AddressedFrame late = motionFrame(Motion::Started, {}, 1);  // from before that
    late.motion.isMoving = true;
    handOver(*registry, late);
    ASSERT_TRUE(waitUntil([] { return !told().isEmpty(); })) << "it waits for the connection";
    line.isCut = false;
    ASSERT_TRUE(waitUntil([&] { return server.files(u"1"_s).size() == 4; }));
    deliver(3);
    ASSERT_TRUE(waitUntil([&] { return server.files(u"2"_s).size() == 5; }));
    const struct {
        String folder, subject, text;
        int firstPicture;
    } eMails[] = {{u"1/"_s, u"Движение"_s, u"Смотри"_s, 0}, {u"2/"_s, u"Тихо"_s, u"Никого"_s, 2}};
    for (const auto& [folder, subject, text, firstPicture] : eMails) {
        EXPECT_EQ(toString(server.file(folder + u"subject"_s)), subject);
        EXPECT_EQ(toString(server.file(folder + u"text"_s)).trimmed(), text);
        EXPECT_EQ(server.file(folder + server.files(folder)[0]), archivedPicture(firstPicture));
    }
}

TEST_F(SendingTest, AServerThatTakesNoLargeEMailsGetsFewerPictures) {
    const auto answers = [](const char* toContent) {
        return ScriptedPeer::Script{send("220 a\r\n"),   expect("EHLO"),    send("250 a\r\n"),
                                    expect("AUTH"),      send("235 a\r\n"), expect("\r\n"),
                                    send("235 a\r\n"),   expect("\r\n"),    send("235 a\r\n"),
                                    expect("MAIL"),      send("250 a\r\n"), expect("RCPT"),
                                    send("250 a\r\n"),   expect("DATA"),    send("354 a\r\n"),
                                    expect("\r\n.\r\n"), send(toContent),   hold()};
    };
    for (const char* refusal : {"552 too large\r\n", "552-5.2.2 no\r\n552 5.2.2 room\r\n",
                                "554 5.2.2 no room\r\n", "554 5.3.4 Message too big\r\n"}) {
        SCOPED_TRACE(refusal);
        const ScriptedPeer peer({answers(refusal), answers("250 a\r\n")});
        DestinationSettings settings = toPort(DestinationKinds::sendMail, peer.port());
        MailSettings(settings).setMailPictures(3);
        start(settings);
        deliver(3);
        ASSERT_TRUE(waitUntil([&] { return peer.received(1).contains("QUIT"); }));
        EXPECT_EQ(peer.received(0).count("filename="), 3);
        EXPECT_EQ(peer.received(1).count("filename="), 2);
        EXPECT_EQ(told(), StringList());
    }
}

TEST_F(SendingTest, ThePicturesOfAMotionDoNotWaitForTheNextOne) {
    RealServer server(u"mail_server.py"_s, {u"cam"_s, u"secret"_s});
    DestinationSettings settings = toPort(DestinationKinds::sendMail, server.port());
    MailSettings(settings).setMailPictures(9);
    start(settings);
    deliver(2);
    EXPECT_FALSE(waitUntil([&] { return !server.files(u"1"_s).isEmpty(); }, Milliseconds(500)))
        << "pictures taken at intervals wait for their number";
    for (const Motion motion : {Motion::Started, Motion::Continuing, Motion::Ended}) {
        AddressedFrame next = motionFrame(motion, {}, tick += 1000);
        next.motion.isMoving = motion == Motion::Started;
        deliver(next);
    }
    ASSERT_TRUE(waitUntil([&] { return server.files(u"1"_s).size() > 2; }));
    EXPECT_EQ(server.files(u"1"_s).filter(u".jpg"_s).size(), 5);
    EXPECT_TRUE(server.files(u"2"_s).isEmpty());
}

TEST_F(SendingTest, PicturesReachAnFtpServer) {
    RealServer server(u"ftp_server.py"_s, {u"cam"_s, u"secret"_s});
    DestinationSettings settings = toPort(DestinationKinds::uploadFtp, server.port());
    settings.setPath(u"ftp://cam:s%65cret@"_s + settings.path());
    UploadSettings(settings).setFtpLogin({});
    start(settings);
    deliver(1);
    ASSERT_TRUE(waitUntil([&] { return server.files({}).size() == 1; }));
    EXPECT_TRUE(waitUntil([&] { return server.file(server.files({})[0]) == archivedPicture(0); }));
}

TEST_F(SendingTest, PicturesReachAWebServer) {
    RealServer server(u"web_server.py"_s);
    DestinationSettings settings = toPort(DestinationKinds::uploadHttp, server.port());
    UploadSettings(settings).setHttpFile(u"yard"_s);
    start(settings);
    deliver(1);
    ASSERT_TRUE(waitUntil([&] { return server.files(u"1"_s).size() == 4; }));
    EXPECT_EQ(server.file(u"1/image"_s), archivedPicture(0));
    EXPECT_EQ(server.file(u"1/image.name"_s), "picture.jpg") << "four letters are no name";
    EXPECT_EQ(server.file(u"1/login"_s) + server.file(u"1/password"_s), "camsecret");
}

TEST_F(SendingTest, PicturesLeaveThoughTheDiskIsFull) {
    ArchiveSpace::setReserveMb(UINT32_MAX);
    for (const auto& [kind, script, arguments, folder] : waysToSend()) {
        const RealServer server(script, arguments);
        start(toPort(kind, server.port()));
        handOver(*registry, frame(tick += 1000));
        EXPECT_TRUE(waitUntil([&] { return !server.files(folder).isEmpty(); }))
            << kind().toStdString();
    }
    EXPECT_EQ(archived(), StringList());
}

TEST_F(SendingTest, ADamagedPictureIsNoTroubleWithTheServer) {
    const RealServer server(u"web_server.py"_s);
    start(toPort(DestinationKinds::uploadHttp, server.port()));
    AddressedFrame damaged = frame(tick += 1000);
    const ByteString whole = Jpeg::encode(damaged.image(), 90);
    damaged.picture = Picture::fromJpeg(whole.left(whole.size() - 20));
    ASSERT_TRUE(damaged.isValid());
    handOver(*registry, damaged);
    ASSERT_TRUE(waitUntil([&] { return damaged.picture->isBroken(); }));
    deliver(1);
    EXPECT_TRUE(waitUntil([&] { return !server.files(u"1"_s).isEmpty(); }));
    EXPECT_EQ(told(), StringList());
}

/// Accepts an e-mail, but confirms it only when the test allows it.
class HesitantMailServer {
public:
    int port() const { return server_.port(); }
    bool hasMail() const { return hasMail_; }
    bool hasFinished() const { return hasFinished_; }
    std::atomic<bool> mayAnswer{false};

private:
    void serve(LoopbackConnection& peer) {
        for (const char* answer : {"220", "250", "334", "334", "235", "250", "250"}) {
            peer.send(ByteString(answer) + " a\r\n");
            peer.receiveUntil("\r\n");
        }
        peer.send("354 a\r\n");
        peer.receiveUntil("\r\n.\r\n");
        hasMail_ = true;
        while (!mayAnswer)
            if (!peer.pause(Milliseconds(10))) return;
        peer.send("250 a\r\n");
        hasFinished_ = peer.receiveUntil("\r\n") == "QUIT\r\n";
    }

    std::atomic<bool> hasMail_{false}, hasFinished_{false};
    LoopbackServer server_{[this](LoopbackConnection& peer) { serve(peer); }};
};

TEST_F(SendingTest, AMailUnderWayMayFinishWhenItsDestinationEnds) {
    context.sendTimes.mailFarewell = std::chrono::seconds(2);
    for (const bool answers : {true, false}) {
        HesitantMailServer server;
        start(toPort(DestinationKinds::sendMail, server.port()));
        deliver(1);
        ASSERT_TRUE(waitUntil([&] { return server.hasMail(); }));
        const std::int64_t begin = tickMs();
        const std::shared_ptr<LiveObject> destination = registry->find(kId);
        destination->requestStop();
        EXPECT_FALSE(destination->waitEnd(Milliseconds(300)));
        server.mayAnswer = answers;
        EXPECT_TRUE(destination->waitEnd(std::chrono::minutes(1)));
        EXPECT_LT(tickMs() - begin, 3000);
        EXPECT_EQ(waitUntil([&] { return server.hasFinished(); }, Milliseconds(200)), answers);
        EXPECT_EQ(told().isEmpty(), answers) << "people read it after the next start";
    }
}

TEST_F(SendingTest, AMailUnderWayHasTimeWhileThisInstanceRests) {
    context.sendTimes.mailFarewell = Milliseconds(100);
    for (const bool endsFirst : {false, true}) {
        HesitantMailServer server;
        start(toPort(DestinationKinds::sendMail, server.port()));
        deliver(1);
        ASSERT_TRUE(waitUntil([&] { return server.hasMail(); }));
        context.mailQueue->setResting(true);
        const std::shared_ptr<LiveObject> destination = registry->find(kId);
        destination->requestStop();
        EXPECT_FALSE(destination->waitEnd(Milliseconds(500)));
        if (endsFirst)
            context.mailQueue->endFarewells();
        else
            server.mayAnswer = true;
        EXPECT_TRUE(destination->waitEnd(std::chrono::minutes(1)));
        EXPECT_EQ(waitUntil([&] { return server.hasFinished(); }, Milliseconds(200)), !endsFirst);
        EXPECT_EQ(told().isEmpty(), !endsFirst);
    }
}

TEST_F(SendingTest, AFailedEMailWaitsForItsServerWhileThisInstanceRests) {
    const RealServer server(u"mail_server.py"_s, {u"cam"_s, u"secret"_s});
    Line line(server.port());
    context.sendTimes.betweenAttempts = Milliseconds(10);
    start(toPort(DestinationKinds::sendMail, line.port()));
    context.mailQueue->setResting(true);
    deliver(1);
    const std::shared_ptr<LiveObject> destination = registry->find(kId);
    destination->requestStop();
    ASSERT_TRUE(waitUntil([&] { return line.failures > 2; }));
    line.isCut = false;
    EXPECT_TRUE(destination->waitEnd(std::chrono::minutes(1)));
    EXPECT_FALSE(server.files(u"1"_s).isEmpty());
    EXPECT_EQ(told(), StringList()) << "nothing was lost";
}

TEST_F(SendingTest, TheEndSendsThePicturesThatHaveBeenCollected) {
    const RealServer server(u"mail_server.py"_s, {u"cam"_s, u"secret"_s});
    DestinationSettings settings = toPort(DestinationKinds::sendMail, server.port());
    MailSettings(settings).setMailPictures(3);
    start(settings);
    deliver(2);
    const std::shared_ptr<LiveObject> destination = registry->find(kId);
    destination->requestStop();
    EXPECT_TRUE(destination->waitEnd(std::chrono::minutes(1)));
    EXPECT_EQ(server.files(u"1"_s).filter(u".jpg"_s).size(), 2);
}

TEST_F(SendingTest, TheEndTriesAFailedEMailOnceMore) {
    const RealServer server(u"mail_server.py"_s, {u"cam"_s, u"secret"_s});
    Line line(server.port());
    context.sendTimes.betweenAttempts = std::chrono::minutes(10);
    start(toPort(DestinationKinds::sendMail, line.port()));
    deliver(1);
    ASSERT_TRUE(waitUntil([] { return !told().isEmpty(); }));
    line.isCut = false;
    const std::shared_ptr<LiveObject> destination = registry->find(kId);
    destination->requestStop();
    EXPECT_TRUE(destination->waitEnd(std::chrono::minutes(1)));
    EXPECT_FALSE(server.files(u"1"_s).isEmpty());
    EXPECT_EQ(told(), StringList());
}

TEST_F(SendingTest, ARefusedLoginIsNotRepeatedAtOnce) {
    ScriptedPeer peer({{send("220 a\r\n"), expect("USER"), send("331 a\r\n"), expect("PASS"),
                        send("530 no\r\n"), hold()}});
    const DestinationSettings settings = toPort(DestinationKinds::uploadFtp, peer.port());
    start(settings);
    DestinationSettings other(settings.clone());
    other.setId(kId + 1);
    registry->addFromSettings(other);
    deliver(1);
    ASSERT_TRUE(waitUntil([&] { return !told().isEmpty(); }));
    deliver(1);
    EXPECT_FALSE(waitUntil([&] { return peer.connections() > 1; }, Milliseconds(100)));
    registry->deliver({{kId + 1, {}}}, frame(tick += 1000));
    EXPECT_TRUE(waitUntil([&] { return peer.connections() == 2; })) << "the server was only full";

    registry->find(kId)->setSettings(settings, false);
    deliver(1);
    EXPECT_TRUE(waitUntil([&] { return peer.connections() == 3; })) << "its settings changed";
}

}  // namespace
}  // namespace vardex

#include "destination_test.h"
#include "destinations/sms_queue.h"
#include "destinations/sms_transports.h"
#include "net/url.h"
#include "runtime/paths.h"
#include "support/no_new_threads.h"
#include "support/real_server.h"
#include "support/scripted_peer.h"
#include "support/test_certificates.h"
#include "texts/sending_texts.h"
#include "texts/sms_settings.h"

namespace vardex {
namespace {

using Outcome = SendResult::Outcome;

constexpr std::int64_t kMinute = 60'000, kHour = 60 * kMinute;

SmsQueueSettings limits(int perHour, int perDay) {
    SmsQueueSettings settings;
    settings.ensureDefault();
    settings.setPerHour(perHour);
    settings.setPerDay(perDay);
    return settings;
}

TEST(SmsLimits, CountAnHourAndTwelve) {
    SmsLimits sms;
    sms.set(3, 4);
    std::int64_t tick = 1000;
    for (int left = 3; left > 0; --left) {
        EXPECT_EQ(sms.left(tick), left);
        sms.count(tick++);
    }
    EXPECT_EQ(sms.left(tick), 0);
    EXPECT_EQ(sms.left(999 + kHour), 0);
    EXPECT_EQ(sms.left(1000 + kHour), 1) << "the fourth of the day";
    sms.count(1000 + kHour);
    EXPECT_EQ(sms.left(11 * kHour), 0);
    EXPECT_EQ(sms.left(1000 + 12 * kHour), 3);
    sms.set(0, 4);
    EXPECT_EQ(sms.left(40 * kHour), 0);
}

TEST(SmsLimits, SurviveARestart) {
    const DateTime now = DateTime::parse(u"2026-05-05 12:00:00"_s);
    SmsLimits before;
    before.set(3, 16);
    for (int i = 0; i < 3; ++i) before.count(kHour);
    SmsQueueSettings settings = limits(3, 16);
    before.store(settings, now, kHour + 10 * kMinute);
    EXPECT_EQ(settings.hourStart().format(), u"2026-05-05 11:50:00"_s);

    const auto leftAfter = [&](int minutes, std::int64_t later) {
        SmsLimits after;
        after.set(3, 16);
        after.restore(settings, now.addSeconds(minutes * 60), 5);
        return after.left(5 + later);
    };
    EXPECT_EQ(leftAfter(20, 0), 0);
    EXPECT_EQ(leftAfter(20, 30 * kMinute), 3);
    EXPECT_EQ(leftAfter(60, 0), 3);
}

/// Operators whose gateways are on loopback.
class SmsTest : public testing::Test {
protected:
    static void writeOperators(const String& xml) {
        FileTools::writeFile(Paths::inData(u"tables/operators.xml"_s),
                             toByteString(u"<Operators>"_s + xml + u"</Operators>"_s));
    }
    ~SmsTest() override { FileTools::remove(Paths::inData(u"tables/operators.xml"_s)); }

    static Sms smsBy(const String& operatorName) {
        Sms sms;
        sms.operatorName = operatorName;
        sms.recipient = u"+7 (903) 123-45-67"_s;
        sms.message = u"Motion\nin the yard"_s;
        return sms;
    }
};

TEST_F(SmsTest, AnOperatorIsFoundByNameAndPrefix) {
    writeOperators(
        uR"(
        <Country name="Russia" code="+7">
            <Operator name="One" prefixes="903 905" cut="2"><Mail suffix="@a" server="a"/></Operator>
            <Operator name="one" prefixes="903"><Mail suffix="@b" server="b"/></Operator>
            <Operator name="Any"><Line host="c" port="5"/></Operator>
        </Country>
        <Country name="Finland" code="+358"><Operator name="Any" prefixes="40"/></Country>)"_s);
    const SmsOperatorTable table;
    EXPECT_EQ(table.find(u"ONE"_s, u"+79051"_s).mail.server, u"a"_s);
    EXPECT_EQ(table.find(u"ONE"_s, u"+79051"_s).cutLength, 2);
    EXPECT_EQ(table.find(u"One"_s, u"+79031"_s).mail.server, u"b"_s) << "the last one";
    EXPECT_EQ(table.find(u"One"_s, u"+79041"_s).name, u""_s);
    EXPECT_EQ(table.find(u"Any"_s, u"+1"_s).line.port, 5);
    EXPECT_EQ(table.countries(), (StringList{u"Russia"_s, u"Finland"_s}));
    EXPECT_EQ(table.operatorsOf(u"Russia"_s), (StringList{u"Any"_s, u"One"_s, u"one"_s}));
    EXPECT_EQ(table.prefixesOf({}, u"Any"_s), (StringList{u"+35840"_s, u"+7"_s}));
}

TEST_F(SmsTest, TakesTheWayOfItsOperator) {
    ScriptedPeer line({{send("220 a\r\n"), expect("TO 9031234567\r\n"), send("2"), send("50 b\r\n"),
                        expect("FROM me@home.test\r\n"), send("500 who\r\n"),
                        expect("TEXT Motion in the yard.me@home.test\r\n"), send("250 c\r\n"),
                        expect("SEND\r\n"), send("250 d\r\n"), expect("QUIT\r\n"), hangUp()}});
    ScriptedPeer form({{expect("\r\n\r\n"),
                        send("HTTP/1.0 200 OK\r\nSet-Cookie: a=b; path=/\r\n\r\npage"), hangUp()},
                       {expect("n=%2B79031234567&t=Motion+in+the+yard&go=1"),
                        send("HTTP/1.0 200 OK\r\n\r\n<b>No <i>money</i></b>"), hangUp()},
                       {hangUp()}});
    ScriptedPeer mail(
        {{send("220 a\r\n"), expect("EHLO home.test\r\n"), send("250 a\r\n"),
          expect("MAIL FROM:<me@home.test>\r\n"), send("250 a\r\n"),
          expect("RCPT TO:<sms.+79031234567@mail.test>\r\n"), send("250 a\r\n"), expect("DATA\r\n"),
          send("354 a\r\n"), expect("\r\n\r\nMotion in the yard\r\n.\r\n"), send("250 a\r\n"),
          expect("QUIT\r\n"), hangUp()}});
    writeOperators(
        uR"(<Country name="Russia" code="+7">
        <Operator name="Line" cut="2"><Line host="127.0.0.1" port="%1"/></Operator>
        <Operator name="Form"><Form url="http://127.0.0.1:%2/" numberField="n" messageField="t"
            extra="go=1" success="Thanks" errorStart="&lt;i>" errorEnd="&lt;/I>"/></Operator>
        <Operator name="Mail"><Mail prefix="sms." suffix="@mail.test" server="127.0.0.1"
            port="%3"/></Operator>
        <Operator name="None"/></Country>)"_s.arg(line.port())
            .arg(form.port())
            .arg(mail.port()));

    Sms byLine = smsBy(u"Line"_s);
    byLine.email = u"me@home.test"_s;
    EXPECT_TRUE(SmsSender::send(byLine, {}, hundredths()).isSent());
    EXPECT_EQ(line.missed(), "");

    Sms byMail = smsBy(u"Mail"_s);
    byMail.email = u"me@home.test"_s;
    EXPECT_TRUE(SmsSender::send(byMail, {}, hundredths()).isSent());
    EXPECT_EQ(mail.missed(), "");

    const SendResult refused = SmsSender::send(smsBy(u"Form"_s), {}, hundredths());
    EXPECT_EQ(refused.outcome, Outcome::Refused);
    EXPECT_TRUE(refused.text.endsWith(u"money"_s)) << refused.text.toStdString();
    EXPECT_TRUE(form.received(1).contains("Cookie: a=b\r\n"));
    EXPECT_EQ(SmsSender::send(smsBy(u"Form"_s), {}, hundredths()).outcome, Outcome::Unreachable);

    EXPECT_TRUE(SmsSender::send(smsBy(u"None"_s), {}).text.contains(u"through None"_s));
    Sms shortNumber = smsBy(u"Line"_s);
    shortNumber.recipient = u"(+7) 12-34-5"_s;
    EXPECT_EQ(SmsSender::send(shortNumber, {}).outcome, Outcome::Incomplete);
}

TEST_F(SmsTest, AnAccountIsOnlySaidToWhomItBelongs) {
    const TestCertificates certificates;
    const auto [certificate, key] = certificates.issue(u"127.0.0.1"_s);
    const auto answer = [](const ByteString& text) {
        return ScriptedPeer::Script{expect("request"), expect("request"),
                                    send("HTTP/1.0 200 OK\r\n\r\n" + text), hangUp()};
    };
    ScriptedPeer peer(
        {answer("<?xml version=\"1.0\"?><response><result><id> 42 </id></result>"
                "</response>"),
         answer("<response><result><error>secret?</error></result></response>"),
         answer("<body><result><status><code>200</code></status></result></body>"),
         answer("%3Cbody%3E%3Cfault%3E%3Cstatus%3E%3Ccode%3E500%3C/code%3E%3C/status%3E"
                "%3C/fault%3E%3C/body%3E")},
        {.certificate = certificate, .key = key});
    const String address = u"https://127.0.0.1:%1/"_s.arg(peer.port());
    const SmsTransports::Account account{u"<me>"_s, u"secret"_s, u"7"_s};
    const SmsText text{u"+79031234567"_s, u"Жук"_s, {}};
    using namespace SmsTransports;
    EXPECT_EQ(byGateway(address, account, text, {}, {}).text, u"42"_s);
    const ByteString request = UrlTools::percentDecode(peer.received(0));
    EXPECT_TRUE(request.contains("<login>&lt;me&gt;</login>")) << request.toStdString();
    EXPECT_TRUE(request.contains("<text>04160443043A</text><unicode>1</unicode>"));
    EXPECT_TRUE(byGateway(address, account, text, {}, {}).text.endsWith(u"***?"_s));

    const SmsOperatorRecord::Service service{address, u"me"_s, u"secret"_s};
    EXPECT_TRUE(byWebService(service, text, {}, {}).isSent());
    EXPECT_EQ(byWebService(service, text, {}, {}).outcome, Outcome::Refused);
    const String open = String(address).replace(u"https"_s, u"http"_s);
    EXPECT_EQ(byGateway(open, account, text, {}, {}).outcome, Outcome::Incomplete);
    EXPECT_EQ(byWebService({open, {}, {}}, text, {}, {}).outcome, Outcome::Incomplete);
    EXPECT_EQ(peer.connections(), 4);
    const LoopbackServer unencrypted([](LoopbackConnection& gateway) {
        gateway.receive(), gateway.send("HTTP/1.0 400 No\r\n");
    });
    EXPECT_EQ(
        byGateway(u"https://127.0.0.1:%1/"_s.arg(unencrypted.port()), account, text, {}, {}).text,
        SendingTexts::notEncrypted(u"127.0.0.1"_s));
    const String otherName = String(address).replace(u"127.0.0.1"_s, u"localhost"_s);
    EXPECT_TRUE(byGateway(otherName, account, text, {}, {}).text.contains(u"is not trusted"_s));
}

TEST_F(SmsTest, NoServerKeepsTheProgramFromEnding) {
    const auto silent = [](LoopbackConnection& peer) { peer.pause(std::chrono::hours(1)); };
    const auto slow = [](LoopbackConnection& peer) {
        while (peer.send("2") && peer.pause(Milliseconds(20))) {
        }
    };
    for (const LoopbackServer::Handler& serve :
         {LoopbackServer::Handler(silent), LoopbackServer::Handler(slow)}) {
        LoopbackServer server(serve);
        writeOperators(
            uR"(<Country><Operator name="Line"><Line host="127.0.0.1" port="%1"/>
            </Operator><Operator name="Form"><Form url="http://127.0.0.1:%1/" numberField="n"
            messageField="t"/></Operator></Country>)"_s.arg(server.port()));
        for (const String& way : {u"Line"_s, u"Form"_s}) {
            const int before = server.accepted();
            LossList::all().keepIn(nullptr);
            SendTimes times;
            times.mailFarewell = Milliseconds(100);
            SmsQueue queue(times);
            queue.applySettings(limits(3, 16));
            queue.push(smsBy(way), u"Yard"_s, u"Phone"_s);
            ASSERT_TRUE(waitUntil([&] { return server.accepted() > before; }));
            const std::int64_t begin = tickMs();
            queue.finish();
            EXPECT_TRUE(Background::drain(kDeadline));
            EXPECT_LT(tickMs() - begin, 2000) << way.toStdString();
            EXPECT_NE(LossList::all().text(), String()) << way.toStdString();
        }
    }
}

TEST_F(SmsTest, ThoseOfTheLastAlarmStillLeaveWhenTheProgramEnds) {
    const ScriptedPeer peer({{send("220 a\r\n"), expect("TO"), think(Milliseconds(200)),
                              send("250 a\r\n"), expect("TEXT"), send("250 a\r\n"), expect("SEND"),
                              send("250 a\r\n"), expect("QUIT"), hangUp()}});
    writeOperators(
        uR"(<Country><Operator name="Line"><Line host="127.0.0.1" port="%1"/></Operator>
        </Country>)"_s.arg(peer.port()));
    LossList::all().keepIn(nullptr);
    SendTimes times;
    times.betweenSms = Milliseconds(10);
    SmsQueue queue(times);
    queue.applySettings(limits(3, 16));
    for (int i = 0; i < 2; ++i) queue.push(smsBy(u"Line"_s), u"Yard"_s, u"Phone"_s);
    ASSERT_TRUE(waitUntil([&] { return peer.connections() == 1; }));
    queue.finish();
    EXPECT_TRUE(Background::drain(kDeadline));
    EXPECT_TRUE(peer.received(1).contains("SEND"));
    EXPECT_EQ(LossList::all().text(), String());
}

TEST_F(SmsTest, ALostOneIsNotForgottenWhenTheNextOneArrives) {
    ScriptedPeer peer({{send("421 busy\r\n"), hold()},
                       {send("220 a\r\n"), expect("TO"), send("250 a\r\n"), expect("TEXT"),
                        send("250 a\r\n"), expect("SEND"), send("250 a\r\n"), hold()}});
    writeOperators(
        uR"(<Country><Operator name="Line"><Line host="127.0.0.1" port="%1"/></Operator>
        </Country>)"_s.arg(peer.port()));
    SmsQueue queue(hundredths());
    queue.applySettings(limits(3, 16));
    for (int i = 0; i < 2; ++i) queue.push(smsBy(u"Line"_s), u"Yard"_s, u"Phone"_s);
    EXPECT_TRUE(waitUntil([] { return LossList::all().text().startsWith(u"From "_s); }))
        << LossList::all().text().toStdString();
}

TEST_F(SmsTest, LeavesAsSoonAsTheSystemHasAThreadForIt) {
    ScriptedPeer peer({{send("500 busy\r\n"), hold()}});
    writeOperators(
        uR"(<Country><Operator name="Line"><Line host="127.0.0.1" port="%1"/></Operator>
        </Country>)"_s.arg(peer.port()));
    SmsQueue queue(hundredths());
    {
        const NoNewThreads none;
        queue.applySettings(limits(3, 16));
    }
    queue.push(smsBy(u"Line"_s), u"Yard"_s, u"Phone"_s);
    EXPECT_TRUE(waitUntil([&] { return peer.connections() == 1; }));
}

TEST_F(SmsTest, TheFourthWithinAnHourIsNotSent) {
    ScriptedPeer peer({{send("500 busy\r\n"), hold()}});
    writeOperators(
        uR"(<Country><Operator name="Line"><Line host="127.0.0.1" port="%1"/></Operator>
        </Country>)"_s.arg(peer.port()));
    SmsQueueSettings settings = limits(3, 16);
    {
        SmsQueue queue(hundredths());
        queue.applySettings(settings);
        queue.push(Sms(), u"Yard"_s, u"Empty"_s);
        queue.push(smsBy(u"Line"_s), u"Yard"_s, u"Neighbour"_s);
        for (int i = 0; i < 10; ++i) queue.push(smsBy(u"Line"_s), u"Yard"_s, u"Phone"_s);
        EXPECT_TRUE(waitUntil([&] { return peer.connections() == 3; }));
        queue.push(smsBy(u"Line"_s), u"Yard"_s, u"Phone"_s);
        EXPECT_FALSE(waitUntil([&] { return peer.connections() > 3; }, Milliseconds(100)));
        queue.storeState(settings);
    }
    for (const String& name :
         {u"“Yard: Phone”"_s, u"“Yard: Neighbour”"_s, SmsSettingsTexts::phoneMissing()})
        EXPECT_EQ(LossList::all().text().count(name), 1) << name.toStdString();
    SmsQueue next(hundredths());
    next.applySettings(settings);
    next.push(smsBy(u"Line"_s), u"Yard"_s, u"Phone"_s);
    EXPECT_FALSE(waitUntil([&] { return peer.connections() > 3; }, Milliseconds(100)));
}

}  // namespace
}  // namespace vardex

#include <gtest/gtest.h>

#include "net/local_network.h"
#include "program/prepared_world.h"
#include "program/running_program.h"
#include "runtime/files.h"
#include "support/fake_address_service.h"
#include "support/fake_network_manager.h"
#include "support/wait_until.h"

namespace vardex {
namespace {

ByteString logOf(const PreparedWorld& world) {
    return FileTools::readFile(RunningProgram::dataFolder(world.folder()) + u"/vardex.log"_s);
}

TEST(Online, RegistersItsAddressAndRemembersThat) {
    FakeAddressService service;
    const PreparedWorld world(
        0, {},
        u"<Interface><IpRegistration enabled='TRUE' login='me' password='secret'/></Interface>"_s);
    FileTools::writeFile(world.folder().filePath(u"services"_s),
                         toByteString(u"dynamicAddress = "_s + service.address()));
    const auto run = [&](auto isDone) {
        RunningProgram program(world.folder());
        EXPECT_TRUE(waitUntil(isDone, std::chrono::seconds(20)));
        EXPECT_GE(program.terminate().count(), 0);
    };
    // Some computers need not ask the service.
    const String address =
        LocalNetwork::addresses(LocalNetwork::Which::PublicOnly).value(0, u"203.0.113.7"_s);
    run([&] { return service.registered().startsWith(address + u':'); });
    run([&] { return logOf(world).count("reaches this computer") == 2; });
    EXPECT_EQ(service.requests().filter(u"POST"_s).size(), 1);
    EXPECT_FALSE(logOf(world).contains("secret"));
}

TEST(Online, DialsWhatTheSystemKnows) {
    FakeNetworkManager system({{u"Old"_s, u"gsm"_s, 24}, {u"Stick"_s}});
    const PreparedWorld world(
        0, {},
        u"<Interface><DialUp keepConnected='TRUE'><Connection name='Old'/>"
        u"<Connection name='Stick' login='me' password='secret'/></DialUp></Interface>"_s);
    qputenv("DBUS_SYSTEM_BUS_ADDRESS", toByteString(system.busAddress()));
    RunningProgram program(world.folder());
    qunsetenv("DBUS_SYSTEM_BUS_ADDRESS");
    EXPECT_TRUE(waitUntil([&] { return !system.lines().isEmpty(); }, std::chrono::seconds(20)));
    EXPECT_EQ(system.history(),
              (StringList{u"dial Old stored hidden"_s, u"dial Stick me secret"_s}));
    EXPECT_GE(program.terminate().count(), 0);
    EXPECT_EQ(system.lines(), StringList{u"Stick"_s}) << "it is to stay";
    EXPECT_FALSE(logOf(world).contains("secret"));
}

}  // namespace
}  // namespace vardex

#include <gtest/gtest.h>

#include "app/game/HomeServer.h"
#include "app/game/Languages.h"
#include "app/game/LobbyAddress.h"
#include "framework/net/SocketException.h"
#include "tests/framework/core/stream/TempFolder.h"

namespace Quen {
namespace {

// Two servers would write into the same file, and neither would know what is there.
TEST(HomeServer, HasItsPlayersAlone) {
    const TempFolder folder;
    const HomeServer::Settings settings{.Folder = folder.Path()};
    {
        const HomeServer first(settings);
        EXPECT_THROW(const HomeServer second(settings), Varnis::IO::FileInUseException);
    }
    const HomeServer next(settings);
}

// Whoever has a firewall lets others in at these ports once, for all later starts.
TEST(HomeServer, InvitesOthersToPortsInARow) {
    const TempFolder folder;
    std::optional<HomeServer> home;
    for (std::uint16_t port = 20000; !home; port += 3) {
        try {
            home.emplace(HomeServer::Settings{.Folder = folder.Path(), .Address = "0.0.0.0", .Port = port});
        } catch (const Varnis::Net::SocketException&) {  // another program has one of them
        }
    }
    const int first = home->Server().GatePort();
    EXPECT_EQ(home->Server().GamePort(), first + 1);
    EXPECT_EQ(home->Server().BattlePort(), first + 2);
    const std::string invitation = home->TellHowToVisit("play", *Languages::TextsOf("zh_cn"));
    for (int port = first; port < first + 3; ++port)
        EXPECT_TRUE(invitation.find(std::to_string(port)) != std::string::npos) << invitation;
}

// At the next ports, too, the player has to hear why everybody begins anew.
TEST(HomeServer, KnowsOfBrokenPlayersWhenItsFirstPortsAreTaken) {
    const TempFolder others, own;
    HomeServer other({.Folder = others.Path()});
    own.Write("players", "what a bad disk has left");
    const std::uint16_t taken = other.Server().GatePort();
    HomeServer home({.Folder = own.Path(), .Port = taken}, taken);
    home.Server().WithPlayers([&](const Gate::Server::Players& players) {
        EXPECT_EQ(players.BrokenFile(), own / "players.broken1");
    });
}

// The message for a wrong address names one that can be typed just like that.
TEST(LobbyAddress, IsRefusedWithOneThatWorks) {
    const std::string own = LobbyAddress::InNetwork();
    EXPECT_EQ(LobbyAddress::OfHost(own), own);
    EXPECT_EQ(LobbyAddress::OfHost("0.0.0.0"), "0.0.0.0");
    EXPECT_EQ(LobbyAddress::OfGuest("192.168.1.7:9200"), "192.168.1.7:9200");
    EXPECT_EQ(LobbyAddress::OfGuest("anns-computer.local:9200"), "anns-computer.local:9200");
    const auto reasonOf = [](auto read, const std::string& typed) -> std::string {
        try {
            read(typed);
        } catch (const Varnis::ArgumentException& error) {
            return error.what();
        }
        return "";
    };
    for (const char* const typed : {"", "nonsense", "8.8.8.8", "192.168.1.7:9200"})
        EXPECT_TRUE(reasonOf(LobbyAddress::OfHost, typed).ends_with("--address " + own)) << typed;
    for (const char* const typed : {"", "192.168.1.7", "192.168.1.7:", ":9200", "a:b", "a:99999", "a b:9200"})
        EXPECT_TRUE(reasonOf(LobbyAddress::OfGuest, typed).ends_with("--server 192.168.1.7:9200")) << typed;
}

}  // namespace
}  // namespace Quen

#include <gtest/gtest.h>

#include "app/game/HomeServer.h"
#include "app/game/LobbyAddress.h"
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

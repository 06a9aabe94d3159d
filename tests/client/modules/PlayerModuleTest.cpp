#include "client/modules/PlayerModule.h"
#include "gate/server/Flags.h"
#include "gate/server/Lobby.h"
#include "tests/client/modules/EveryCall.h"

using namespace Varnis;

namespace Kavra::Client {
namespace {

class PlayerModuleThreads : public LobbyFixture {
protected:
    Text Redeem(KavraClient& client, const char* key) { return Result(client.PlayerModule->CDKeyReq(key)); }

    KavraClient& ann_ = Join("ann");
};

TEST_F(PlayerModuleThreads, CodesBringGiftsOnce) {
    constexpr std::int32_t gift = 2012;
    EXPECT_EQ(Redeem(ann_, ""), "-1");
    EXPECT_EQ(ann_.PlayerModule->last_CLCDKeyReq->Key, Text()) << "nobody was asked";
    EXPECT_EQ(Redeem(ann_, "hop?"), "1002");
    EXPECT_EQ(Redeem(ann_, "HOPHOP"), "0");
    EXPECT_EQ(Redeem(ann_, "HOPHOP"), "1001");
    EXPECT_EQ(Redeem(ann_, "SPLASH"), "1004") << "of the same kind";
    EXPECT_EQ(Redeem(Join("bea"), " hophop "), "0");
    WithPlayer(ann_,
               [&](Gate::Server::Player& player) { EXPECT_EQ(Gate::Server::Bags::Count(player, gift), 1); });
}

TEST_F(PlayerModuleThreads, TheFirstHundredGetAnEarlyBird) {
    WithPlayer(ann_, [](Gate::Server::Player& player) {
        Gate::Server::Players& all = player.Lobby().Players;
        for (int i = 0; i < 99; ++i)
            Gate::Server::Flags::Set(all.AddRole(all.GetOrAdd("early"), "Early" + std::to_string(i), 1),
                                     "fRedeemed_first", 3);
    });
    EXPECT_EQ(Redeem(ann_, "EARLYBIRD"), "0");
    EXPECT_EQ(Redeem(Join("bea"), "EARLYBIRD"), "1005");
}

TEST_F(PlayerModuleThreads, OnlyThoseInTheGameAreListed) {
    KavraClient& bea = Join("bea");
    Join("cat");
    const auto names = [&](std::int32_t count) {
        std::string text;
        const auto players = Result(ann_.PlayerModule->GetOnlinePlayer(count));
        if (players == nullptr) return std::string("refused");
        for (const auto& player : *players) text += player->RoleName.Str() + " ";
        return text;
    };
    EXPECT_EQ(names(2), "ann bea ");
    bea.Disconnect();
    Until([&] { return names(9) == "ann cat "; });
    EXPECT_EQ(names(-1), "refused");
}

INSTANTIATE_TEST_SUITE_P(
    Player, EveryCallThreads,
    testing::Values(Calls{
        {"GetOnlinePlayer", [](KavraClient& client) { return client.PlayerModule->GetOnlinePlayer(3); }},
        {"CDKeyReq", [](KavraClient& client) { return client.PlayerModule->CDKeyReq("hop?"); }},
    }));

}  // namespace
}  // namespace Kavra::Client

#include <atomic>
#include <future>
#include <gtest/gtest.h>
#include <latch>
#include <memory>
#include <thread>
#include <vector>

#include "framework/rooms/sockets/SocketNetwork.h"
#include "gate/attacks/Attacks.h"
#include "gate/attacks/Racer.h"
#include "gate/attacks/Witness.h"
#include "gate/server/LocalServer.h"
#include "protocol/codec/Serializer.h"
#include "protocol/messages/match/MatchRooms.schema.h"
#include "protocol/messages/team/GameTeams.schema.h"

namespace Gate::Attacks {
namespace {

using namespace Varnis;
using namespace Kavra::Data::Info;

constexpr std::size_t kFriends = 31, kInRoom = 4;
constexpr std::int32_t kRaces = 1;  // the teams for them

Server::LocalServer::Settings Lobby(const DateTime& standsAt) {
    static const auto tables = std::make_shared<Kavra::Data::GameDataManager>(
        MakeRef<Kavra::Gen::Client::Serializer>(), "data", false);
    return {.Lobby = {.Tables = tables, .StandsAt = standsAt}};
}
Target TargetOf(const Server::LocalServer& server) {
    return Target("127.0.0.1:" + std::to_string(server.GatePort()), Rooms::SocketNetwork::Instance());
}

// How long he waits is seen by tools/run attack, which attacks what players have.
TEST(OpenLobby, LetsAnybodyInBesideEachAttack) {
    const Server::LocalServer server(Lobby({}));
    const Target target = TargetOf(server);
    for (const char* const attack : {"nonsense", "bell", "crowd", "friends"}) {
        SCOPED_TRACE(attack);
        Outcome outcome;
        std::atomic<bool> hasRaced = false;
        const auto attacking = std::async(std::launch::async, [&] {
            while (!hasRaced) FindAttack(attack)->Play(target, std::chrono::seconds(1), outcome);
        });
        EXPECT_NO_THROW(EnterRace(target)());
        hasRaced = true;
        attacking.wait();
        EXPECT_GT(outcome.Tries, 0);
        EXPECT_EQ(outcome.Believed, 0);
    }
}

// A party in one house comes at the same moment, and from one address. Whatever the server refuses a crowd of
// strangers, nobody of them misses the race.
TEST(OpenLobby, LetsThirtyOneFriendsIntoOneRace) {
    Server::LocalServer server(Lobby(DateTime(2024, 5, 15, 4)));
    const Target target = TargetOf(server);
    std::vector<std::unique_ptr<Racer>> friends(kFriends);
    // Runs the action for each of them at once.
    const auto together = [&](auto action) {
        std::latch begins(kFriends);
        std::vector<std::jthread> threads;
        for (std::size_t i = 0; i < kFriends; ++i)
            threads.emplace_back([&, i] {
                begins.arrive_and_wait();
                EXPECT_NO_THROW(action(i)) << i;
            });
    };
    together(
        [&](std::size_t i) { friends[i] = std::make_unique<Racer>(target, "friend" + std::to_string(i)); });
    ASSERT_FALSE(HasFailure());

    Text room;
    for (std::size_t i = 0; i < kFriends; ++i) {
        Member& member = friends[i]->Lobby;
        if (i % kInRoom == 0) {
            const auto open = MakeRef<CLCreateGameTeamReq>();
            open->GameTeamTeamplateId = kRaces;
            open->GameMode = GameMode::REST;
            const auto opened = member.Ask<CLCreateGameTeamRsp>(open);
            ASSERT_TRUE(opened->IsSuccess());
            room = opened->GameTeamData->Teamid;
            continue;
        }
        const auto join = MakeRef<CLJoinGameTeamReq>();
        join->GameTeamId = room;
        ASSERT_TRUE(member.Ask<CLJoinGameTeamRsp>(join)->IsSuccess());
        ASSERT_TRUE(member.Ask<CLGameTeamPrepareRsp>(MakeRef<CLGameTeamPrepareReq>())->IsSuccess());
    }
    for (std::size_t i = 0; i < kFriends; i += kInRoom)
        ASSERT_TRUE(
            friends[i]->Lobby.Ask<CLStartMultipleMatchRsp>(MakeRef<CLStartMultipleMatchReq>())->IsSuccess());
    // The last place is for a bot, which comes after a while.
    server.Advance(TimeSpan::FromSeconds(10));

    together([&](std::size_t i) {
        friends[i]->FollowTeam();
        const auto end = std::chrono::steady_clock::now() + std::chrono::seconds(60);
        EXPECT_TRUE(friends[i]->Until(
            end, [&] { return friends[i]->Battle.CurrentRoom()->PlayerCount == kFriends; }));
    });
    for (const auto& one : friends) EXPECT_EQ(one->Race().RoomId, friends[0]->Race().RoomId);
}

}  // namespace
}  // namespace Gate::Attacks

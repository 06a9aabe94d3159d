#include <algorithm>
#include <gtest/gtest.h>
#include <latch>
#include <memory>
#include <thread>
#include <vector>

#include "framework/rooms/sockets/SocketNetwork.h"
#include "gate/attacks/Racer.h"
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

// A party in one house comes to the lobby at the same moment, and from one address. Whatever the server
// refuses a crowd of strangers, nobody of them misses the race.
TEST(ManyFriends, MeetInOneRace) {
    Server::LocalServer server({.Lobby = {.Tables = std::make_shared<Kavra::Data::GameDataManager>(
                                              MakeRef<Kavra::Gen::Client::Serializer>(), "data", false),
                                          .StandsAt = DateTime(2024, 5, 15, 4)}});
    const Target target("127.0.0.1:" + std::to_string(server.GatePort()), Rooms::SocketNetwork::Instance());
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

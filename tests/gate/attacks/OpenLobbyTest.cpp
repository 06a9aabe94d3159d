#include <algorithm>
#include <atomic>
#include <future>
#include <gtest/gtest.h>
#include <latch>
#include <list>
#include <memory>
#include <string>
#include <thread>
#include <vector>

#include "framework/core/base/Exceptions.h"
#include "framework/net/BadWay.h"
#include "framework/rooms/sockets/SocketNetwork.h"
#include "gate/attacks/Attacks.h"
#include "gate/attacks/Racer.h"
#include "gate/attacks/Witness.h"
#include "gate/server/LobbyServer.h"
#include "protocol/codec/Serializer.h"
#include "protocol/messages/match/MatchRooms.schema.h"
#include "protocol/messages/team/GameTeams.schema.h"

namespace Gate::Attacks {
namespace {

using namespace Varnis;
using namespace Kavra::Data::Info;

constexpr std::size_t kFriends = 31, kInRoom = 4;
constexpr std::int32_t kRaces = 1;  // the teams for them

Server::LobbyServer::Settings Lobby(const DateTime& standsAt) {
    static const auto tables = std::make_shared<Kavra::Data::GameDataManager>(
        MakeRef<Kavra::Gen::Client::Serializer>(), "data", false);
    return {.Lobby = {.Tables = tables, .StandsAt = standsAt}};
}
Target TargetOf(const Server::LobbyServer& server, const std::string& address = "127.0.0.1") {
    return Target(address + ":" + std::to_string(server.GatePort()), Rooms::SocketNetwork::Instance());
}

// Whoever is at the rooms already stays there, too. How long they wait is seen by tools/run attack, which
// attacks what players have.
TEST(OpenLobby, LetsAnybodyInBesideEachAttack) {
    const Server::LobbyServer server(Lobby({}));
    const Target target = TargetOf(server);
    for (const char* const attack :
         {"pairs", "nonsense", "bell", "crowd", "returns", "friends", "greetings", "records", "questions"}) {
        SCOPED_TRACE(attack);
        Outcome outcome;
        std::atomic<bool> hasRaced = false;
        Witness atRooms(AskRooms(target, server.BattlePort()));
        const auto attacking = std::async(std::launch::async, [&] {
            while (!hasRaced) FindAttack(attack)->Play(target, std::chrono::seconds(5), outcome);
        });
        EXPECT_NO_THROW(EnterRace(target)());
        hasRaced = true;
        attacking.wait();
        EXPECT_EQ(atRooms.Leave().Failure, "");
        EXPECT_GT(outcome.Tries, 0);
        EXPECT_EQ(outcome.Believed, 0);
    }
}

// His client leaves the first match in the lobby, but not its room.
TEST(OpenLobby, LetsNobodyPlayTwoMatches) {
    Server::LobbyServer server(Lobby(DateTime(2024, 5, 15, 4)));
    const Target target = TargetOf(server);
    const auto race = [&](Racer& racer) {
        const auto waiting = std::async(std::launch::async, [&] { EXPECT_NO_THROW(racer.WaitForRace()); });
        while (waiting.wait_for(std::chrono::milliseconds(20)) != std::future_status::ready)
            server.Advance(TimeSpan::FromSeconds(1));
    };
    const auto isThrownOut = [](Racer& racer, std::chrono::seconds most) {
        try {
            return racer.Until(std::chrono::steady_clock::now() + most, [] { return false; });
        } catch (const IOException&) {
            return true;
        }
    };
    Racer first(target, "ann");
    race(first);
    Racer second(target, "ann");
    race(second);
    EXPECT_TRUE(isThrownOut(first, std::chrono::seconds(20)));
    EXPECT_FALSE(isThrownOut(second, std::chrono::seconds(1)));
}

// A party in one house comes at the same moment, from one address, and over a line on which an answer takes
// 300 ms. Whatever the server refuses a crowd of strangers, nobody of them misses the race.
TEST(OpenLobby, LetsThirtyOneFriendsIntoOneRace) {
    Server::LobbyServer server(Lobby(DateTime(2024, 5, 15, 4)));
    const std::string house = "127.0.0.31";
    std::list<Net::BadWay> line;
    for (const std::uint16_t port : {server.GatePort(), server.GamePort(), server.BattlePort()})
        line.emplace_back(house, "127.0.0.1", port,
                          Net::BadWay::Quality{.Delay = std::chrono::milliseconds(150)});
    const Target target = TargetOf(server, house);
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

    // The leader of each room sees to those who follow him.
    together([&](std::size_t leader) {
        if (leader % kInRoom != 0) return;
        const auto open = MakeRef<CLCreateGameTeamReq>();
        open->GameTeamTeamplateId = kRaces;
        open->GameMode = GameMode::REST;
        const auto opened = friends[leader]->Lobby.Ask<CLCreateGameTeamRsp>(open);
        ASSERT_TRUE(opened->IsSuccess());
        const auto join = MakeRef<CLJoinGameTeamReq>();
        join->GameTeamId = opened->GameTeamData->Teamid;
        for (std::size_t i = leader + 1; i < std::min(leader + kInRoom, kFriends); ++i) {
            Member& member = friends[i]->Lobby;
            ASSERT_TRUE(member.Ask<CLJoinGameTeamRsp>(join)->IsSuccess());
            ASSERT_TRUE(member.Ask<CLGameTeamPrepareRsp>(MakeRef<CLGameTeamPrepareReq>())->IsSuccess());
        }
        const auto start = MakeRef<CLStartMultipleMatchReq>();
        ASSERT_TRUE(friends[leader]->Lobby.Ask<CLStartMultipleMatchRsp>(start)->IsSuccess());
    });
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

#include "client/modules/CharacterModule.h"
#include "client/modules/MatchModule.h"
#include "framework/rooms/client/RoomClient.h"
#include "protocol/messages/race/Seasons.schema.h"
#include "tests/client/modules/MatchFixture.h"

namespace Kavra::Client {
namespace {

using namespace Varnis;

// Goes to the server of battles that the lobby names, and joins a room.
class Racer {
public:
    Racer(KavraClient& client, const Text& server, const Text& token, const Text& room) {
        rooms_.OnRequestFailed = [this](Rooms::RoomError error) { Error = error; };
        const std::string name =
            client.CharacterModule->GetRoleId().Str() + client.GameDataModule->DetsimUUidRandom.Str();
        rooms_.Connect({.ApplicationId = server.Str(), .Server = "127.0.0.1", .Token = token.Str()}, name,
                       [this, room] { rooms_.JoinRoom(room.Str()); });
    }
    int Players() {
        if (rooms_.IsConnected()) rooms_.Service();
        return rooms_.CurrentRoom() == nullptr ? 0 : rooms_.CurrentRoom()->PlayerCount;
    }

    Rooms::RoomError Error{};

private:
    Rooms::RoomClient rooms_;
};

class BattleRoomThreads : public MatchFixture {};

TEST_F(BattleRoomThreads, OnlyThoseOfTheMatchPlay) {
    KavraClient &ann = Join("ann"), &bea = Join("bea"), &cyd = Join("cyd");
    BeginRace({&ann, &bea});
    const Text server = RoomOf(bea)->DetsimAppId, room = RoomOf(bea)->RoomId;

    Rooms::RoomClient creator;
    creator.Connect({.ApplicationId = server.Str(), .Server = "127.0.0.1", .Token = ann.SessionToken().Str()},
                    ann.CharacterModule->GetRoleId().Str(), [&] { creator.CreateRoom(room.Str()); });
    const auto players = [&] {
        creator.Service();
        return creator.CurrentRoom() == nullptr ? 0 : creator.CurrentRoom()->PlayerCount;
    };
    Until([&] { return players() == 1; });
    Racer racer(bea, server, bea.SessionToken(), room);
    Until([&] { return racer.Players() == 2 && players() == 2; });
    Racer watcher(cyd, server, cyd.SessionToken(), room);
    Until([&] { return watcher.Players() == 2; });
    EXPECT_EQ(players(), 2) << "who does not belong to the match looks on";

    Racer thief(bea, server, cyd.SessionToken(), room), stray(cyd, server, cyd.SessionToken(), "no room");
    Until([&] {
        thief.Players(), stray.Players();
        return thief.Error == Rooms::RoomError::Refused && stray.Error == Rooms::RoomError::Refused;
    });
}

// It is the same in a race among people, where the player's place in the battle waits for her.
TEST_F(BattleRoomThreads, WhoLeavesABattleAmongBotsPaysWhetherSheCameBackOrNot) {
    KavraClient& ann = Join("ann");
    const auto points = [&]() -> std::int32_t& {
        std::int32_t* score = nullptr;
        WithPlayer(ann, [&](Gate::Server::Player& player) {
            score = &player.Get<Data::Proto::QuenRaceInfo>().segmentScore;
        });
        return *score;
    };
    Choose(ann, GameMode::RANK);
    for (const bool isBack : {false, true}) {
        points() = 100;
        BeginRace({&ann});
        EXPECT_TRUE(Result(ann.GameDataModule->SetGameMatchRoomState()));
        const Text server = RoomOf(ann)->DetsimAppId, room = RoomOf(ann)->RoomId;
        Rooms::RoomClient battle;
        battle.Connect(
            {.ApplicationId = server.Str(), .Server = "127.0.0.1", .Token = ann.SessionToken().Str()},
            ann.CharacterModule->GetRoleId().Str(), [&] {
                if (isBack) battle.CreateRoom(room.Str());
            });
        Until([&] {
            battle.Service();
            return !isBack || battle.CurrentRoom() != nullptr;
        });
        EXPECT_EQ(Result(ann.MatchModule->C2S_ClientLeaveRoomRequest()), 200);
        EXPECT_EQ(points(), 90);
    }
}

}  // namespace
}  // namespace Kavra::Client

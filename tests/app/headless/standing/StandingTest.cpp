#include "app/core/GameGlobal.h"
#include "app/core/Log.h"
#include "client/modules/CharacterModule.h"
#include "client/modules/GameDataModule.h"
#include "tests/app/headless/Together.h"

namespace Quen {
namespace {

using namespace std::chrono_literals;
using Simulation::EGameplayState;

// A client that races. Bob's courses load slowly, and he loses the connection in the second round. Ann's
// client shows the last round with all that belongs to it; the others show nothing.
void Race(ClientProcess& process) {
    const bool isBob = process.Name == "bob";
    if (isBob)
        process.LoadsLonger = 10s;
    else
        process.ShowsRound = 2;
    process.Client.LookForMatch();
    process.Until([&] {
        const Simulation::Frame* const frame = process.Client.VerifiedFrame();
        if (frame && !isBob && !process.Facts.HasRoom) {
            const auto& room = GameGlobal::Client()->GameDataModule->GameMatchRoom;
            Board::Write(process.Facts.RoomServer, room->DetsimAppId.View());
            Board::Write(process.Facts.Room, room->RoomId.View());
            process.Facts.HasRoom = true;
        }
        if (isBob && frame && frame->RuntimeConfig().RoundCount == 1 &&
            frame->Global().State == EGameplayState::InProgress && frame->fight().StateTime > 5)
            process.Facts.WantsCut = true;
        return process.Client.IsOver();
    });
    process.Facts.TrianglesShown += process.Device->Take().Triangles;
}

// A client that does not belong to the match, and looks on from the moment when Bob was cut.
void LookOn(ClientProcess& process) {
    process.Until([&] { return process.Facts.WasCut.load(); });
    const std::string room = process.Facts.Room.data();
    Varnis::Rooms::RoomClient client(process.Network);
    client.Connect({.ApplicationId = process.Facts.RoomServer.data(),
                    .Server = GameGlobal::Client()->GameHost(),
                    .Token = GameGlobal::Client()->SessionToken().Str()},
                   GameGlobal::Client()->CharacterModule->GetRoleId().Str(),
                   [&] { client.JoinRoom(room, true); });
    process.Until([&] {
        client.Service();
        return client.CurrentRoom() != nullptr;
    });

    const Simulation::RulesDefinition definition(".");
    Lockstep::Runners runs(definition, Fight::BattleRuns::Instance().Assets(),
                           [&](auto, std::string_view line) { Log().Info(std::string(line)); });
    const Simulation::Frame* frame = nullptr;
    runs.Callbacks().TickVerified.Add([&](const Lockstep::Game& game) {
        process.WriteDown(game);
        frame = static_cast<const Simulation::Frame*>(game.VerifiedFrame());
    });
    Lockstep::StartParameters parameters;
    parameters.RuntimeConfig = std::make_shared<Simulation::RuntimeConfig>();
    parameters.GameMode = Lockstep::RunMode::Spectating;
    parameters.NetworkClient = client.Match();
    runs.Start(process.Name, std::move(parameters));
    auto last = process.Clock.Now();
    process.Until([&] {
        client.Service();
        const auto now = process.Clock.Now();
        runs.Update(now - std::exchange(last, now));
        return frame && frame->RuntimeConfig().RoundCount == 2 &&
               frame->Global().State == EGameplayState::Finished;
    });
}

// What a process does until the match is over.
void Play(ClientProcess& process) {
    process.Until([&] { return process.Client.IsAtHome(); });
    ++process.Facts.AtHome;
    process.Until([&] { return process.Facts.AtHome == 3; });
    if (process.Name == "eve")
        LookOn(process);
    else
        Race(process);
}

// Ann and Bob race among bots, for three rounds; Eve looks on.
TEST(Standing, AllClientsComputeTheSameMatch) {
    Together together;
    Board& board = together.Facts;
    const TempFolder& folder = together.Folder;
    const std::vector<std::string> names = {"ann", "bob", "eve"};
    ASSERT_NO_FATAL_FAILURE(together.Play(names, Play, [&](Gate::Server::LobbyServer& server) {
        if (!board.WantsCut || board.WasCut) return;
        server.Cut("bob");
        board.WasCut = true;
    }));

    EXPECT_GT(board.TrianglesShown, 5'000'000u) << "Ann saw no course";
    const std::string rankings = folder.Read("ann.rankings");
    EXPECT_EQ(std::ranges::count(rankings, '\n'), 3);
    for (const auto& [name, rounds] : {std::pair("bob", 3), {"eve", 2}}) {
        EXPECT_GT(together.CompareChecksums("ann", name), 600u) << name << " was there for too short";
        const std::string seen = folder.Read(std::string(name) + ".rankings");
        EXPECT_EQ(std::ranges::count(seen, '\n'), rounds) << name;
        EXPECT_TRUE(rankings.ends_with(seen)) << name;
    }
    for (const std::string& name : names) {
        const std::string log = folder.Read(name + ".log");
        for (const char* const trouble :
             {"is not the one that this client announced", "computed another frame"})
            EXPECT_EQ(log.find(trouble), std::string::npos) << name << ": " << trouble;
    }
    together.ExpectAllRan({"ann", "bob"});
}

}  // namespace
}  // namespace Quen

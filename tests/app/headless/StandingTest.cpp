#include <gtest/gtest.h>
#include <map>
#include <sys/prctl.h>
#include <sys/wait.h>
#include <unistd.h>

#include "app/core/GameGlobal.h"
#include "app/core/Log.h"
#include "app/game/HomeServer.h"
#include "client/modules/CharacterModule.h"
#include "client/modules/GameDataModule.h"
#include "tests/app/headless/ClientProcess.h"
#include "tests/framework/core/stream/TempFolder.h"

namespace Quen {
namespace {

using namespace std::chrono_literals;
using Simulation::EGameplayState;

constexpr int Speed = 30;

// Somebody who races. Bob's courses load slowly, and he loses the connection in the second round.
void Race(ClientProcess& process) {
    const bool isBob = process.Name == "bob";
    if (isBob) process.LoadsLonger = 10s;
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
}

// Somebody who does not belong to the match, and looks on from the moment when Bob was cut.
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
int Play(SharedClock& clock, Board& board, int number, const char* name, const std::string& folder) {
    while (!board.HasServer) std::this_thread::sleep_for(1ms);
    {
        ClientProcess process(clock, board, number, name, folder);
        process.Until([&] { return process.Client.IsAtHome(); });
        ++board.AtHome;
        process.Until([&] { return board.AtHome == 3; });
        if (process.Name == "eve")
            LookOn(process);
        else
            Race(process);
    }
    clock.Leave(number);
    return 0;
}

std::map<int, std::string> ReadChecksums(const std::string& file) {
    std::map<int, std::string> checksums;
    std::ifstream lines(file);
    int tick = 0;
    for (std::string checksum; lines >> tick >> checksum;) {
        const auto [known, isNew] = checksums.emplace(tick, checksum);
        EXPECT_EQ(known->second, checksum) << file << " has two of tick " << tick;
    }
    return checksums;
}

TEST(Standing, AllClientsComputeTheSameMatch) {
    const TempFolder folder;
    SharedClock clock(Speed);
    void* const memory =
        mmap(nullptr, sizeof(Board), PROT_READ | PROT_WRITE, MAP_SHARED | MAP_ANONYMOUS, -1, 0);
    Board& board = *new (memory) Board;

    constexpr std::array names = {"ann", "bob", "eve"};
    std::map<pid_t, std::string> clients;
    for (int number = 0; number < 3; ++number) {
        clock.Look(number);
        const pid_t child = fork();
        if (child == 0) {
            prctl(PR_SET_PDEATHSIG, SIGKILL);
            _exit(
                Play(clock, board, number, names[static_cast<std::size_t>(number)], folder.Path().string()));
        }
        clients.emplace(child, names[static_cast<std::size_t>(number)]);
    }
    Engine::Application application({.log = [](Engine::LogLevel, const std::string&) {}});
    HomeServer home({.Folder = folder / "server",
                     .KeepsPlayers = false,
                     .StandsAt = Varnis::DateTime(2024, 5, 15, 4),
                     .BattleSpeed = Speed,
                     .BattleClock = [&] { return clock.Look(3); }});
    Board::Write(board.Server, home.Server().Info()->address.View());
    board.HasServer = true;

    while (!clients.empty()) {
        if (clock.Update())
            home.Server().Advance(Varnis::TimeSpan::FromMilliseconds(SharedClock::Step.count()));
        if (board.WantsCut && !board.WasCut) {
            home.Server().Cut("bob");
            board.WasCut = true;
        }
        static const auto begin = std::chrono::steady_clock::now();
        static int said = 0;
        const auto say = [&](int n, const char* what) {
            if (said >= n) return;
            said = n;
            std::cout << what << " "
                      << std::chrono::duration<double>(std::chrono::steady_clock::now() - begin).count()
                      << " match " << std::chrono::duration<double>(clock.Now()).count() << std::endl;
        };
        if (board.AtHome == 3) say(1, "home");
        if (board.HasRoom) say(2, "room");
        if (board.WasCut) say(3, "cut");
        if (clients.size() == 1) say(4, "end");
        int status = 0;
        const pid_t ended = waitpid(-1, &status, WNOHANG);
        if (ended > 0) {
            EXPECT_EQ(status, 0) << clients[ended];
            clients.erase(ended);
        }
        std::this_thread::sleep_for(50us);
    }
    std::cout << "match time " << std::chrono::duration<double>(clock.Now()).count() << " s\n";

    const auto ann = ReadChecksums(folder / "ann.checksums");
    for (const char* const name : {"bob", "eve"}) {
        const auto other = ReadChecksums(folder / (std::string(name) + ".checksums"));
        int compared = 0;
        for (const auto& [tick, checksum] : other) {
            const auto known = ann.find(tick);
            if (known == ann.end()) continue;
            ++compared;
            ASSERT_EQ(checksum, known->second) << name << " in tick " << tick;
        }
        EXPECT_GT(compared, 300) << name;
        std::cout << name << " " << compared << " of " << ann.size() << "\n";
    }
    const std::string ranking = folder.Read("ann.ranking");
    EXPECT_EQ(std::ranges::count(ranking, '\n'), 3);
    EXPECT_TRUE(ranking.ends_with(folder.Read("eve.ranking"))) << ranking << folder.Read("eve.ranking");
    std::system(("cp -r '" + folder.Path().string() + "' /tmp/standing").c_str());
}

}  // namespace
}  // namespace Quen

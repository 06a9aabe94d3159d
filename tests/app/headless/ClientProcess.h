#pragma once

#include <algorithm>
#include <array>
#include <csignal>
#include <fstream>
#include <mutex>
#include <set>
#include <string>
#include <string_view>

#include "app/battle/runtime/BattleRuns.h"
#include "app/battle/runtime/FightBase.h"
#include "app/battle/runtime/FightModel.h"
#include "app/battle/session/GameManager.h"
#include "app/battle/session/MatchManager.h"
#include "app/headless/MatchClient.h"
#include "client/modules/EventConstants.h"
#include "framework/rooms/sockets/SocketNetwork.h"
#include "platform/engine/Application.h"
#include "platform/graphics/CountingDevice.h"
#include "platform/render/Painter.h"
#include "simulation/headless/MatchDriver.h"
#include "tests/app/headless/SharedClock.h"

namespace Quen {

// What the processes of a test tell each other. Each text is written once, before the flag that tells of it.
struct Board {
    using Line = std::array<char, 100>;
    static void Write(Line& line, std::string_view text) { text.copy(line.data(), line.size() - 1); }

    Line Server{};  // "host:port"
    std::atomic<bool> HasServer{false};
    std::atomic<int> AtHome{0};
    std::atomic<int> Hour{0};                   // the value of AtHome for which the server's clock was moved
    std::array<std::atomic<bool>, 8> Ended{};   // by the numbers of the processes
    std::array<std::atomic<bool>, 8> Killed{};  // those that ended by Die
    Line RoomServer{};
    Line Room{};
    std::atomic<bool> HasRoom{false};
    std::atomic<bool> IsBusy{false};
    std::atomic<bool> WantsCut{false};
    std::atomic<bool> WasCut{false};
    std::atomic<std::size_t> TrianglesShown{0};
    std::atomic<std::int64_t> Coins{0};
};

// A client in a process of its own, which writes down what it computes: NAME.checksums has a line for each
// verified tick, NAME.rankings one for each round, the best first, NAME.runners the names of players who have
// run, and NAME.log what was logged.
class ClientProcess : public Varnis::ListenerOwner {
public:
    // `server` is the "host:port" of the gate.
    ClientProcess(SharedClock& clock, Board& board, int number, std::string name, const std::string& folder,
                  const std::string& server)
        : Name(std::move(name)),
          Clock(clock),
          Facts(board),
          number_(number),
          log_(folder + "/" + Name + ".log", std::ios::app),
          checksums_(folder + "/" + Name + ".checksums", std::ios::app),
          rankings_(folder + "/" + Name + ".rankings", std::ios::app),
          runners_(folder + "/" + Name + ".runners", std::ios::app),
          game_({.Machine = {.persistentData = folder + "/" + Name,
                             .show = [](const std::string&) {},
                             .log =
                                 [this](Engine::LogLevel, const std::string& line) {
                                     const std::lock_guard lock(logging_);
                                     log_ << line << std::endl;
                                 }},
                 .Lobby = {.Folder = folder + "/" + Name},
                 .Server = server,
                 .Language = "zh_cn"}) {
        MatchManager::Instance().Room.Network = &Network;
        // FightModel makes the camera, which the round needs that is shown.
        Fight::FightModel::Instance();
        Fight::FightStatus::Instance().IsShown = false;
        rounds_.Register<&ClientProcess::OnNextRound>(Kavra::Client::EventConstants::OnMultiGameOver, this);
        Fight::BattleRuns::Instance().Runners().Callbacks().TickVerified.Add(
            [this](const Lockstep::Game& game) { WriteDown(game); });
    }

    // Runs frames until the condition holds, in step with the other processes.
    template <class Condition>
    void Until(Condition condition) {
        while (!condition()) Pass();
    }
    void Pass() {
        Client.Step(Clock.Next(number_));
        const bool isLoading = Fight::FightBase::Game() && !Fight::FightBase::FightCtrl();
        if (!isLoading) loadsUntil_ = Clock.Now() + LoadsLonger;
        const bool waits = isLoading && Clock.Now() < loadsUntil_;
        Application.Bundles().SetTimePerFrame(std::chrono::milliseconds(waits ? 0 : 10));
        // Loading takes no time of the shared clock, however long it takes on this machine.
        while (!waits && Application.Bundles().IsLoading()) Client.Step(std::chrono::microseconds(1));
    }
    // Ends the process at once, as when a player or the machine kills the program.
    void Die() {
        Facts.Killed[static_cast<std::size_t>(number_)] = true;
        static_cast<void>(std::raise(SIGKILL));
    }
    // Runs a frame that takes almost no time. With `stands`, the shared clock stops for all processes
    // meanwhile; otherwise it goes on.
    void Linger(bool stands) {
        if (!stands) Clock.Look(number_);
        Client.Step(std::chrono::microseconds(1));
        std::this_thread::sleep_for(std::chrono::milliseconds(1));
    }
    void WriteDown(const Lockstep::Game& game) {
        const auto& frame = static_cast<const Simulation::Frame&>(*game.VerifiedFrame());
        checksums_ << frame.Number() << ' ' << frame.Checksum() << '\n';
        const bool isOver = frame.Global().State == Simulation::EGameplayState::Finished;
        if (isOver && !std::exchange(wasOver_, isOver)) {
            for (const int user : Simulation::MatchDriver::Ranking(frame)) rankings_ << user << ' ';
            rankings_ << std::endl;
        }
        wasOver_ = isOver;
        if (frame.Global().State == Simulation::EGameplayState::InProgress) SeeWhoRuns(frame);
    }
    void SeeWhoRuns(const Simulation::Frame& frame) {
        for (const auto [entity, role] : frame.Walk<Simulation::Role>()) {
            if (role->PlayerType != Simulation::EPlayerType::Player || role->_walkDistance < 5) continue;
            const std::string name = frame.GetPlayerData(role->PlayerRef)->Nickname.value_or("");
            if (seen_.insert(name).second) runners_ << name << std::endl;
        }
    }

    const std::string Name;
    SharedClock& Clock;
    Board& Facts;
    std::chrono::seconds LoadsLonger{0};
    // From this round on, counted from 0, the client shows everything, on a device that only counts. -1 for
    // never.
    int ShowsRound = -1;
    const std::shared_ptr<Graphics::CountingDevice> Device = std::make_shared<Graphics::CountingDevice>();

private:
    void OnNextRound() {
        if (GameManager::Instance().CurGroundCount() != ShowsRound) return;
        Fight::FightStatus::Instance().IsShown = true;
        painter_.emplace(Device);
    }

    const int number_;
    std::mutex logging_;
    std::ofstream log_;
    std::ofstream checksums_;
    std::ofstream rankings_;
    std::ofstream runners_;
    std::set<std::string> seen_;
    bool wasOver_ = false;
    std::chrono::nanoseconds loadsUntil_{0};
    Game game_;

public:
    Engine::Application& Application = Engine::Application::Current();
    Varnis::Rooms::SocketNetwork Network{[this] { return Clock.Now(); }};

private:
    std::optional<Render::Painter> painter_;
    ClientFollower rounds_;

public:
    MatchClient Client{game_, Name};
};

}  // namespace Quen

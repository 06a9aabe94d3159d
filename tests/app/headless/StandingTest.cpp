#include <fstream>
#include <gtest/gtest.h>
#include <map>
#include <sys/prctl.h>
#include <sys/wait.h>
#include <unistd.h>

#include "framework/rooms/client/RoomClient.h"
#include "framework/rooms/sockets/RoomServer.h"
#include "framework/rooms/sockets/SocketNetwork.h"
#include "platform/lockstep/run/Runner.h"
#include "simulation/headless/CoursePlayer.h"
#include "simulation/headless/MatchDriver.h"
#include "simulation/headless/MatchSetup.h"
#include "simulation/model/text/BattleData.h"
#include "simulation/obstacles/RulesDefinition.h"
#include "tests/app/headless/SharedClock.h"
#include "tests/framework/core/stream/TempFolder.h"

namespace Quen {
namespace {

using namespace std::chrono_literals;
using namespace Simulation;
using Varnis::Rooms::RoomClient;

constexpr int Participants = 32;
constexpr int Speed = 20;
constexpr std::array Rounds = {Course{"Map/MillRace/MillRace", LevelType::Speed, 20},
                               Course{"Map/FruitMarket/FruitMarket", LevelType::Eliminate, 20},
                               Course{"Map/IceRink/IceRink", LevelType::Oppose, 20}};

enum class Part { Ann, Bob, Eve, Server };

// What the processes tell each other.
struct Board {
    std::atomic<int> Port{0};
    std::atomic<bool> WasCut{false};
};

// Somebody in a process of his own. Bob loads slowly and loses the connection in the second round; Eve looks
// on from then.
class Client {
public:
    Client(Part part, SharedClock& clock, Board& board, const std::string& folder)
        : part_(part),
          clock_(clock),
          board_(board),
          checksums_(folder + "/" + Name() + ".checksums"),
          log_(folder + "/" + Name() + ".log") {
        network_.SetClock([this] { return clock_.Now(); });
        runs_.Callbacks().GameStarted.Add([this](auto& game) {
            game_ = &game;
            driver_.Join(game);
        });
        runs_.Callbacks().GameDestroyed.Add([this](auto&) { game_ = nullptr; });
        runs_.Callbacks().TickVerified.Add([this](const Lockstep::Game& game) {
            checksums_ << game.VerifiedFrame()->Number() << ' ' << game.VerifiedFrame()->Checksum() << '\n';
        });
        runs_.Callbacks().PollInput.Add([this](Lockstep::InputPoll& poll) {
            if (IsLoaded()) driver_.Update(*game_);
            poll.Set(player_.Play(static_cast<const Frame&>(*game_->PredictedFrame()), poll.Player));
        });
    }

    int Play() {
        const int number = static_cast<int>(part_);
        Pass(clock_.Next(number));
        while (part_ == Part::Eve && !board_.WasCut) Pass(clock_.Next(number));
        Connect();
        while (!IsOver()) {
            Pass(clock_.Next(number));
            if (part_ == Part::Bob && !board_.WasCut && IsRacing(1)) {
                client_.Disconnect();
                board_.WasCut = true;
            }
            if (!client_.IsConnected()) {
                const auto end = clock_.Now() + 3s;
                while (clock_.Now() < end) Pass(clock_.Next(number));
                Connect();
            }
        }
        // The others need the last ticks, too.
        for (const auto end = clock_.Now() + 2s; clock_.Now() < end;) Pass(clock_.Next(number));
        clock_.Leave(number);
        return 0;
    }

private:
    std::string Name() const { return part_ == Part::Ann ? "ann" : part_ == Part::Bob ? "bob" : "eve"; }

    void Connect() {
        client_.Connect({.ApplicationId = std::to_string(board_.Port.load()), .Server = "127.0.0.1"}, Name(),
                        [this] {
                            if (part_ == Part::Ann)
                                client_.CreateRoom("17");
                            else
                                client_.JoinRoom("17", part_ == Part::Eve);
                        });
    }

    void Pass(std::chrono::nanoseconds elapsed) {
        if (client_.IsConnected()) client_.Service();
        const auto* const room = client_.CurrentRoom();
        if (!runs_.Default() && room && room->PlayerCount == 2) {
            Lockstep::StartParameters parameters;
            parameters.RuntimeConfig = std::make_shared<RuntimeConfig>(*ConfigOf(0));
            parameters.GameMode =
                part_ == Part::Eve ? Lockstep::RunMode::Spectating : Lockstep::RunMode::Multiplayer;
            parameters.NetworkClient = client_.Match();
            runs_.Start(Name(), std::move(parameters));
        }
        runs_.Update(elapsed);
    }

    const Frame& TheFrame() const { return static_cast<const Frame&>(*game_->VerifiedFrame()); }
    bool IsRacing(int round) const {
        return game_ && TheFrame().RuntimeConfig().RoundCount == round &&
               TheFrame().Global().State == EGameplayState::InProgress && TheFrame().fight().StateTime > 5;
    }
    bool IsOver() const {
        if (part_ == Part::Eve)
            return game_ && TheFrame().RuntimeConfig().RoundCount == 2 && TheFrame().IsRoundOver();
        return driver_.IsOver();
    }
    bool IsLoaded() {
        if (part_ != Part::Bob || !TheFrame().IsRoundOver()) loaded_ = clock_.Now() + 10s;
        return part_ != Part::Bob || !TheFrame().IsRoundOver() || clock_.Now() >= loaded_;
    }

    std::optional<RuntimeConfig> ConfigOf(int round) const {
        if (round >= static_cast<int>(Rounds.size())) return {};
        const Course& course = Rounds[static_cast<std::size_t>(round)];
        RuntimeConfig config;
        config.Seed = 17;
        SetMap(config, assets_, *FindBattleAsset(assets_, course.Map));
        config.LevelType = course.Type;
        config.MaxTime = course.MaxTime;
        config.GameMode = GameMode::CommonMatch;
        config.isNormal = true;
        config.PlayerCount = Participants;
        config.MaxPassCount = static_cast<std::uint8_t>(Participants >> (round + 1));
        for (int id = 3; id <= Participants; ++id)
            config.AIPlayers.push_back(MakePlayer(assets_, EPlayerType::AI, id, "Bot"));
        return config;
    }

    const Part part_;
    SharedClock& clock_;
    Board& board_;
    std::ofstream checksums_;
    std::ofstream log_;
    const Lockstep::AssetDatabase assets_ = LoadBattleData("data/battle");
    const RulesDefinition definition_{"."};
    Varnis::Rooms::SocketNetwork network_;
    RoomClient client_{network_};
    Lockstep::Game* game_ = nullptr;
    CoursePlayer player_;
    std::chrono::nanoseconds loaded_{0};
    MatchDriver driver_{[this](int round) { return ConfigOf(round); },
                        [this](int) {
                            return MakePlayer(assets_, EPlayerType::Player, static_cast<int>(part_) + 1,
                                              Name());
                        }};
    Lockstep::Runners runs_{definition_, assets_, [this](Lockstep::LogLevel level, std::string_view line) {
                                if (level != Lockstep::LogLevel::Debug) log_ << line << std::endl;
                            }};
};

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

    std::map<pid_t, std::string> clients;
    for (const Part part : {Part::Ann, Part::Bob, Part::Eve}) {
        const pid_t child = fork();
        if (child == 0) {
            prctl(PR_SET_PDEATHSIG, SIGKILL);
            while (board.Port == 0) std::this_thread::sleep_for(1ms);
            _exit(Client(part, clock, board, folder.Path().string()).Play());
        }
        clients.emplace(child, std::to_string(static_cast<int>(part)));
        clock.Look(static_cast<int>(part));
    }
    const Varnis::Rooms::RoomServer server(
        {.Speed = Speed, .Clock = [&] { return clock.Look(static_cast<int>(Part::Server)); }});
    board.Port = server.Port();

    while (!clients.empty()) {
        clock.Update();
        int status = 0;
        const pid_t ended = waitpid(-1, &status, WNOHANG);
        if (ended > 0) {
            EXPECT_EQ(status, 0) << clients[ended];
            clients.erase(ended);
        }
        std::this_thread::sleep_for(100us);
    }
    const auto ann = ReadChecksums(folder.Path() / "ann.checksums");
    for (const char* const name : {"bob", "eve"}) {
        const auto other = ReadChecksums(folder.Path() / (std::string(name) + ".checksums"));
        int compared = 0;
        for (const auto& [tick, checksum] : other) {
            const auto known = ann.find(tick);
            if (known == ann.end()) continue;
            ++compared;
            ASSERT_EQ(checksum, known->second) << name << " in tick " << tick;
        }
        EXPECT_GT(compared, 300) << name;
    }
    for (const char* const name : {"ann", "bob", "eve"}) {
        std::ifstream log(folder.Path() / (std::string(name) + ".log"));
        for (std::string line; std::getline(log, line);)
            EXPECT_EQ(line, "the run has ended: the client has disconnected") << name;
    }
}

}  // namespace
}  // namespace Quen

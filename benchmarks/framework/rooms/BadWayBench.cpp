// Eight players in a battle over a server: first on a good connection, then on a bad one, which delays each
// packet by 100 to 200 ms and loses 2 of 100, in both directions, and at last on a narrow one of 256 kbit/s.
// Times are in ms:
//
//     shown     from a press to the predicted frame that has it, for 99 of 100
//     verified  from a press to the verified tick that has it, for 99 of 100
//     missed    inputs of 100 that were not in the tick for which they were sent
//     pause     how long a predicted frame stood still at most
//     back      from entering the room again to running again
//     same      1 when all of them computed the same ticks
//     sent      bytes a second that each of them was sent in datagrams
//     needed    bytes a second that the ticks themselves take

#include <algorithm>
#include <atomic>
#include <benchmark/benchmark.h>
#include <map>
#include <random>
#include <thread>

#include "framework/net/BadWay.h"
#include "framework/rooms/client/RoomClient.h"
#include "framework/rooms/sockets/RoomServer.h"
#include "framework/rooms/wire/Ticks.h"
#include "platform/lockstep/run/Runner.h"
#include "simulation/headless/CoursePlayer.h"
#include "simulation/headless/MatchDriver.h"
#include "simulation/headless/MatchSetup.h"
#include "simulation/model/text/BattleData.h"
#include "simulation/obstacles/RulesDefinition.h"

namespace Varnis::Rooms {
namespace {

using namespace std::chrono_literals;
using Clock = std::chrono::steady_clock;

constexpr int Players = 8;
constexpr auto Frame = 16ms;
constexpr auto Length = 20s;

const Lockstep::AssetDatabase& Data() {
    static const Lockstep::AssetDatabase& assets =
        *new Lockstep::AssetDatabase(Simulation::LoadBattleData("data/battle"));
    return assets;
}

std::optional<Simulation::RuntimeConfig> ConfigOf(int round) {
    if (round > 0) return {};
    const Simulation::Course& course = Simulation::Courses[0];
    Simulation::RuntimeConfig config;
    Simulation::SetMap(config, Data(), *Simulation::FindBattleAsset(Data(), course.Map));
    config.LevelType = course.Type;
    config.MaxTime = course.MaxTime;
    config.GameMode = Simulation::GameMode::CommonMatch;
    config.isNormal = true;
    config.PlayerCount = 32;
    config.MaxPassCount = 16;
    for (int id = Players + 1; id <= 32; ++id)
        config.AIPlayers.push_back(Simulation::MakePlayer(Data(), Simulation::EPlayerType::AI, id, "Bot"));
    return config;
}

struct Report {
    std::vector<double> Shown, Verified;
    int Inputs = 0;
    int Missed = 0;
    double Pause = 0;
    double Back = 0;
    std::size_t Needed = 0;
    std::map<int, std::uint64_t> Checksums;
};

double Since(Clock::time_point begin) {
    return std::chrono::duration<double, std::milli>(Clock::now() - begin).count();
}

// Measures a run by comparing what it sends with what comes back.
class Watched final : public Lockstep::Transport, private Lockstep::TransportListener {
public:
    Watched(std::shared_ptr<Lockstep::Transport> match, Report& report)
        : match_(std::move(match)), report_(report) {}

    void Join(std::string_view client, int players, const Lockstep::StartData& start) override {
        match_->Join(client, players, start);
    }
    void SendInputs(int tick, std::span<const Lockstep::PlayerInput> inputs) override {
        if (!inputs.empty()) sent_[tick] = inputs.front();
        match_->SendInputs(tick, inputs);
    }
    void SendPlayerData(const Lockstep::PlayerData& data) override { match_->SendPlayerData(data); }
    void SendCommand(const Lockstep::PlayerCommand& command) override { match_->SendCommand(command); }
    void Leave() override { match_->Leave(); }
    void Poll(Lockstep::TransportListener& listener) override {
        listener_ = &listener;
        match_->Poll(*this);
    }

private:
    void OnStarted(std::uint32_t players, const Lockstep::StartData& start) override {
        listener_->OnStarted(players, start);
    }
    void OnTick(const Lockstep::ConfirmedTick& tick) override {
        if (const auto sent = sent_.find(tick.Number); sent != sent_.end()) {
            ++report_.Inputs;
            report_.Missed += std::ranges::none_of(tick.Inputs, [&](const Lockstep::PlayerInput& input) {
                return input.Player == sent->second.Player &&
                       std::ranges::equal(input.Bytes(), sent->second.Bytes());
            });
        }
        sent_.erase(sent_.begin(), sent_.upper_bound(tick.Number));
        stream_.Clear();
        WriteInputs(stream_, tick.Inputs, before_);
        before_ = tick.Inputs;
        report_.Needed += stream_.Written().size();
        listener_->OnTick(tick);
    }
    void OnClosed(std::string_view reason) override { listener_->OnClosed(reason); }

    const std::shared_ptr<Lockstep::Transport> match_;
    Report& report_;
    Lockstep::TransportListener* listener_ = nullptr;
    std::map<int, Lockstep::PlayerInput> sent_;
    Lockstep::BitStream stream_;
    Inputs before_;
};

class Person {
public:
    Person(std::uint16_t port, int number, Report& report) : number_(number), report_(report) {
        runs_.Callbacks().GameStarted.Add([this](auto& game) {
            game_ = &game;
            driver_.Join(game);
        });
        runs_.Callbacks().GameDestroyed.Add([this](auto&) { game_ = nullptr; });
        runs_.Callbacks().PollInput.Add([this](auto& poll) {
            driver_.Update(*game_);
            poll.Set(
                player_.Play(static_cast<const Simulation::Frame&>(*game_->PredictedFrame()), poll.Player));
            for (Press& press : presses_)
                if (press.Tick == 0) press.Tick = poll.Tick;
        });
        client_.Connect({.ApplicationId = std::to_string(port), .Server = "127.0.0.1"},
                        std::to_string(number),
                        [this] { number_ == 1 ? client_.CreateRoom("1") : client_.JoinRoom("1"); });
    }

    void Update(Clock::duration elapsed) {
        if (game_ && random_() % 8 == 0) presses_.push_back({Clock::now() - elapsed / 2});
        client_.Service();
        if (!runs_.Default() && client_.CurrentRoom() && client_.CurrentRoom()->PlayerCount == Players) {
            Lockstep::StartParameters parameters;
            parameters.RuntimeConfig = std::make_shared<Simulation::RuntimeConfig>(*ConfigOf(0));
            parameters.GameMode = Lockstep::RunMode::Multiplayer;
            parameters.NetworkClient = std::make_shared<Watched>(client_.Match(), report_);
            parameters.InitialFrame = lastFrame_;
            parameters.FrameData = lastBytes_;
            runs_.Start(std::to_string(number_), std::move(parameters));
            entered_ = Clock::now();
        }
        runs_.Update(elapsed);
        if (game_) Look();
    }
    void Forget() {
        presses_.clear();
        report_.Shown.clear();
        report_.Verified.clear();
        report_.Inputs = report_.Missed = 0;
        report_.Pause = 0;
        report_.Needed = 0;
    }
    bool IsPlaying() const { return game_ && game_->VerifiedFrame()->Number() > 0; }
    void ComeBack() {
        lastFrame_ = game_->VerifiedFrame()->Number();
        game_->VerifiedFrame()->Snapshot(lastBytes_);
        runs_.ShutdownAll();
        runs_.Update(0ns);
        presses_.clear();
        client_.Disconnect();
        client_.Service();
        client_.Reconnect();
        while (!IsPlaying()) {
            Update(Frame);
            std::this_thread::sleep_for(Frame);
        }
        report_.Back = Since(entered_);
    }

private:
    struct Press {
        Clock::time_point Time;
        int Tick = 0;
        bool IsShown = false;
    };

    void Look() {
        const Lockstep::FrameBase& verified = *game_->VerifiedFrame();
        const int predicted = game_->PredictedFrame()->Number();
        report_.Checksums[verified.Number()] = verified.Checksum();
        if (predicted != predicted_) {
            if (predicted_ != 0) report_.Pause = std::max(report_.Pause, Since(changed_));
            predicted_ = predicted;
            changed_ = Clock::now();
        }
        std::erase_if(presses_, [&](Press& press) {
            if (press.Tick == 0) return false;
            if (!press.IsShown && predicted >= press.Tick) {
                press.IsShown = true;
                report_.Shown.push_back(Since(press.Time));
            }
            if (verified.Number() < press.Tick) return false;
            report_.Verified.push_back(Since(press.Time));
            return true;
        });
    }

    const int number_;
    Report& report_;
    RoomClient client_;
    Simulation::CoursePlayer player_;
    Simulation::MatchDriver driver_{ConfigOf, [this](int) {
                                        return Simulation::MakePlayer(Data(), Simulation::EPlayerType::Player,
                                                                      number_, "Person");
                                    }};
    const Simulation::RulesDefinition definition_{"."};
    Lockstep::Game* game_ = nullptr;
    // From which a person goes on who comes back.
    int lastFrame_ = 0;
    std::vector<std::uint8_t> lastBytes_;
    std::mt19937 random_{static_cast<unsigned>(number_)};
    std::vector<Press> presses_;
    int predicted_ = 0;
    Clock::time_point changed_, entered_;
    Lockstep::Runners runs_{definition_, Data(), [](Lockstep::LogLevel level, std::string_view line) {
                                if (level != Lockstep::LogLevel::Debug)
                                    std::fprintf(stderr, "%s\n", std::string(line).c_str());
                            }};
};

void Play(benchmark::State& state, const Net::BadWay::Quality& quality) {
    for (auto _ : state) {
        RoomServer server;
        Net::BadWay way(server.Port(), quality);
        std::array<Report, Players> reports;
        std::atomic<int> left{Players};
        std::int64_t sent = 0;
        std::vector<std::thread> people;
        for (int i = 0; i < Players; ++i)
            people.emplace_back([&, i] {
                Person person(way.Port(), i + 1, reports[i]);
                Clock::time_point last = Clock::now();
                const auto until = [&](const std::function<bool()>& isDone) {
                    while (!isDone()) {
                        const Clock::time_point now = Clock::now();
                        person.Update(now - std::exchange(last, now));
                        std::this_thread::sleep_until(now + Frame);
                    }
                };
                until([&] { return person.IsPlaying(); });
                // The prediction needs some seconds until its lead over the server is stable.
                until([&, end = Clock::now() + 5s] { return Clock::now() > end; });
                person.Forget();
                if (i == 0) sent = -way.Sent();
                until([&, end = Clock::now() + Length] { return Clock::now() > end; });
                if (i == 0) sent += way.Sent();
                if (i == 1) {
                    const Report seen = reports[i];
                    person.ComeBack();
                    const double back = reports[i].Back;
                    reports[i] = seen;
                    reports[i].Back = back;
                }
                --left;
                until([&] { return left == 0; });
            });
        for (std::thread& person : people) person.join();

        std::vector<double> shown, verified;
        double inputs = 0, missed = 0, pause = 0;
        std::map<int, std::uint64_t> checksums;
        bool isSame = true;
        for (const Report& report : reports) {
            shown.insert(shown.end(), report.Shown.begin(), report.Shown.end());
            verified.insert(verified.end(), report.Verified.begin(), report.Verified.end());
            inputs += report.Inputs;
            missed += report.Missed;
            pause = std::max(pause, report.Pause);
            for (const auto& [tick, checksum] : report.Checksums)
                isSame &= checksums.emplace(tick, checksum).first->second == checksum;
        }
        const auto most = [](std::vector<double>& values) {
            std::ranges::sort(values);
            return values.at(values.size() * 99 / 100);
        };
        state.counters["shown"] = most(shown);
        state.counters["verified"] = most(verified);
        state.counters["missed"] = 100 * missed / inputs;
        state.counters["pause"] = pause;
        state.counters["back"] = reports[1].Back;
        state.counters["same"] = isSame;
        constexpr auto seconds = std::chrono::duration<double>(Length).count();
        state.counters["sent"] = static_cast<double>(sent) / Players / seconds;
        state.counters["needed"] = static_cast<double>(reports[0].Needed) / seconds;
    }
}

BENCHMARK_CAPTURE(Play, GoodWay, Net::BadWay::Quality{})->Iterations(1)->Unit(benchmark::kSecond);
BENCHMARK_CAPTURE(Play, BadWay, Net::BadWay::Quality{150ms, 50ms, 2})
    ->Iterations(1)
    ->Unit(benchmark::kSecond);
BENCHMARK_CAPTURE(Play, NarrowWay, Net::BadWay::Quality{60ms, 20ms, 1, 256})
    ->Iterations(1)
    ->Unit(benchmark::kSecond);

}  // namespace
}  // namespace Varnis::Rooms

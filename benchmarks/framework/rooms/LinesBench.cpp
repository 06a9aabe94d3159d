// Races over good lines and bad ones, in simulated time. After some seconds, each has a trouble of its own.
// These tell how the players get over it in the next twelve seconds, on average of three races:
//
//     behind  how many seconds the last player is behind the newest tick, in the last of those seconds
//     late    for how many seconds somebody was more than one second behind
//     pause   for how many seconds somebody waited for a tick, at most
//     stood   for how many seconds the race stood still since its start, because all were far behind
//     out     how many players were thrown out
//     sent    bytes a second that each player was sent in datagrams

#include <benchmark/benchmark.h>

#include "framework/rooms/client/RoomClient.h"
#include "framework/rooms/server/BadNetwork.h"
#include "platform/lockstep/run/InputClock.h"
#include "simulation/headless/Hands.h"

namespace Varnis::Rooms {
namespace {

using Simulation::Hands;

// All times are in milliseconds.
constexpr int Frame = 16;
constexpr int Before = 6'000;
constexpr int After = 12'000;
constexpr int BetweenBursts = 2'000;
constexpr int TicksPerSecond = 30;

enum class Trouble {
    None,
    LateStart,  // the first player begins later than the others
    Cut,        // his line is cut
    Farther,    // the same, and his way is long from then on, as when a phone changes its network
    Bursts,     // again and again, until the end, all datagrams from him and to him are lost
    Full,       // something else takes nine tenths of the line that is narrow: his own, or that of all
    // These hit the first player, or all who share a line.
    Lossy,  // four of five datagrams to him are lost
    Deaf,   // all datagrams to him are lost
    Later,  // all datagrams are lost for three seconds, and those to him for longer
};

using Way = BadNetwork::Quality;  // delay, jitter, lost percent, width, queue
constexpr Way Near{20, 5}, Far{150, 20, 1}, VeryFar{300, 20, 1};
constexpr Way Narrow{60, 20, 1, 256}, NarrowAndFar{300, 20, 1, 256};

struct Plan {
    const char* Name;
    int Players;
    Way First;  // of the first player
    Rooms::Trouble Trouble = Trouble::None;
    int Length = 0;  // of the trouble
    // How wide the line is over which the server sends to all players, in kbit/s, and the way of the others
    // behind it. Without such a line, the others are at the server.
    int Shared = 0;
    Way Others = Near;
};

// clang-format off
constexpr Plan Plans[] = {
    {"near",                         24, Near},
    {"near, 1 % lost",               24, {20, 5, 1}},
    {"near, 10 % lost",              24, {20, 5, 10}},
    {"near, jitter",                 24, {70, 60}},
    {"near, bursts of loss",         24, Near,             Trouble::Bursts, 300},
    {"far",                          24, Far},
    {"far, 5 % lost",                24, {150, 20, 5}},
    {"far, jitter",                  24, {150, 120, 1}},
    {"far, bursts of loss",          24, Far,              Trouble::Bursts, 300},
    {"far, 15 % lost",               24, {100, 20, 15}},
    {"very far",                     24, VeryFar},
    {"very far, 5 % lost",           24, {300, 20, 5}},
    {"narrow",                       24, Narrow},
    {"very narrow",                  24, {60, 20, 1, 128}},
    {"narrow and far",               24, NarrowAndFar},
    {"full",                         24, {20, 5, 0, 500, 200},  Trouble::Full, 4'000},
    {"full, long queue",             24, {20, 5, 0, 500, 2000}, Trouble::Full, 4'000},
    {"near, cut for 1 s",            24, Near,             Trouble::Cut, 1'000},
    {"near, cut for 4 s",            24, Near,             Trouble::Cut, 4'000},
    {"near, cut for 8 s",            24, Near,             Trouble::Cut, 8'000},
    {"far, cut for 1 s",             24, Far,              Trouble::Cut, 1'000},
    {"far, cut for 4 s",             24, Far,              Trouble::Cut, 4'000},
    {"far, cut for 4 s, 2 players",   2, Far,              Trouble::Cut, 4'000},
    {"far, cut for 4 s, 32 players", 32, Far,              Trouble::Cut, 4'000},
    {"far, cut for 8 s",             24, Far,              Trouble::Cut, 8'000},
    {"very far, cut for 4 s",        24, VeryFar,          Trouble::Cut, 4'000},
    {"narrow, cut for 4 s",          24, Narrow,           Trouble::Cut, 4'000},
    {"narrow and far, cut for 8 s",  24, NarrowAndFar,     Trouble::Cut, 8'000},
    {"near, then far",               24, Near,             Trouble::Farther, 1'000},
    {"near, late start",             24, Near,             Trouble::LateStart, 6'000},
    {"far, late start",              24, Far,              Trouble::LateStart, 6'000},
    {"very far, late start",         24, VeryFar,          Trouble::LateStart, 6'000},
    {"narrow, late start",           24, Narrow,           Trouble::LateStart, 6'000},

    // These lines are 1.1, 1.7 and 3 times as wide as the race needs.
    {"8 share 340 kbit/s",            8, Near,             Trouble::Full, 4'000, 340},
    {"8 share 520 kbit/s",            8, Near,             Trouble::Full, 4'000, 520},
    {"8 share 920 kbit/s",            8, Near,             Trouble::Full, 4'000, 920},
    {"16 share 1.2 Mbit/s",          16, Near,             Trouble::Full, 4'000, 1'200},
    {"16 share 1.9 Mbit/s",          16, Near,             Trouble::Full, 4'000, 1'900},
    {"16 share 3.3 Mbit/s",          16, Near,             Trouble::Full, 4'000, 3'300},
    {"24 share 2.6 Mbit/s",          24, Near,             Trouble::Full, 4'000, 2'600},
    {"24 share 4 Mbit/s",            24, Near,             Trouble::Full, 4'000, 4'000},
    {"24 share 7 Mbit/s",            24, Near,             Trouble::Full, 4'000, 7'000},
    {"32 share 4.5 Mbit/s",          32, Near,             Trouble::Full, 4'000, 4'500},
    {"32 share 7 Mbit/s",            32, Near,             Trouble::Full, 4'000, 7'000},
    {"32 share 12 Mbit/s",           32, Near,             Trouble::Full, 4'000, 12'000},
    {"24 share, 1 % lost",           24, {20, 5, 1},       Trouble::Full, 4'000, 4'000, {20, 5, 1}},
    {"24 share, long queue",         24, {20, 5, 0, 0, 2000}, Trouble::Full, 4'000, 4'000, {20, 5, 0, 0, 2000}},
    {"24 share, one far",            24, VeryFar,          Trouble::Full, 4'000, 4'000},
    {"24 share, one far and cut",    24, VeryFar,          Trouble::Cut, 4'000, 4'000},

    // Only one way of these lines is bad. The shared ones are as wide as needed.
    {"alone, deaf for 3 s",           1, Near,             Trouble::Deaf, 3'000},
    {"alone, far, deaf for 3 s",      1, Far,              Trouble::Deaf, 3'000},
    {"near, lossy for 10 s",         24, Near,             Trouble::Lossy, 10'000},
    {"far, lossy for 10 s",          24, Far,              Trouble::Lossy, 10'000},
    {"4 share, deaf for 3 s",         4, Near,             Trouble::Deaf, 3'000, 100'000},
    {"24 share, deaf for 3 s",       24, Near,             Trouble::Deaf, 3'000, 100'000},
    {"24 share, lossy for 10 s",     24, Near,             Trouble::Lossy, 10'000, 100'000},
    {"4 share, back later",           4, Near,             Trouble::Later, 500, 100'000},
    {"24 share, back later",         24, Near,             Trouble::Later, 500, 100'000},
};
// clang-format on

// Says and hears all that a run does, for one player or several, without computing a game. Without players,
// it looks on.
class Racer final : private Lockstep::TransportListener {
public:
    Racer(Network& network, int number, int players) : client_(network) {
        for (int i = 0; i < players; ++i) hands_.emplace_back(number + i);
        client_.OnDisconnected = [this](std::string_view) { isOut_ = true; };
        client_.Connect({.ApplicationId = "1", .Server = "127.0.0.1"}, std::to_string(number),
                        [this, number, players] {
                            number == 0 ? client_.CreateRoom("1") : client_.JoinRoom("1", players == 0);
                        });
    }

    bool IsInRoom() const { return client_.CurrentRoom() != nullptr; }
    void Begin() {
        match_ = client_.Match();
        match_->Join("", static_cast<int>(hands_.size()), {});
    }
    void Update(int time) {
        if (client_.IsConnected()) client_.Service();
        if (!match_) return;
        match_->Poll(*this);
        if (!hasStarted_) return;
        clock_.Pass(std::chrono::milliseconds(time));
        while (const std::optional<int> tick = clock_.Next(newest_)) {
            for (std::size_t i = 0; i < hands_.size(); ++i) {
                const std::uint8_t player = inputs_[i].Player;
                inputs_[i] = hands_[i].Next();
                inputs_[i].Player = player;
            }
            match_->SendInputs(*tick, inputs_);
            match_->Poll(*this);
        }
    }
    int Newest() const { return newest_; }
    bool IsOut() const { return isOut_; }

private:
    void OnStarted(std::uint32_t players, const Lockstep::StartData& start) override {
        for (std::uint8_t player = 0; player < Lockstep::MaxPlayers; ++player)
            if (players >> player & 1) inputs_.emplace_back().Player = player;
        clock_.Begin(start.Frame, start.TicksPerSecond, players != 0);
        hasStarted_ = true;
    }
    void OnTick(const Lockstep::ConfirmedTick& tick) override {
        newest_ = tick.Number;
        clock_.OnArrival(tick.Arrival);
    }
    void OnClosed(std::string_view) override { isOut_ = true; }

    RoomClient client_;
    std::shared_ptr<Lockstep::Transport> match_;
    Lockstep::InputClock clock_;
    std::vector<Hands> hands_;
    std::vector<Lockstep::PlayerInput> inputs_;
    bool hasStarted_ = false;
    bool isOut_ = false;
    int newest_ = 0;
};

class Race {
public:
    Race(const Plan& plan, unsigned seed) : plan_(plan), network_(plan.Others), first_(network_, plan.First) {
        network_.Random.seed(seed);
        network_.ServerWidth = plan.Shared;
        racers_.push_back(std::make_unique<Racer>(first_, 0, 1));
        if (plan.Shared == 0)
            racers_.push_back(std::make_unique<Racer>(network_.Rooms, 1, plan.Players - 1));
        else
            for (int i = 1; i < plan.Players; ++i) racers_.push_back(std::make_unique<Racer>(network_, i, 1));
        while (!spectator_.IsInRoom() || !std::ranges::all_of(racers_, &Racer::IsInRoom)) Step();
    }

    void Begin() {
        begin_ = now_;
        for (const auto& racer : racers_)
            if (racer != racers_.front() || plan_.Trouble != Trouble::LateStart) racer->Begin();
        spectator_.Begin();
        if (plan_.Trouble != Trouble::LateStart) Pass(Before);
    }
    void HaveTrouble() {
        // In percent, on the ways of the first player, or of all who share a line.
        const auto lose = [&](int up, int down) {
            first_.Up.LostPercent = network_.Up.LostPercent = up;
            first_.Down.LostPercent = network_.Down.LostPercent = down;
        };
        switch (plan_.Trouble) {
            case Trouble::None:
            case Trouble::LateStart:
                break;
            case Trouble::Cut:
            case Trouble::Farther:
                first_.IsCut = true;
                break;
            case Trouble::Bursts:
                return;  // Measure makes them
            case Trouble::Full:
                first_.Up.Width = first_.Down.Width /= 10;
                network_.ServerWidth /= 10;
                break;
            case Trouble::Lossy:
                lose(0, 80);
                break;
            case Trouble::Deaf:
                lose(0, 100);
                break;
            case Trouble::Later:
                lose(100, 100);
                Pass(3'000);
                lose(0, 100);
                break;
        }
        Pass(plan_.Length);
        first_.IsCut = false;
        first_.Up = first_.Down = plan_.Trouble == Trouble::Farther ? VeryFar : plan_.First;
        network_.Up = network_.Down = plan_.Others;
        network_.ServerWidth = plan_.Shared;
        if (plan_.Trouble == Trouble::LateStart) racers_.front()->Begin();
    }
    void Measure(benchmark::UserCounters& counters) {
        const std::int64_t sent = network_.Sent;
        std::vector<std::pair<int, int>> last(racers_.size(), {0, now_});  // the last tick, and when it came
        int late = 0, pause = 0;
        double atEnd = 0;
        for (int time = 0; time < After; ++time) {
            if (plan_.Trouble == Trouble::Bursts)
                first_.Up.LostPercent = first_.Down.LostPercent =
                    time % BetweenBursts < plan_.Length ? 100 : plan_.First.LostPercent;
            Step();
            int behind = 0;  // in ticks
            for (std::size_t i = 0; i < racers_.size(); ++i) {
                const int newest = racers_[i]->Newest();
                if (newest != last[i].first) last[i] = {newest, now_};
                pause = std::max(pause, now_ - last[i].second);
                behind = std::max(behind, spectator_.Newest() - newest);
            }
            late += behind > TicksPerSecond;
            if (time >= After - 1'000) atEnd += behind / 1000.0;
        }
        const auto add = [&](const char* name, double value) {
            counters[name].value += value;
            counters[name].flags = benchmark::Counter::kAvgIterations;
        };
        add("behind", atEnd / TicksPerSecond);
        add("late", late / 1000.0);
        add("pause", pause / 1000.0);
        add("stood", (now_ - begin_) / 1000.0 - static_cast<double>(spectator_.Newest()) / TicksPerSecond);
        add("out", static_cast<double>(std::ranges::count_if(racers_, &Racer::IsOut)));
        const int receivers = plan_.Shared == 0 ? 1 : plan_.Players;
        add("sent", static_cast<double>(network_.Sent - sent) * 1000 / After / receivers);
    }

private:
    void Step() {
        network_.Step();
        ++now_;
        spectator_.Update(1);
        // Their frames begin at different times.
        for (std::size_t i = 0; i < racers_.size(); ++i)
            if ((now_ + 5 * i) % Frame == 0) racers_[i]->Update(Frame);
    }
    void Pass(int time) {
        for (int i = 0; i < time; ++i) Step();
    }

    const Plan& plan_;
    BadNetwork network_;
    BadNetwork::Branch first_;
    std::vector<std::unique_ptr<Racer>> racers_;
    // Is at the server, and has each tick at once.
    Racer spectator_{network_.Rooms, Lockstep::MaxPlayers, 0};
    int now_ = 0;
    int begin_ = 0;
};

void Play(benchmark::State& state, const Plan* plan) {
    unsigned seed = 0;
    for (auto _ : state) {
        Race race(*plan, ++seed);
        race.Begin();
        race.HaveTrouble();
        race.Measure(state.counters);
    }
}

const bool AreRegistered = [] {
    for (const Plan& plan : Plans)
        benchmark::RegisterBenchmark(plan.Name, Play, &plan)->Iterations(3)->Unit(benchmark::kMillisecond);
    return true;
}();

}  // namespace
}  // namespace Varnis::Rooms

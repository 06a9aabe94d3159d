#include <algorithm>
#include <benchmark/benchmark.h>
#include <chrono>
#include <ctime>
#include <malloc.h>
#include <thread>
#include <vector>

#include "app/core/UITag.h"
#include "app/game/Game.h"
#include "app/headless/Other.h"
#include "app/screens/social/ImvoSdkManager.h"
#include "app/ui/UIManager.h"
#include "framework/uikit/lists/List.h"
#include "framework/uikit/player/Player.h"
#include "gate/households/Household.h"

namespace Quen {
namespace {

using Kavra::Client::EventConstants;
using Varnis::Messaging::ChatType;

// Processor time of this thread in milliseconds.
double WorkMS() {
    timespec time{};
    clock_gettime(CLOCK_THREAD_CPUTIME_ID, &time);
    return static_cast<double>(time.tv_sec) * 1e3 + static_cast<double>(time.tv_nsec) * 1e-6;
}

// A player in the lobby, where a thousand people write once a second.
class Flood {
public:
    static Flood& Instance() {
        static Flood& flood = *new Flood();
        return flood;
    }

    // What a frame does for the chat: all that the manager and its listeners do, and the picture with it.
    double Frame(bool isFlooded) {
        if (isFlooded) Write();
        Pass();
        const double begun = WorkMS();
        Kui::Root::Current().Picture();
        return update_ + WorkMS() - begun;
    }

    void Rest() {
        bool isOver = false;
        Until([&] { return std::exchange(isOver, true); });
    }
    std::size_t Lines() const { return lines_; }

private:
    // Each writes a line in each of 60 frames a second, which makes about a thousand.
    static constexpr int kWriters = 16;

    Flood() {
        game_.Start();
        UIManager::Instance();
        Until([] { return UIManager::Instance().IsOnTop(UITag::Login); });
        // One listener before the manager and one behind it measure its update, with all that listen to
        // messages.
        before_ =
            Engine::Application::Current().Loop().On(Engine::Phase::Update, [this] { update_ = -WorkMS(); });
        ImvoSdkManager::Instance().InitSdk();
        after_ =
            Engine::Application::Current().Loop().On(Engine::Phase::Update, [this] { update_ += WorkMS(); });
        game_.Lobby().GiveRole("ann");
        const Kui::Ref<Kui::Node> root = Kui::Root::Current().shared_from_this();
        Kui::Player player(root.As<Kui::Root>());
        player.Find("account_input/content")->SetText("ann");
        player.Find("password_input/content")->SetText("secret");
        Until([&] { return player.WhatIsInTheWay(player.Find("btn_login")).empty(); });
        player.Tap("btn_login");
        Until([] { return UIManager::Instance().IsOnTop(UITag::HUD); });
        for (int i = 0; i < kWriters; ++i) {
            writers_.push_back(std::make_unique<Other>(game_.Lobby(), "Dumpling " + std::to_string(i)));
            const auto entering = writers_.back()->Enter();
            Until([&] { return writers_.back()->IsThere; });
        }
    }

    void Write() {
        constexpr const char* kWords[] = {
            "Anyone for the windmill course?", "Me!",
            "Me! But please stand a little away from my hair. It was long work."};
        // After ten seconds, the writers may write again.
        game_.Lobby().Server().Advance(Varnis::TimeSpan::FromSeconds(10));
        int unsaid = kWriters;
        for (const auto& writer : writers_)
            writer->Chat.Send(ChatType::Room, "lobby_1", kWords[++lines_ % std::size(kWords)],
                              [&unsaid](auto&&...) { --unsaid; });
        // Once the writers have their answers, the lines are on their way to the player, too.
        while (unsaid > 0) {
            std::this_thread::sleep_for(std::chrono::microseconds(200));
            for (const auto& writer : writers_) writer->Update();
        }
    }
    void Pass() { Engine::Application::Current().Loop().Step(std::chrono::microseconds(16'667)); }
    template <class Condition>
    void Until(Condition condition) {
        while (!condition()) {
            for (const auto& writer : writers_) writer->Update();
            Pass();
            std::this_thread::sleep_for(std::chrono::microseconds(100));
        }
    }

    Game game_{{.Machine = {.persistentData = "build/lobby/bench-flood/data", .log = [](auto&&...) {}},
                .Lobby = {.Folder = "build/lobby/bench-flood",
                          .KeepsPlayers = false,
                          .StandsAt = Gate::Server::kUsualEvening}}};
    Varnis::Subscription before_;
    Varnis::Subscription after_;
    double update_ = 0;
    std::vector<std::unique_ptr<Other>> writers_;
    std::size_t lines_ = 0;
};

enum State : std::int64_t { Closed, Open, Race };

void Enter(State state) {
    constexpr int kEvents[] = {EventConstants::OnExitBattle, EventConstants::OnExitBattle,
                               EventConstants::OnGameOperate};
    GameGlobal::Fire(kEvents[state]);
    if (state == Open)
        UIManager::Instance().OpenUI(UITag::Chat);
    else
        UIManager::Instance().CloseIfOpen(UITag::Chat);
}

// What the chat adds to a frame in which nobody writes.
void FrameInAFlood(benchmark::State& state) {
    constexpr int kFrames = 1800;
    Flood& flood = Flood::Instance();
    Enter(static_cast<State>(state.range(0)));
    const auto measure = [&](int frames, bool isFlooded) {
        std::vector<double> works;
        for (int i = 0; i < frames; ++i) works.push_back(flood.Frame(isFlooded));
        std::ranges::sort(works);
        return works;
    };
    for (auto _ : state) {
        // By then, the window has loaded everything.
        measure(120, true);
        measure(60, false);
        const std::vector<double> quiet = measure(kFrames, false), flooded = measure(kFrames, true);
        const auto count = [&](const std::string& name, const std::vector<double>& works) {
            const auto more = [&](int place) {
                return works.at(static_cast<std::size_t>(place)) - quiet.at(kFrames / 2);
            };
            state.counters[name + "_usual_ms"] = more(kFrames / 2);
            state.counters[name + "_one_of_100_ms"] = more(kFrames * 99 / 100);
            state.counters[name + "_most_ms"] = more(kFrames - 1);
        };
        // Frames differ by themselves, too.
        count("quiet", quiet);
        count("flooded", flooded);
    }
    Enter(Closed);
}
BENCHMARK(FrameInAFlood)->ArgName("closed_open_race")->DenseRange(Closed, Race)->Iterations(1);

// The yardstick: the least that a frame costs in which something new can be read.
void OneRedrawOfTheSameRows(benchmark::State& state) {
    Flood& flood = Flood::Instance();
    Enter(Open);
    for (int i = 0; i < 120; ++i) flood.Frame(true);
    const auto list = UIManager::Instance().GetUI(UITag::Chat)->View()->Child<Kui::List>("chat_list");
    for (auto _ : state) {
        list->SetCount(list->Count());
        Kui::Root::Current().Picture();
    }
    Enter(Closed);
}
BENCHMARK(OneRedrawOfTheSameRows)->Unit(benchmark::kMillisecond);

void MemoryOfAFlood(benchmark::State& state) {
    Flood& flood = Flood::Instance();
    const auto take = [&](std::size_t lines) {
        for (const std::size_t before = flood.Lines(); flood.Lines() < before + lines;) flood.Frame(true);
        // Writers keep what they wait for, and forget it every few seconds.
        const auto begun = std::chrono::steady_clock::now();
        while (std::chrono::steady_clock::now() - begun < std::chrono::seconds(8)) flood.Rest();
        return static_cast<double>(mallinfo2().uordblks) / 1024;
    };
    for (auto _ : state) {
        state.counters["after_10000_KB"] = take(10'000);
        state.counters["after_100000_KB"] = take(90'000);
    }
}
BENCHMARK(MemoryOfAFlood)->Iterations(1);

}  // namespace
}  // namespace Quen

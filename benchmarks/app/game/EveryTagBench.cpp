#include <benchmark/benchmark.h>
#include <chrono>
#include <ctime>
#include <malloc.h>
#include <thread>

#include "app/game/HomeServer.h"
#include "app/game/StartClient.h"
#include "app/ui/UIManager.h"
#include "app/ui/Utilities.h"
#include "framework/uikit/player/Player.h"

namespace Quen {
namespace {

// The work of this thread alone, however busy the machine is.
double Microseconds() {
    timespec time{};
    clock_gettime(CLOCK_THREAD_CPUTIME_ID, &time);
    return static_cast<double>(time.tv_sec) * 1e6 + static_cast<double>(time.tv_nsec) / 1e3;
}

// A player in the lobby, who has logged in as players do.
class Game {
public:
    static Game& Instance() {
        static Game& game = *new Game();
        return game;
    }

    void Frame() { application_.Loop().Step(std::chrono::milliseconds(16)); }
    void Close(const UIBaseInfo& info) {
        manager_->CloseAll(false);
        // Its package stays.
        manager_->UnCacheUI(info.Tag, false);
        Frame();
    }
    UIManager& Manager() { return *manager_; }

private:
    Game() {
        StartClient(application_.Scenes());
        manager_ = &UIManager::Instance();
        Until(UITag::Login);
        const Kui::Ref<Kui::Node> root = Kui::Root::Current().shared_from_this();
        Kui::Player player(root.As<Kui::Root>());
        home_.GiveRole("ann");
        player.Find("account_input/content")->SetText("ann");
        player.Tap("btn_login");
        Until(UITag::HUD);
        // What the lobby asks at first has been answered then.
        for (int i = 0; i < 100; ++i) Frame();
    }

    void Until(UITag tag) {
        while (!manager_->GetUI(tag)) {
            Frame();
            std::this_thread::sleep_for(std::chrono::milliseconds(1));
        }
    }

    Engine::Application application_{{.log = [](auto&&...) {}}};
    HomeServer home_{{.Folder = "build/lobby/bench", .KeepsPlayers = false}};
    UIManager* manager_ = nullptr;
};

// The list of all that is to be drawn.
void RecordFrame() {
    Kui::Root::Current().Step(0, 0);
    benchmark::DoNotOptimize(Kui::Root::Current().Picture().Points.data());
}

// Its component without anybody who fills it.
double TimeAlone(const std::string& address) {
    Kui::Root& root = Kui::Root::Current();
    const double start = Microseconds();
    const auto component = root.Packages().Create(address);
    root.AddChild(component);
    RecordFrame();
    const double time = Microseconds() - start;
    component->Dispose();
    return time;
}

// From the wish to see a window to the frame that shows it, with its package in memory. All in microseconds.
void OpensWindow(benchmark::State& state, const UIBaseInfo* info) {
    Game& game = Game::Instance();
    game.Close(*info);
    game.Manager().Open(*info);
    const std::string address = game.Manager().GetTopUIBaseWnd()->View()->Address();
    game.Close(*info);
    double alone = 0;
    double slowest = 0;
    for (auto _ : state) {
        const double start = Microseconds();
        game.Manager().Open(*info);
        RecordFrame();
        const double time = Microseconds() - start;
        state.SetIterationTime(time / 1e6);
        slowest = std::max(slowest, time);
        game.Close(*info);
        alone += TimeAlone(address);
    }
    state.counters["slowest"] = slowest;
    state.counters["component alone"] = alone / static_cast<double>(state.iterations());
}

const bool AreRegistered = [] {
    for (const UIBaseInfo& info : UIDefine::Map())
        if (!info.Type.empty())
            benchmark::RegisterBenchmark(("OpensWindow/" + info.TagName).c_str(), OpensWindow, &info)
                ->UseManualTime()
                ->Iterations(50)
                ->Unit(benchmark::kMicrosecond);
    return true;
}();

// What a hundred rounds through all windows need more than two.
void HundredRounds(benchmark::State& state) {
    Game& game = Game::Instance();
    const auto playRounds = [&](int count) {
        for (int round = 0; round < count; ++round)
            for (const UIBaseInfo& info : UIDefine::Map()) {
                if (info.Type.empty()) continue;
                game.Manager().Open(info);
                game.Frame();
                game.Close(info);
            }
        return static_cast<double>(mallinfo2().uordblks) / 1024;
    };
    for (auto _ : state) {
        const double two = playRounds(2);
        state.counters["KB after 2"] = two;
        state.counters["KB more after 100"] = playRounds(98) - two;
    }
}
BENCHMARK(HundredRounds)->Iterations(1)->Unit(benchmark::kMillisecond);

}  // namespace
}  // namespace Quen

#include <benchmark/benchmark.h>
#include <chrono>
#include <ctime>
#include <malloc.h>
#include <thread>

#include "app/core/UITag.h"
#include "app/game/Game.h"
#include "app/ui/UIManager.h"
#include "app/ui/Utilities.h"
#include "framework/uikit/lists/List.h"
#include "framework/uikit/lists/Scroller.h"
#include "framework/uikit/player/Player.h"
#include "gate/households/Household.h"
#include "gate/server/Friends.h"
#include "gate/server/Mails.h"
#include "platform/engine/view/Camera.h"
#include "platform/opengl/Offscreen.h"
#include "platform/opengl/OpenGlDevice.h"
#include "platform/render/Painter.h"

namespace Quen {
namespace {

// Processor time of this thread, or of the whole process.
double Microseconds(clockid_t clock = CLOCK_THREAD_CPUTIME_ID) {
    timespec time{};
    clock_gettime(clock, &time);
    return static_cast<double>(time.tv_sec) * 1e6 + static_cast<double>(time.tv_nsec) / 1e3;
}

// A player in the lobby, who has logged in as players do.
class Guest {
public:
    static Guest& Instance() {
        static Guest& guest = *new Guest();
        return guest;
    }

    void Frame() { Engine::Application::Current().Loop().Step(std::chrono::milliseconds(16)); }
    void Close(const UIBaseInfo& info) {
        manager_->CloseAll(false);
        // The package of the window stays loaded.
        manager_->UnCacheUI(info.Tag, false);
        Frame();
    }
    UIManager& Manager() { return *manager_; }

    template <class Condition>
    void Until(Condition condition) {
        while (!condition()) {
            Frame();
            std::this_thread::sleep_for(std::chrono::milliseconds(1));
        }
    }
    // Adds enough players to fill all boards and the player's list of friends, and a thousand letters.
    void AddOthers() {
        game_.Lobby().GiveRole("bea");
        game_.Lobby().Server().WithPlayers([](Gate::Server::Players& players) {
            const auto all = players.All();
            if (all.size() > 2) return;
            Furnish(*all.back(), Gate::Server::Household::Full);
            for (int i = 1; i < 1000; ++i)
                Gate::Server::Mails::Send(*all.front(), 7, Gate::Server::Goods(2, 1));
            for (Gate::Server::Player* const one : players.All())
                if (Gate::Server::Friends::Of(*all.front()).size() <
                        Kavra::Data::Info::Friend::MAX_FRIEND_COUNT &&
                    one != all.front())
                    Gate::Server::Friends::Befriend(*all.front(), *one);
        });
    }

private:
    Guest() {
        game_.Start();
        manager_ = &UIManager::Instance();
        Until([this] { return static_cast<bool>(manager_->GetUI(UITag::Login)); });
        const Kui::Ref<Kui::Node> root = Kui::Root::Current().shared_from_this();
        Kui::Player player(root.As<Kui::Root>());
        game_.Lobby().GiveRole("ann");
        player.Find("account_input/content")->SetText("ann");
        player.Tap("btn_login");
        Until([this] { return static_cast<bool>(manager_->GetUI(UITag::HUD)); });
        // By then, the first requests of the lobby have their answers.
        for (int i = 0; i < 100; ++i) Frame();
    }

    Game game_{{.Machine = {.log = [](auto&&...) {}},
                .Lobby = {.Folder = "build/lobby/bench", .KeepsPlayers = false}}};
    UIManager* manager_ = nullptr;
};

// Makes the list of all that is to be drawn.
void RecordFrame() {
    Kui::Root::Current().Step(0, 0);
    benchmark::DoNotOptimize(Kui::Root::Current().Picture().Points.data());
}

// The time that a window's component takes alone, without the code that fills it.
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

// From the call that opens a window to the frame that shows it, with its package in memory. All in
// microseconds.
void OpensWindow(benchmark::State& state, const UIBaseInfo* info) {
    Guest& guest = Guest::Instance();
    guest.Close(*info);
    guest.Manager().Open(*info);
    const std::string address = guest.Manager().GetTopUIBaseWnd()->View()->Address();
    guest.Close(*info);
    double alone = 0;
    double slowest = 0;
    for (auto _ : state) {
        const double start = Microseconds();
        guest.Manager().Open(*info);
        RecordFrame();
        const double time = Microseconds() - start;
        state.SetIterationTime(time / 1e6);
        slowest = std::max(slowest, time);
        guest.Close(*info);
        alone += TimeAlone(address);
    }
    state.counters["slowest"] = slowest;
    state.counters["component alone"] = alone / static_cast<double>(state.iterations());
}

// The slowest frame while a window comes for the first time, with its package, its answers and its figures.
// Beside it, the slowest of the plain lobby in the same time.
void SlowestFrame(benchmark::State& state, const UIBaseInfo* info) {
    Guest& guest = Guest::Instance();
    const auto slowest = [&](bool opens) {
        double time = 0;
        for (int i = 0; i < 120; ++i) {
            const double start = Microseconds();
            if (opens && i == 0) guest.Manager().Open(*info);
            guest.Frame();
            RecordFrame();
            time = std::max(time, Microseconds() - start);
            std::this_thread::sleep_for(std::chrono::milliseconds(1));  // the server answers
        }
        return time;
    };
    double lobby = 0;
    for (auto _ : state) {
        guest.Manager().CloseAll(false);
        guest.Manager().UnCacheUI(info->Tag, true);
        lobby = std::max(lobby, slowest(false));
        state.SetIterationTime(slowest(true) / 1e6);
    }
    state.counters["lobby"] = lobby;
    guest.Close(*info);
}

const bool AreRegistered = [] {
    for (const UIBaseInfo& info : UIDefine::Map())
        if (!info.Type.empty()) {
            benchmark::RegisterBenchmark(("OpensWindow/" + info.TagName).c_str(), OpensWindow, &info)
                ->UseManualTime()
                ->Iterations(50)
                ->Unit(benchmark::kMicrosecond);
            benchmark::RegisterBenchmark(("SlowestFrame/" + info.TagName).c_str(), SlowestFrame, &info)
                ->UseManualTime()
                ->Iterations(5)
                ->Unit(benchmark::kMicrosecond);
        }
    return true;
}();

// The lobby in software at the lowest quality, as one sees it and behind a window that covers it. Time of all
// processors, for a frame; beside it, the same without the lobby.
void FrameOfTheLobby(benchmark::State& state) {
    Guest& guest = Guest::Instance();
    const OpenGl::Offscreen context;
    Render::Painter painter(OpenGl::MakeDevice(), Render::Painter::Screen::Memory);
    Engine::Application& application = Engine::Application::Current();
    const Engine::Quality quality = std::exchange(application.Quality(), Engine::Quality::Of(0));
    // Other benchmarks close the hub.
    if (!guest.Manager().GetUI(UITag::HUD)) guest.Manager().OpenUI(UITag::HUD);
    if (state.range(0) == 1) guest.Manager().OpenUI(UITag::RaceMode);
    const auto pass = [&](int frames) {
        const double start = Microseconds(CLOCK_PROCESS_CPUTIME_ID);
        for (int i = 0; i < frames; ++i) guest.Frame();
        painter.TakePicture();  // waits for the driver
        return (Microseconds(CLOCK_PROCESS_CPUTIME_ID) - start) / 1e6;
    };
    // By then the window has come, and the driver has made its programs.
    pass(60);
    constexpr int frames = 30;
    for (auto _ : state) state.SetIterationTime(pass(frames) / frames);
    const std::vector<Engine::Component*> cameras = application.Scenes().FindComponents<Engine::Camera>();
    std::vector<Engine::Camera*> on;
    for (Engine::Component* const component : cameras)
        if (auto* const camera = static_cast<Engine::Camera*>(component); camera->IsOn()) {
            on.push_back(camera);
            camera->SetEnabled(false);
        }
    pass(2);
    state.counters["ms without the lobby"] = 1000 * pass(frames) / frames;
    for (Engine::Camera* const camera : on) camera->SetEnabled(true);
    guest.Manager().CloseAll(true);
    application.Quality() = quality;
}
BENCHMARK(FrameOfTheLobby)->DenseRange(0, 1)->UseManualTime()->Iterations(3)->Unit(benchmark::kMillisecond);

struct FullList {
    UITag Window;
    const char* Tap;  // a button that opens the list, when the window does not
    const char* Path;
    int Rows;
};
constexpr FullList kFullLists[] = {
    {UITag::RankingList, nullptr, "segment/playerList", 100},
    {UITag::TimingRace, "TimingRaceMain/RankExpandBtn", "TimeingRanking/RankingPlayerList", 100},
    {UITag::InvitePop, nullptr, "RoomInviteAndApply/playerList", 50},
    {UITag::Email, nullptr, "email_list", 1000}};

// Scrolls as fast as a finger throws a list: another row in each frame, down to the end and back. Beside it,
// frames of the same window at rest.
void ScrollsFullList(benchmark::State& state) {
    const FullList& full = kFullLists[state.range(0)];
    Guest& guest = Guest::Instance();
    guest.AddOthers();
    // Opens the window even when it is locked for new players.
    guest.Manager().Open(Utilities::GetUIInfo(full.Window));
    guest.Until([&] { return guest.Manager().IsOnTop(full.Window); });
    const Kui::Component& window = *guest.Manager().GetUI(full.Window)->View();
    if (full.Tap) window.Child<Kui::Button>(full.Tap)->Click();
    const auto list = window.Child<Kui::List>(full.Path);
    // Some lists load more when their end is seen.
    guest.Until([&] {
        list->ScrollToRow(list->Count() - 1);
        return list->Count() == full.Rows;
    });

    const auto frame = [&] {
        const double start = Microseconds();
        guest.Frame();
        RecordFrame();
        return Microseconds() - start;
    };
    // Until the figure of the window stands there, and everything has been drawn once.
    for (int i = 0; i < 200; ++i) {
        frame();
        std::this_thread::sleep_for(std::chrono::milliseconds(1));
    }
    double slowest = 0, atRest = 0;
    const float row = list->RowAt(full.Rows - 1)->Size().Y;
    for (auto _ : state) {
        double time = 0;
        for (int i = 0; i < 2 * full.Rows; ++i) {
            const int place = i < full.Rows ? i : 2 * full.Rows - 1 - i;
            list->Scrolling()->ScrollTo({0, row * static_cast<float>(place)});
            const double own = frame();
            slowest = std::max(slowest, own);
            time += own;
        }
        state.SetIterationTime(time / (2 * full.Rows) / 1e6);
        for (int i = 0; i < 100; ++i) atRest += frame() / 100;
    }
    state.SetLabel(std::string(full.Path));
    state.counters["slowest"] = slowest;
    state.counters["at rest"] = atRest / static_cast<double>(state.iterations());
    guest.Close(Utilities::GetUIInfo(full.Window));
    const double start = Microseconds();
    guest.Manager().Open(Utilities::GetUIInfo(full.Window));
    RecordFrame();
    state.counters["opens again"] = Microseconds() - start;
    guest.Manager().CloseAll(true);
}
BENCHMARK(ScrollsFullList)->DenseRange(0, 3)->UseManualTime()->Iterations(10)->Unit(benchmark::kMicrosecond);

// How much more memory a hundred rounds through all windows take than two.
void HundredRounds(benchmark::State& state) {
    Guest& guest = Guest::Instance();
    const auto playRounds = [&](int count) {
        for (int round = 0; round < count; ++round)
            for (const UIBaseInfo& info : UIDefine::Map()) {
                if (info.Type.empty()) continue;
                guest.Manager().Open(info);
                guest.Frame();
                guest.Close(info);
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

#include <benchmark/benchmark.h>
#include <chrono>
#include <thread>

#include "app/battle/runtime/FightBase.h"
#include "app/battle/runtime/FightController.h"
#include "app/battle/session/MatchManager.h"
#include "app/core/GameGlobal.h"
#include "app/game/HomeServer.h"
#include "app/game/StartClient.h"
#include "app/screens/hud/GamePlayerName.h"
#include "app/screens/hud/Gameoperate.h"
#include "app/screens/hud/ScreenPlaces.h"
#include "app/ui/UIManager.h"
#include "app/ui/Utilities.h"
#include "benchmarks/framework/geometry/AllocationCount.h"
#include "client/modules/GameDataModule.h"
#include "framework/uikit/player/Player.h"
#include "gate/server/News.h"

namespace Quen {
namespace {

// Somebody in the middle of a race with 31 others.
class Race {
public:
    static Race& Instance() {
        static Race& race = *new Race();
        return race;
    }
    void Frame() { application_.Loop().Step(std::chrono::microseconds(16'667)); }

private:
    Race() {
        StartClient(application_.Scenes());
        UIManager::Instance();
        Until([] { return static_cast<bool>(UIManager::Instance().GetUI(UITag::Login)); });
        const Kui::Ref<Kui::Node> root = Kui::Root::Current().shared_from_this();
        Kui::Player player(root.As<Kui::Root>());
        home_.Server().WithPlayers([](Gate::Server::Players& players) {
            players.Lobby().On<Gate::Server::RoleBegan>()(players.AddRole(players.GetOrAdd("ann"), "ann", 0),
                                                          Gate::Server::RoleBegan{});
        });
        player.Find("account_input/content")->SetText("ann");
        player.Find("password_input/content")->SetText("secret");
        Until([&] { return player.WhatIsInTheWay(player.Find("btn_login")).empty(); });
        player.Tap("btn_login");
        Until([] { return static_cast<bool>(UIManager::Instance().GetUI(UITag::HUD)); });
        // What the lobby asks at first has been answered then.
        for (int i = 0; i < 100; ++i) {
            Frame();
            std::this_thread::sleep_for(std::chrono::milliseconds(1));
        }
        GameGlobal::Client()->GameDataModule->GameMode = Kavra::Data::Info::GameMode::STORY;
        MatchManager::Instance().StoryPointId = 103;
        MatchManager::Instance().StartSingleGame(1002, nullptr, MatchState::StorySingle);
        Until([] {
            return Fight::FightBase::FightState() == Simulation::EGameplayState::InProgress &&
                   Fight::FightBase::FightStateTime() > Lockstep::Fixed(3);
        });
    }
    template <class Condition>
    void Until(Condition condition) {
        while (!condition()) {
            Frame();
            std::this_thread::sleep_for(std::chrono::microseconds(100));
        }
    }

    Engine::Application application_{{.log = [](auto&&...) {}}};
    HomeServer home_{{.Folder = "build/lobby/bench-race", .KeepsPlayers = false}};
};

// What the display itself does in a frame: 32 names, clock, counts, controls and a skill that cools down.
void FrameOfTheRacesDisplay(benchmark::State& state) {
    Race& race = Race::Instance();
    const auto hub = UIManager::Instance().GetUI(UITag::HUD)->View();
    const auto names = Varnis::MakeRef<GamePlayerName>();
    const auto controls = Varnis::MakeRef<Gameoperate>();
    for (const Varnis::Ref<BaseHUDComp>& part :
         {Varnis::Ref<BaseHUDComp>(names), Varnis::Ref<BaseHUDComp>(controls)}) {
        part->Init();
        part->AddTo(hub);
        part->Show();
    }
    std::int64_t allocations = 0;
    for (auto _ : state) {
        state.PauseTiming();
        race.Frame();
        const std::int64_t before = AllocationCount();
        state.ResumeTiming();
        controls->OnUpdate(1 / 60.0F);
        names->OnUpdate(1 / 60.0F);
        allocations += AllocationCount() - before;
    }
    state.counters["allocations"] =
        static_cast<double>(allocations) / static_cast<double>(state.iterations());
    names->Hide();
    controls->Hide();
}
BENCHMARK(FrameOfTheRacesDisplay)->Unit(benchmark::kMicrosecond)->Iterations(600);

// The least that it could be.
void PointsProjectedAndNodesMoved(benchmark::State& state) {
    Race& race = Race::Instance();
    const auto hub = UIManager::Instance().GetUI(UITag::HUD)->View();
    std::vector<Kui::Ref<Kui::Component>> nodes(32);
    for (auto& node : nodes) hub->AddChild(node = Utilities::GetGComponent(UITag::GameHUD, "TopName"));
    const Engine::Vector3 point =
        Fight::FightBase::FightCtrl()->PlayerNamePos.begin()->second->Transform().Position();
    for (auto _ : state) {
        state.PauseTiming();
        race.Frame();
        state.ResumeTiming();
        for (const auto& node : nodes) {
            Kui::Vector2 place;
            Utilities::GetUIPosFrom3D(point, place);
            node->SetPosition(FromScreen(*hub, place));
        }
    }
    for (const auto& node : nodes) hub->RemoveChild(node, true);
}
BENCHMARK(PointsProjectedAndNodesMoved)->Unit(benchmark::kMicrosecond)->Iterations(600);

}  // namespace
}  // namespace Quen

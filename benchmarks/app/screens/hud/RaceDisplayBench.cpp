/*
 * Measures what the names and controls drawn over a running race cost in a frame, and beside it
 * the bare cost of projecting a point and moving a node 32 times. Both benchmarks share one race,
 * which the first caller builds by logging in, asking for a match and stepping until the race is
 * in progress. In each iteration, the frame of the race runs while the timer is paused, so only
 * the display's update or the projections are timed. The frame has to come first, since it puts
 * the players' anchors in place for that update.
 */
#include <algorithm>
#include <benchmark/benchmark.h>
#include <chrono>
#include <cmath>
#include <thread>

#include "app/battle/runtime/FightBase.h"
#include "app/battle/session/MatchManager.h"
#include "app/battle/view/FightController.h"
#include "app/core/GameGlobal.h"
#include "app/core/UITag.h"
#include "app/game/Game.h"
#include "app/screens/hud/GamePlayerName.h"
#include "app/screens/hud/Gameoperate.h"
#include "app/screens/hud/ScreenPlaces.h"
#include "app/ui/UIManager.h"
#include "app/ui/Utilities.h"
#include "benchmarks/base/geometry/AllocationCount.h"
#include "client/modules/GameDataModule.h"
#include "client/modules/GameMatchModule.h"
#include "framework/rooms/server/LocalRooms.h"
#include "framework/uikit/nodes/Loader.h"
#include "framework/uikit/player/Player.h"
#include "gate/households/Household.h"
#include "gate/server/Flags.h"

namespace Quen {
namespace {

// A player in the middle of a race with 31 others.
class Race {
public:
    static Race& Instance() {
        // Built on the first call and never deleted, so no destructor runs at exit and the race
        // goes on from one benchmark into the next.
        static Race& race = *new Race();
        return race;
    }
    // Runs a frame, and puts all others side by side in front of the camera, wherever they are: every second
    // one above the floor, and the rest 3 m lower, under it.
    void Frame() {
        Pass();
        // The result is dropped: the call is here for the drawing work, which thus falls outside
        // the timed part.
        Kui::Root::Current().Picture();
        const Fight::FightController& fight = *Fight::FightBase::FightCtrl();
        const Engine::Transform& camera = fight.Camera.Control->RoleCamera()->Object().Transform();
        const double time = Engine::Application::Current().Loop().GameSeconds();
        float across = -4, up = 0;
        // Anchors are placed after the step, so nothing in that step can move them again before
        // the update. With 31 others, `across` runs from -4 to 3.5 in steps of 0.25. The sine of
        // time plus `across` shifts each one differently in every frame, so names can't rest on
        // their last places. A skipped entry leaves no gap, because `across` and `up` change only
        // after the check.
        for (const auto& [id, anchor] : fight.PlayerNamePos) {
            if (!anchor || id == fight.curLookUUID) continue;
            up = 3 - up;
            anchor->SetActive(true);
            anchor->Transform().SetPosition(
                camera.Position() + camera.Forward() * 12 + camera.Right() * across +
                camera.Up() * static_cast<float>(std::sin(time + across)) + Engine::Space::Up * up);
            across += 0.25F;
        }
    }

private:
    Race() {
        // The network is set before the game starts, so that the match finds these rooms.
        MatchManager::Instance().Room.Network = &rooms_;
        game_.Start();
        UIManager::Instance();
        Until([] { return static_cast<bool>(UIManager::Instance().GetUI(UITag::Login)); });
        const Kui::Ref<Kui::Node> root = Kui::Root::Current().shared_from_this();
        Kui::Player player(root.As<Kui::Root>());
        game_.Lobby().GiveRole("ann");
        game_.Lobby().Server().WithPlayers([](Gate::Server::Players& players) {
            for (Gate::Server::Player* const player : players.All())
                Gate::Server::Flags::Set(*player, Kavra::Data::GameDataManager::GetSkillFlagKey(13), 1);
        });
        player.Find("account_input/content")->SetText("ann");
        player.Find("password_input/content")->SetText("secret");
        Until([&] { return player.WhatIsInTheWay(player.Find("btn_login")).empty(); });
        player.Tap("btn_login");
        Until([] { return static_cast<bool>(UIManager::Instance().GetUI(UITag::HUD)); });
        // By then, the first requests of the lobby have their answers.
        for (int i = 0; i < 100; ++i) {
            Pass();
            std::this_thread::sleep_for(std::chrono::milliseconds(1));
        }
        GameGlobal::Client()->GameDataModule->GameMode = Kavra::Data::Info::GameMode::RANK;
        const auto asked = GameGlobal::Client()->GameMatchModule->StartSingleMatch(1);
        Until([&] { return asked.IsCompleted(); });
        // Passes ten seconds in one call, as long as 625 passes of 16 ms.
        game_.Lobby().Server().Advance(Varnis::TimeSpan::FromSeconds(10));
        // This condition also acts: the room may appear in any frame, so each check writes the
        // course again until the race is in progress.
        Until([] {
            // On this course, nobody arrives as long as the benchmark lasts.
            constexpr int kMap = 1001;
            const auto& room = GameGlobal::Client()->GameDataModule->GameMatchRoom;
            if (room && room->FixedMap) (*room->FixedMap)[0] = kMap;
            return Fight::FightBase::FightState() == Simulation::EGameplayState::InProgress;
        });
    }
    template <class Condition>
    void Until(Condition condition) {
        while (!condition()) {
            Pass();
            std::this_thread::sleep_for(std::chrono::microseconds(100));
        }
    }

    // Rooms and game advance by the same 16 ms, however long the pass really takes, so race time
    // depends on the number of passes alone.
    void Pass() {
        rooms_.Advance(std::chrono::milliseconds(16));
        Engine::Application::Current().Loop().Step(std::chrono::milliseconds(16));
    }

    // Stands before `game_`, so the rooms exist before the game does and would outlive it.
    Varnis::Rooms::LocalRooms rooms_;
    Game game_{{.Machine = {.log = [](auto&&...) {}},
                .Lobby = {.Folder = "build/lobby/bench-race",
                          .KeepsPlayers = false,
                          .StandsAt = Gate::Server::kUsualEvening}}};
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
    // Counts from the end: 1 is the controls, added last, and 2 the names. This holds only while
    // nothing else is added to the hub, also after the loop, where the names are looked up.
    const auto partAt = [&](int fromEnd) {
        return hub->ChildAt(hub->ChildCount() - fromEnd).As<Kui::Component>();
    };
    const auto coolDown = partAt(1)->Child<Kui::Loader>("gameSkillBtn/SkillIcon/cdIconLoader");
    const auto update = [&] {
        controls->OnUpdate(1 / 60.0F);
        names->OnUpdate(1 / 60.0F);
    };
    // Letters find their places when they are drawn first.
    race.Frame();
    update();
    std::int64_t allocations = 0;
    // Falls by 1/600 in each of the 600 iterations, from 1 to about 0, so the loader gets a new
    // amount every time.
    float rest = 1;
    for (auto _ : state) {
        state.PauseTiming();
        race.Frame();
        // Read after the frame, so that the frame's own allocations stay out of the count.
        const std::int64_t before = OwnAllocationCount();
        state.ResumeTiming();
        update();
        coolDown->SetAmount(rest -= 1 / 600.0F);
        allocations += OwnAllocationCount() - before;
    }
    // A total over the whole run: one allocation in each update would show as 600.
    state.counters["allocations"] = static_cast<double>(allocations);
    const auto labels = partAt(2)->Child<Kui::Component>("fullscreen_bg")->Children();
    state.counters["names"] = static_cast<double>(
        std::ranges::count_if(labels, [](const auto& label) { return label->IsVisible(); }));
    names->Hide();
    controls->Hide();
}
BENCHMARK(FrameOfTheRacesDisplay)->Unit(benchmark::kMicrosecond)->Iterations(600);

// The yardstick: the least that such a display has to do.
void PointsProjectedAndNodesMoved(benchmark::State& state) {
    Race& race = Race::Instance();
    const auto hub = UIManager::Instance().GetUI(UITag::HUD)->View();
    std::vector<Kui::Ref<Kui::Component>> nodes(32);
    for (auto& node : nodes) hub->AddChild(node = Utilities::GetGComponent(UITag::GameHUD, "TopName"));
    const Engine::Transform& camera =
        Fight::FightBase::FightCtrl()->Camera.Control->RoleCamera()->Object().Transform();
    for (auto _ : state) {
        state.PauseTiming();
        race.Frame();
        // Taken anew after each frame, as the camera may have moved. All 32 nodes share this
        // point, which costs as much as 32 different ones, since each is projected separately.
        const Engine::Vector3 point = camera.Position() + camera.Forward() * 12;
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

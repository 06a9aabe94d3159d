/*
 * Draws bots at play: the way, the flight, a race and a view from above for one course, a sheet of
 * runner animations and a sheet of obstacles. A Round joins a simulated game to a scene in the
 * studio. Its Play moves both on by ticks, while calling the studio's Frame alone lets the view
 * run on and leaves the game standing. Round writes to the shared FightBase and FightStatus, so
 * two of them must not exist at once; the drawing functions let one end before they make the next.
 */
#include <algorithm>
#include <array>
#include <set>

#include "app/battle/runtime/FightBase.h"
#include "app/battle/view/CameraRig.h"
#include "app/battle/view/EntityViewUpdater.h"
#include "app/battle/view/FightEffectCtrl.h"
#include "app/battle/view/PlayerView.h"
#include "platform/engine/animation/Animator.h"
#include "simulation/headless/BotRound.h"
#include "simulation/rules/characters/RoleRules.h"
#include "simulation/rules/match/FightRules.h"
#include "tools/pictures/BattleStudio.h"
#include "tools/pictures/Pictures.h"
#include "tools/pictures/Tiles.h"

namespace Pictures {

namespace {

using namespace Engine;
using Simulation::BotRound;

// A round of bots, and the view of a player.
class Round {
public:
    Round(BattleStudio& studio, const Simulation::Course& course, int bots)
        : studio_(studio), round_(studio.Assets(), course, bots) {
        const auto cameraRoot = studio.Scenes().Create("CamerContainer");
        Fight::FightBase::Inst()->CameraRoot = cameraRoot;
        // The studio's camera hangs below the new root for as long as the round lasts.
        studio.Camera().Object().Transform().SetParent(&*cameraRoot);
        Fight::FightStatus::Instance().Game = &round_.Game();
        // Takes what follows the first slash: "Map/Obstacles/Hammer" becomes "Obstacles/Hammer".
        // Without a slash, find gives npos, adding 1 wraps round to 0, and the whole name is used.
        course_ = studio.MakeCourse(course.Map.substr(course.Map.find('/') + 1));
        course_->AddComponent<Fight::FightEffectCtrl>();
        Rig = Fight::MakeCameraRig(*course_);
        Views = std::make_unique<Fight::EntityViewUpdater>(*course_);
        Views->Observe(&round_.Game());
    }
    ~Round() {
        // Views observes the game in round_. It is declared before round_, so without this line it
        // would be destroyed after the game that it observes.
        Views = nullptr;
        Fight::FightStatus::Instance().Game = nullptr;
        // The camera belongs to the studio and serves the next round too, so it leaves the root
        // before the root is destroyed.
        studio_.Camera().Object().Transform().SetParent(nullptr);
        Fight::FightBase::Inst()->CameraRoot->Destroy();
        course_->Destroy();
    }

    // In a tick the game moves first, then the views follow its new frame, then the studio runs
    // for the same share of a second.
    void Play(int ticks) {
        for (int i = 0; i < ticks; ++i) {
            round_.Tick(Fight::BattleRuns::Instance().Runners().Events());
            Views->Update(1.0f / BotRound::TicksPerSecond);
            studio_.Frame(1.0 / BotRound::TicksPerSecond);
        }
    }
    const Simulation::Frame& Frame() { return round_.Frame(); }

    // The runner that the camera follows: one in the middle, so that there is something to see.
    Handle<GameObject> FindRunner() {
        // Stays empty if no enabled runner has a view. The result is then null, which the caller
        // has to check.
        std::vector<std::pair<float, Handle<GameObject>>> runners;
        for (const auto [entity, role] : Frame().Walk<Simulation::Role>())
            if (const auto view = Views->GetView(entity);
                view && Simulation::RoleRules::Is(*role, Simulation::RoleRules::IsEnable))
                runners.emplace_back(view->Object().Transform().Position().Z, view->Object());
        // The projection compares Z alone, so two runners at the same Z do not need handles that
        // can be ordered.
        std::ranges::sort(runners, {}, [](const auto& runner) { return runner.first; });
        return runners.empty() ? nullptr : runners[runners.size() / 8].second;
    }

    Fight::CameraRig Rig;
    std::unique_ptr<Fight::EntityViewUpdater> Views;

private:
    BattleStudio& studio_;
    BotRound round_;
    Handle<GameObject> course_;
};

// The bounds of everything visible except runners.
BoundingBox FindObstacles(Round& round) {
    // The box starts inside out, so the first renderer replaces both corners. If nothing was
    // found, Min.X is still greater than Max.X, and a box 4 wide, 2 high and 4 deep is returned
    // instead.
    BoundingBox around(BoundingBox::MaxVector3, BoundingBox::MinVector3);
    for (const auto [entity, place] : round.Frame().Walk<Lockstep::Transform3D>()) {
        const auto view = round.Views->GetView(entity);
        // Entities without a view have nothing to measure, and bots would stretch the box to
        // wherever they have run.
        if (!view || round.Frame().Has<Simulation::Role>(entity)) continue;
        for (const auto& renderer : view->Object().FindComponents<Renderer>()) {
            const BoundingBox bounds = renderer->Bounds();
            around.Min = Vector3::Min(around.Min, bounds.Min);
            around.Max = Vector3::Max(around.Max, bounds.Max);
        }
    }
    return around.Min.X > around.Max.X ? BoundingBox(-2, 0, -2, 2, 2, 2) : around;
}

// The flight over the course that all players see before the round.
void DrawFlight(const std::filesystem::path& file, BattleStudio& studio, Round& round) {
    constexpr int columns = 3, rows = 2;
    constexpr float seconds = 5;
    const Varnis::Geometry::Size2D size(640, 360);
    studio.Resize(size);
    Fight::AddFlight(*round.Rig.Path, round.Frame(), seconds);
    round.Rig.Path->PlayPath(0, nullptr);
    Tiles sheet(columns, rows, size);
    for (int i = 0; i < columns * rows; ++i) {
        // Six tiles have five gaps, so a step lasts 5 / (6 - 1) = 1 s and the tiles show the
        // flight at 0, 1, 2, 3, 4 and 5 s.
        if (i > 0) studio.Frame(seconds / (columns * rows - 1));
        sheet.Put(i, *studio.Take());
    }
    sheet.Save(file);
    // DrawCourse goes on with the same round, so the camera has to leave the path and return to
    // the control before it can follow a runner.
    round.Rig.Path->StopPathImmediately();
    round.Rig.Control->ReturnCamera(0.5f);
}

// The view of one runner, every 5 s from the start to the end of the way.
void DrawWay(const std::filesystem::path& file, BattleStudio& studio, const Simulation::Course& course) {
    constexpr int columns = 4, rows = 5, seconds = 5;
    const Varnis::Geometry::Size2D size(640, 360);
    studio.Resize(size);
    Round round(studio, course, 32);
    while (round.Frame().Global().State != Simulation::EGameplayState::InProgress) round.Play(1);
    // Any runner will do, so the first one in the frame is taken.
    const auto [entity, role] = *round.Frame().Walk<Simulation::Role>().begin();
    const Handle<GameObject> runner = round.Views->GetView(entity)->Object();
    round.Rig.Control->SetTarget(&runner->Transform());
    studio.Frame(0.5);  // until the camera is there
    Tiles sheet(columns, rows, size);
    const auto& checkPoints = Simulation::FightRules::GetMapSetting(round.Frame()).checkPoints;
    // There is room for 20 tiles, at 0 to 95 s of the race. The loop ends sooner if the runner is
    // no longer active, and the tiles left over get no picture.
    for (int i = 0; i < columns * rows && Simulation::RoleRules::IsActive(*role); ++i) {
        // A negative index names no checkpoint and would turn into a huge number in the cast
        // below. The camera keeps its direction until there is one.
        if (role->nowCheckPointIndex >= 0) {
            // Players turn their camera where the way turns.
            const auto& last = checkPoints[static_cast<std::size_t>(role->nowCheckPointIndex)];
            // The camera gets half a second to turn. The game does not tick meanwhile, so the 5 s
            // between tiles stay exact.
            round.Rig.Control->SetRotateValue(last.rebirthRotation.ToFloat(), 0);
            studio.Frame(0.5);
        }
        sheet.Put(i, *studio.Take());
        round.Play(seconds * BotRound::TicksPerSecond);
    }
    sheet.Save(file);
}

// A race is longer than wide. All other rounds take place around the middle.
void LookFromAbove(BattleStudio& studio, Round& round, bool isRace, const Vector3& runner) {
    // A cast to a reference throws std::bad_cast if the map has another type.
    const Art::Site site(dynamic_cast<const Simulation::Map&>(*round.Frame().Map()));
    // The larger half side plus a margin of 6 sets the distance. Halves of 20 and 14 give 26,
    // which puts the camera (20.8, 24.7, -27.3) from the centre.
    const float size = std::max(site.Half().X, site.Half().Z) + 6;
    if (isRace)
        studio.Look(runner + Vector3(33, 37, -14), runner + Vector3(-2, -1.5f, 34));
    else
        studio.Look(site.Centre() + Vector3(0.8f, 0.95f, -1.05f) * size, site.Centre());
    studio.Camera().FieldOfView = 52;
    studio.Camera().ShadowDistance = 45;
    studio.Camera().ShadowReach = 62;
}

}  // namespace

void DrawCourse(const std::filesystem::path& folder, const Simulation::Course& course) {
    BattleStudio studio;
    const bool isRace = course.Type == Simulation::LevelType::Speed;
    DrawWay(folder / "way.png", studio, course);
    Round round(studio, course, 16);
    round.Play(BotRound::TicksPerSecond);
    DrawFlight(folder / "flight.png", studio, round);

    studio.Resize({1280, 720});
    while (round.Frame().Global().State != Simulation::EGameplayState::InProgress) round.Play(1);
    round.Play(10 * BotRound::TicksPerSecond);
    // Without a runner no target is set, and a race is seen from above around the zero vector.
    const Handle<GameObject> runner = round.FindRunner();
    if (runner) round.Rig.Control->SetTarget(&runner->Transform());
    studio.Frame(0.5);  // until the camera is there
    studio.Save(folder / "race.png");

    LookFromAbove(studio, round, isRace, runner ? runner->Transform().Position() : Vector3());
    studio.Save(folder / "above.png");
}

void DrawRunners(const std::filesystem::path& file) {
    constexpr std::array states = {"Walk",        "Jump",       "Rush",        "RushEnd_1",
                                   "RushEnd_2",   "HitDown",    "HitMove",     "HitUp",
                                   "HitFlyStart", "HitFlyRoll", "ShowWinMale", "ShowLoseMale"};
    const Varnis::Geometry::Size2D size(320, 300);
    BattleStudio studio({.size = size});
    Tiles sheet(6, 2, size);
    // Holds indexes into states. The same index picks the tile, so the sheet keeps the order of
    // the array, whatever order the states turn up in. A state that does not turn up leaves its
    // tile without a picture.
    std::set<std::size_t> drawn;
    std::vector<Simulation::Course> courses(Simulation::Courses.begin(), Simulation::Courses.end());
    // Single obstacles come after the normal courses, for states that have not been seen by then.
    for (const char* const map :
         {"Map/Obstacles/SpinningBar", "Map/Obstacles/Hammer", "Map/Obstacles/Pipeline"})
        courses.push_back({map, Simulation::LevelType::Speed, 60});
    for (const Simulation::Course& course : courses) {
        // Checked before the round is made, so no further course is built once the sheet is full.
        if (drawn.size() == states.size()) break;
        Round round(studio, course, 16);
        // Otherwise the rig could move the camera away from where Look puts it.
        round.Rig.Control->StopCameraUpdate();
        studio.Camera().FieldOfView = 30;
        // One course gets at most 90 s of game time before the next has its turn.
        for (int tick = 0; tick < 90 * BotRound::TicksPerSecond && drawn.size() < states.size(); ++tick) {
            round.Play(1);
            for (Component* const component : studio.Scenes().FindComponents<Fight::PlayerView>()) {
                const auto animator = component->Object().FindComponent<Animator>();
                // During a fade the pose is a mixture and would show neither state properly.
                if (!animator || animator->IsFading()) continue;
                const Animator::StateInfo state = animator->Current();
                // The current state is known by its hash, so the names are hashed for the
                // comparison. An unknown state gives 12, the size of the array.
                const auto found = static_cast<std::size_t>(
                    std::ranges::find(states, state.Hash, [](const char* name) { return NameHash(name); }) -
                    states.begin());
                // The insertion comes last, so a state that is still below 0.4 is not marked as
                // drawn and can be taken on a later tick.
                if (found == states.size() || state.Time < 0.4f || !drawn.insert(found).second) continue;
                const Transform& place = component->Object().Transform();
                studio.Look(place.Position() + place.Forward() * 3 + place.Right() * 5 + Vector3(0, 2.2f, 0),
                            place.Position() + Vector3(0, 1, 0));
                // Only this object is visible, so that nothing hides it.
                studio.Camera().Object().SetStudio(1);
                component->Object().SetStudio(1);
                sheet.Put(static_cast<int>(found), *studio.Take());
                // Both go back to 0 at once, because the next picture may be of another runner in
                // the same tick.
                component->Object().SetStudio(0);
                studio.Camera().Object().SetStudio(0);
            }
        }
    }
    sheet.Save(file);
}

void DrawObstacles(const std::filesystem::path& file) {
    constexpr int columns = 7;
    const Varnis::Geometry::Size2D tile(320, 240);
    BattleStudio studio({.size = tile});
    std::vector<std::string> maps;
    // Cuts off whatever stands before "Map/Obstacles/", which leaves the form in which a Course
    // names its map. The cast keeps out assets of other types.
    for (const auto& [id, asset] : studio.Assets().All())
        if (const std::size_t at = asset->Path.find("Map/Obstacles/");
            at != std::string::npos && dynamic_cast<const Simulation::Map*>(asset.get()))
            maps.push_back(asset->Path.substr(at));
    // Makes the order of the tiles independent of the order in which the assets are kept.
    std::ranges::sort(maps);
    const int count = static_cast<int>(maps.size());
    // Rounds up to whole rows: 15 maps need (15 + 6) / 7 = 3.
    Tiles sheet(columns, (count + columns - 1) / columns, tile);
    for (int i = 0; i < count; ++i) {
        Round round(studio, {maps[static_cast<std::size_t>(i)], Simulation::LevelType::Speed, 60}, 1);
        round.Play(4 * BotRound::TicksPerSecond);
        const BoundingBox around = FindObstacles(round);
        const Vector3 middle = (around.Min + around.Max) / 2;
        // The limits keep the camera from going too near or too far. A diagonal of 10 puts it
        // (-6.3, 9.3, -15) from the middle, and ShadowReach stays at its lower limit of 12.
        const float size = std::clamp(around.Size().Length(), 5.0f, 34.0f);
        studio.Camera().FieldOfView = 28;
        studio.Look(middle + Vector3(-0.42f, 0.62f, -1) * (1.5f * size), middle);
        studio.Camera().ShadowDistance = 1.8f * size;
        studio.Camera().ShadowReach = std::max(12.0f, size);
        sheet.Put(i, *studio.Take());
    }
    sheet.Save(file);
}

}  // namespace Pictures

#include <algorithm>
#include <array>
#include <set>

#include "app/battle/view/CameraRig.h"
#include "app/battle/view/EntityViewUpdater.h"
#include "app/battle/view/FightEffectCtrl.h"
#include "app/battle/view/PlayerView.h"
#include "platform/engine/animation/Animator.h"
#include "simulation/headless/BotRound.h"
#include "simulation/rules/characters/RoleRules.h"
#include "tools/pictures/PictureFight.h"
#include "tools/pictures/Pictures.h"

namespace Pictures {

namespace {

using namespace Engine;
using Simulation::BotRound;

// A round of bots, and what a player sees of it. While it plays, nothing is drawn.
class Match {
public:
    Match(Studio& studio, PictureStock& stock, const Simulation::Course& course, int bots)
        : studio_(studio), round_(stock.Assets(), course, bots) {
        auto& fight = Fight::FightBase::Creat<PictureFight>();
        fight.Take(stock);
        fight.CameraRoot = studio.Scenes().Create("CamerContainer");
        studio.Camera().Object().Transform().SetParent(&*fight.CameraRoot);
        Fight::FightStatus::Instance().Game = &round_.Game();
        course_ = stock.MakeCourse(course.Map.substr(course.Map.find('/') + 1));
        course_->AddComponent<Fight::FightEffectCtrl>();
        Rig = Fight::MakeCameraRig(*course_);
        Views = std::make_unique<Fight::EntityViewUpdater>(*course_);
        Views->Observe(&round_.Game());
    }
    ~Match() {
        Views = nullptr;
        Fight::FightStatus::Instance().Game = nullptr;
        studio_.Camera().Object().Transform().SetParent(nullptr);
        Fight::FightBase::Inst()->CameraRoot->Destroy();
        course_->Destroy();
    }

    void Play(int ticks) {
        studio_.Camera().SetEnabled(false);
        for (int i = 0; i < ticks; ++i) {
            round_.Tick(Fight::BattleRuns::Instance().Runners().Events());
            Views->Update(1.0f / BotRound::TicksPerSecond);
            studio_.Frame(1.0 / BotRound::TicksPerSecond);
        }
        studio_.Camera().SetEnabled(true);
    }
    const Simulation::Frame& Frame() { return round_.Frame(); }

    // The runner whom the camera follows: one in the middle, so that there is something to see.
    Handle<GameObject> FindRunner() {
        std::vector<std::pair<float, Handle<GameObject>>> runners;
        for (const auto [entity, role] : Frame().Walk<Simulation::Role>())
            if (const auto view = Views->GetView(entity);
                view && Simulation::RoleRules::Is(*role, Simulation::RoleRules::IsEnable))
                runners.emplace_back(view->Object().Transform().Position().Z, view->Object());
        std::ranges::sort(runners, {}, [](const auto& runner) { return runner.first; });
        return runners.empty() ? nullptr : runners[runners.size() / 8].second;
    }

    Fight::CameraRig Rig;
    std::unique_ptr<Fight::EntityViewUpdater> Views;

private:
    Studio& studio_;
    BotRound round_;
    Handle<GameObject> course_;
};

// Around all that can be seen and is no runner.
BoundingBox FindObstacles(Match& match) {
    BoundingBox around(BoundingBox::MaxVector3, BoundingBox::MinVector3);
    for (const auto [entity, place] : match.Frame().Walk<Lockstep::Transform3D>()) {
        const auto view = match.Views->GetView(entity);
        if (!view || match.Frame().Has<Simulation::Role>(entity)) continue;
        for (const auto& renderer : view->Object().FindComponents<Renderer>()) {
            const BoundingBox bounds = renderer->Bounds();
            around.Min = Vector3::Min(around.Min, bounds.Min);
            around.Max = Vector3::Max(around.Max, bounds.Max);
        }
    }
    return around.Min.X > around.Max.X ? BoundingBox(-2, 0, -2, 2, 2, 2) : around;
}

}  // namespace

void DrawCourse(const std::filesystem::path& file, const Simulation::Course& course, bool isFromAbove) {
    Studio studio;
    PictureStock stock(studio.Scenes());
    Match match(studio, stock, course, 16);
    while (match.Frame().Global().State != Simulation::EGameplayState::InProgress) match.Play(1);
    match.Play(10 * BotRound::TicksPerSecond);

    const Handle<GameObject> runner = match.FindRunner();
    const Vector3 place = runner ? runner->Transform().Position() : Vector3();
    if (isFromAbove) {
        studio.Camera().FieldOfView = 52;
        // A race is longer than wide; all others happen around the middle.
        const bool isRace = course.Type == Simulation::LevelType::Speed;
        if (isRace) studio.Look(place + Vector3(33, 37, -14), place + Vector3(-2, -1.5f, 34));
        const Art::Site site(dynamic_cast<const Simulation::Map&>(*match.Frame().Map()));
        const float size = std::max(site.Half().X, site.Half().Z) + 6;
        if (!isRace) studio.Look(site.Centre() + Vector3(0.8f, 0.95f, -1.05f) * size, site.Centre());
        studio.Camera().ShadowDistance = 45;
        studio.Camera().ShadowReach = 62;
    } else {
        if (runner) match.Rig.Control->SetTarget(&runner->Transform());
        studio.Frame(0.1);
    }
    studio.Save(file);
}

void DrawFlight(const std::filesystem::path& file, const Simulation::Course& course) {
    constexpr int width = 640, height = 360, columns = 3, rows = 2;
    Studio studio({.size = {width, height}});
    PictureStock stock(studio.Scenes());
    Match match(studio, stock, course, 16);
    match.Play(BotRound::TicksPerSecond);
    constexpr float seconds = 5;
    Fight::AddFlight(*match.Rig.Path, match.Frame(), seconds);
    match.Rig.Path->PlayPath(0, nullptr);
    const auto sheet = Texture::Create(columns * width, rows * height);
    for (int i = 0; i < columns * rows; ++i) {
        if (i > 0) studio.Frame(seconds / (columns * rows - 1));
        sheet->SetPixels(i % columns * width, (rows - 1 - i / columns) * height, *studio.Take(), 0, 0, width,
                         height);
    }
    Studio::Save(*sheet, file);
}

void DrawBest(const std::filesystem::path& file) {
    Studio studio;
    PictureStock stock(studio.Scenes());
    Match match(studio, stock, Simulation::Courses[0], 16);
    match.Play(BotRound::TicksPerSecond);
    match.Rig.Control->StopCameraUpdate();
    const auto runner = match.FindRunner();
    match.Rig.Control->LookInFace(runner->Transform());
    const auto view = runner->GetComponent<Fight::PlayerView>();
    view->ShowLightEffect();
    view->Animation()->PlayerShowAnimat(Fight::ShowType_Animat::Show);
    for (int i = 0; i < 40; ++i) studio.Frame(1.0 / 60);
    studio.Save(file);
}

void DrawRunners(const std::filesystem::path& file) {
    constexpr int width = 320, height = 300, columns = 6;
    constexpr std::array states = {"Walk",        "Jump",       "Rush",        "RushEnd_1",
                                   "RushEnd_2",   "HitDown",    "HitMove",     "HitUp",
                                   "HitFlyStart", "HitFlyRoll", "ShowWinMale", "ShowLoseMale"};
    constexpr int rows = (states.size() + columns - 1) / columns;
    Studio studio({.size = {width, height}});
    PictureStock stock(studio.Scenes());
    const auto sheet = Texture::Create(columns * width, rows * height);
    std::set<std::size_t> drawn;
    std::vector<Simulation::Course> courses(Simulation::Courses.begin(), Simulation::Courses.end());
    for (const char* const map :
         {"Map/Obstacles/SpinningBar", "Map/Obstacles/Hammer", "Map/Obstacles/Pipeline"})
        courses.push_back({map, Simulation::LevelType::Speed, 60});
    for (const Simulation::Course& course : courses) {
        Match match(studio, stock, course, 16);
        match.Rig.Control->StopCameraUpdate();
        studio.Camera().FieldOfView = 30;
        for (int tick = 0; tick < 90 * BotRound::TicksPerSecond && drawn.size() < states.size(); ++tick) {
            match.Play(1);
            for (Component* const component : studio.Scenes().FindComponents<Fight::PlayerView>()) {
                const auto animator = component->Object().FindComponent<Animator>();
                if (!animator || animator->IsFading()) continue;
                const Animator::StateInfo state = animator->Current();
                const auto found = static_cast<std::size_t>(
                    std::ranges::find(states, state.Hash, [](const char* name) { return NameHash(name); }) -
                    states.begin());
                if (found == states.size() || state.Time < 0.4f || !drawn.insert(found).second) continue;
                const Transform& place = component->Object().Transform();
                studio.Look(place.Position() + place.Forward() * 3 + place.Right() * 5 + Vector3(0, 2.2f, 0),
                            place.Position() + Vector3(0, 1, 0));
                // Nobody stands in the way.
                studio.Camera().Object().SetStudio(1);
                component->Object().SetStudio(1);
                const int index = static_cast<int>(found);
                sheet->SetPixels(index % columns * width, (rows - 1 - index / columns) * height,
                                 *studio.Take(), 0, 0, width, height);
                component->Object().SetStudio(0);
                studio.Camera().Object().SetStudio(0);
            }
        }
    }
    Studio::Save(*sheet, file);
}

void DrawObstacles(const std::filesystem::path& file) {
    constexpr int width = 320, height = 240, columns = 7;
    Studio studio({.size = {width, height}});
    PictureStock stock(studio.Scenes());
    std::vector<std::string> maps;
    for (const auto& [id, asset] : stock.Assets().All())
        if (const std::size_t at = asset->Path.find("Map/Obstacles/");
            at != std::string::npos && dynamic_cast<const Simulation::Map*>(asset.get()))
            maps.push_back(asset->Path.substr(at));
    std::ranges::sort(maps);
    const int rows = (static_cast<int>(maps.size()) + columns - 1) / columns;
    const auto sheet = Texture::Create(columns * width, rows * height);
    for (int i = 0; i < static_cast<int>(maps.size()); ++i) {
        Match match(studio, stock, {maps[i], Simulation::LevelType::Speed, 60}, 1);
        match.Play(4 * BotRound::TicksPerSecond);
        const BoundingBox around = FindObstacles(match);
        const Vector3 middle = (around.Min + around.Max) / 2;
        const float size = std::clamp(around.Size().Length(), 5.0f, 34.0f);
        studio.Camera().FieldOfView = 28;
        studio.Look(middle + Vector3(-0.42f, 0.62f, -1) * (1.5f * size), middle);
        studio.Camera().ShadowDistance = 1.8f * size;
        studio.Camera().ShadowReach = std::max(12.0f, size);
        sheet->SetPixels(i % columns * width, (rows - 1 - i / columns) * height, *studio.Take(), 0, 0, width,
                         height);
    }
    Studio::Save(*sheet, file);
}

}  // namespace Pictures

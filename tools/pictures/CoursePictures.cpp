#include <algorithm>

#include "app/battle/CourseView.h"
#include "app/battle/runtime/FightRuntime.h"
#include "app/battle/view/CameraRig.h"
#include "simulation/headless/BotRound.h"
#include "simulation/model/text/BattleData.h"
#include "tools/art/course/CourseMaker.h"
#include "tools/art/figures/Figures.h"
#include "tools/art/figures/Moves.h"
#include "tools/art/fonts/FontSource.h"
#include "tools/pictures/Pictures.h"

namespace Pictures {

namespace {

using namespace Engine;
using Simulation::BotRound;

// What every course needs.
class Stock {
public:
    explicit Stock(Studio& studio)
        : palette_("art/palette.txt"),
          assets_(Simulation::LoadBattleData("data/battle")),
          wardrobe_("art/figures", palette_),
          maker_(studio.Scenes(), palette_, assets_,
                 std::make_shared<FontAsset>(Art::ReadFontSource("art/fonts/game.txt"))) {
        const Art::Moves moves("art/figures", wardrobe_.Skeleton());
        const Art::FigureMaker figures(studio.Scenes(), wardrobe_, moves.Battle());
        for (const Art::Wardrobe::Outfit& outfit : wardrobe_.Outfits())
            runners_.push_back(figures.MakeFigure(outfit, Art::Detail::Low));
        for (const char* const thing : {"Ball/Log", "Ball/Boulder", "Ball/Cannonball", "Ball/IceBall",
                                        "Ball/GoldenBall", "Goods/Apple", "Goods/Star"})
            things_.push_back(maker_.MakeThing(thing));
    }

    Battle::CourseStock For(std::string_view map) {
        const auto course = maker_.MakeCourse(map);
        maker_.Finish();
        const auto find = [this](const std::string& name) -> Handle<GameObject> {
            const auto found =
                std::ranges::find_if(things_, [&](const auto& t) { return t->Name() == name; });
            return found == things_.end() ? nullptr : *found;
        };
        return {course, find, runners_};
    }
    const Lockstep::AssetDatabase& Assets() const { return assets_; }

private:
    const Art::Palette palette_;
    const Lockstep::AssetDatabase assets_;
    const Art::Wardrobe wardrobe_;
    Art::CourseMaker maker_;
    std::vector<Handle<GameObject>> runners_;
    std::vector<Handle<GameObject>> things_;
};

// The runner whom the camera follows: one in the middle, so that there is something to see.
Handle<GameObject> FindRunner(const Battle::CourseView& view, const Simulation::Frame& frame) {
    std::vector<std::pair<float, Handle<GameObject>>> runners;
    for (const auto [entity, role] : frame.Walk<Simulation::Role>())
        if (const auto runner = view.Find(entity); runner && runner->IsActive())
            runners.emplace_back(runner->Transform().Position().Z, runner);
    std::ranges::sort(runners, {}, [](const auto& runner) { return runner.first; });
    return runners.empty() ? nullptr : runners[runners.size() / 8].second;
}

// A round of bots, and what one sees of it. While it plays, nothing is drawn.
class Match {
public:
    Match(Studio& studio, Stock& stock, const Simulation::Course& course, int bots)
        : studio_(studio),
          round_(stock.Assets(), course, bots),
          view_(studio.Scenes(), stock.For(course.Map.substr(course.Map.find('/') + 1))) {}

    void Play(int ticks) {
        studio_.Camera().SetEnabled(false);
        for (int i = 0; i < ticks; ++i) {
            round_.Tick();
            view_.Take(round_.Frame());
            view_.Show(1);
            studio_.Frame(1.0 / BotRound::TicksPerSecond);
        }
        studio_.Camera().SetEnabled(true);
    }
    const Simulation::Frame& Frame() { return round_.Frame(); }
    const Battle::CourseView& View() const { return view_; }

private:
    Studio& studio_;
    BotRound round_;
    Battle::CourseView view_;
};

// The studio's camera, as a player has it.
Fight::CameraRig MakeRig(Studio& studio) {
    Fight::FightBase& fight = Fight::FightBase::Creat<Fight::FightRuntime>();
    fight.CameraRoot = studio.Scenes().Create("CamerContainer");
    studio.Camera().Object().Transform().SetParent(&*fight.CameraRoot);
    return Fight::MakeCameraRig(*studio.Scenes().Create("FightController"));
}

// Around all that can be seen and is no runner.
BoundingBox FindObstacles(const Battle::CourseView& view, const Simulation::Frame& frame) {
    BoundingBox around(BoundingBox::MaxVector3, BoundingBox::MinVector3);
    for (const auto [entity, place] : frame.Walk<Lockstep::Transform3D>()) {
        const auto shown = view.Find(entity);
        if (!shown || frame.Has<Simulation::Role>(entity)) continue;
        for (const auto& renderer : shown->FindComponents<Renderer>()) {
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
    Stock stock(studio);
    Match match(studio, stock, course, 16);
    while (match.Frame().Global().State != Simulation::EGameplayState::InProgress) match.Play(1);
    match.Play(10 * BotRound::TicksPerSecond);

    const Handle<GameObject> runner = FindRunner(match.View(), match.Frame());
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
        const Fight::CameraRig rig = MakeRig(studio);
        if (runner) rig.Control->SetTarget(&runner->Transform());
        studio.Frame(0.1);
    }
    studio.Save(file);
}

void DrawFlight(const std::filesystem::path& file, const Simulation::Course& course) {
    constexpr int width = 640, height = 360, columns = 3, rows = 2;
    Studio studio({.size = {width, height}});
    Stock stock(studio);
    Match match(studio, stock, course, 16);
    match.Play(BotRound::TicksPerSecond);
    const Fight::CameraRig rig = MakeRig(studio);
    constexpr float seconds = 5;
    Fight::AddFlight(*rig.Path, match.Frame(), seconds);
    rig.Path->PlayPath(0, nullptr);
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
    Stock stock(studio);
    Match match(studio, stock, Simulation::Courses[0], 16);
    match.Play(BotRound::TicksPerSecond);
    const Fight::CameraRig rig = MakeRig(studio);
    rig.Control->StopCameraUpdate();
    if (const auto runner = FindRunner(match.View(), match.Frame()))
        rig.Control->LookInFace(runner->Transform());
    studio.Save(file);
}

void DrawObstacles(const std::filesystem::path& file) {
    constexpr int width = 320, height = 240, columns = 7;
    Studio studio({.size = {width, height}});
    Stock stock(studio);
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
        const BoundingBox around = FindObstacles(match.View(), match.Frame());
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

#include <algorithm>

#include "app/battle/CourseView.h"
#include "simulation/headless/BotRound.h"
#include "simulation/model/text/BattleData.h"
#include "tools/art/course/CourseMaker.h"
#include "tools/art/figures/Figures.h"
#include "tools/art/figures/Motion.h"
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
          maker_(studio.Scenes(), palette_, assets_) {
        const Art::Motion motion("art/figures", wardrobe_.Skeleton());
        const auto controller = Art::ReadController("art/figures/battle.txt", motion.MakeClips());
        const Art::FigureMaker figures(studio.Scenes(), wardrobe_, controller);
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

}  // namespace

void DrawCourse(const std::filesystem::path& file, const Simulation::Course& course, bool isFromAbove) {
    Studio studio;
    Stock stock(studio);
    BotRound round(stock.Assets(), course, 16);
    Battle::CourseView view(studio.Scenes(), stock.For(course.Map.substr(4)));
    const auto play = [&](int ticks) {
        for (int i = 0; i < ticks; ++i) {
            round.Tick();
            view.Take(round.Frame());
            view.Show(1);
            studio.Frame(1.0 / BotRound::TicksPerSecond);
        }
    };
    studio.Camera().SetEnabled(false);
    while (round.Frame().Global().State != Simulation::EGameplayState::InProgress) play(1);
    play(10 * BotRound::TicksPerSecond);

    const Handle<GameObject> runner = FindRunner(view, round.Frame());
    const Vector3 place = runner ? runner->Transform().Position() : Vector3();
    studio.Camera().SetEnabled(true);
    studio.Camera().FieldOfView = 52;
    if (isFromAbove) {
        studio.Look(place + Vector3(33, 37, -14), place + Vector3(-2, -1.5f, 34));
        studio.Camera().ShadowDistance = 45;
        studio.Camera().ShadowReach = 62;
    } else {
        studio.Camera().Object().Transform().SetLocal(place + Vector3(0, 4, -5), Space::Euler({30, 0, 0}),
                                                      Vector3(1));
    }
    studio.Save(file);
}

}  // namespace Pictures

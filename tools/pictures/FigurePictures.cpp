#include <algorithm>

#include "platform/engine/animation/Animator.h"
#include "platform/engine/view/Renderers.h"
#include "tools/art/figures/Figures.h"
#include "tools/art/figures/Motion.h"
#include "tools/art/solids/Mesher.h"
#include "tools/pictures/Pictures.h"

namespace Pictures {

namespace {

using namespace Engine;

// Where figures stand for their picture.
class Floor {
public:
    explicit Floor(Studio& studio)
        : studio_(studio), palette_("art/palette.txt"), wardrobe_("art/figures", palette_) {
        const Art::Motion motion("art/figures", wardrobe_.Skeleton());
        controller_ = Art::ReadController("art/figures/battle.txt", motion.MakeClips());
        Surroundings& surroundings = studio.Application().Surroundings();
        surroundings.HasFog = false;
        surroundings.SkyTop = surroundings.SkyLow = palette_["Ice"];

        const auto floor = studio.Scenes().Create("floor")->AddComponent<MeshRenderer>();
        floor->Mesh = Art::MakeMesh(
            Art::Slab{{40, 0.5f, 40}, 0.1f, {palette_["Ice"], palette_["Ice"], Look::Backdrop}});
        floor->SetMaterials({std::make_shared<Material>()});
        floor->Object().Transform().SetLocalPosition({0, -0.5f, 0});
    }

    GameObject& Add(std::string_view outfit, float x, float degrees) {
        const auto found = std::ranges::find(wardrobe_.Outfits(), outfit, &Art::Wardrobe::Outfit::Name);
        const auto figure =
            Art::FigureMaker(studio_.Scenes(), wardrobe_, controller_).MakeFigure(*found, Art::Detail::High);
        const auto copy = studio_.Scenes().Copy(*figure);
        copy->Transform().SetLocal({x, 0, 0}, Space::Euler({0, degrees, 0}), Vector3(1));
        return *copy;
    }

private:
    Studio& studio_;
    const Art::Palette palette_;
    const Art::Wardrobe wardrobe_;
    std::shared_ptr<AnimatorController> controller_;
};

}  // namespace

void DrawFigure(const std::filesystem::path& file) {
    Studio studio;
    Floor floor(studio);
    for (int side = 0; side < 4; ++side)
        floor.Add("Pip", -2.4f + 1.6f * static_cast<float>(side), 180 + 90 * static_cast<float>(side));
    studio.Camera().FieldOfView = 22;
    studio.Look({0, 1.6f, -9}, {0, 0.95f, 0});
    studio.Frame();
    studio.Frame(0.5);
    studio.Save(file);
}

void DrawCrossFade(const std::filesystem::path& file) {
    Studio studio;
    Floor floor(studio);
    const char* const outfits[] = {"Mona", "Kito", "Lulu"};
    std::vector<Handle<Animator>> animators;
    for (int i = 0; i < 3; ++i)
        animators.push_back(
            floor.Add(outfits[i], -1.9f + 1.9f * static_cast<float>(i), 215).FindComponent<Animator>());
    studio.Camera().FieldOfView = 24;
    studio.Look({0, 1.7f, -9}, {0, 1.1f, 0});
    for (const auto& animator : animators) {
        animator->Set("MoveSpeed", 6);
        animator->Set("IsGrounded", 1);
    }
    studio.Frame();
    studio.Frame(0.45);
    // Still walking, halfway, and in the air.
    animators[1]->CrossFade(NameHash("Jump"), 0.2f);
    animators[2]->Play("Jump");
    studio.Frame(0.1);
    studio.Save(file);
}

}  // namespace Pictures

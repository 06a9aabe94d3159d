#include "tools/pictures/Cast.h"

#include <algorithm>

#include "platform/engine/view/Renderers.h"
#include "tools/art/solids/Mesher.h"

namespace Pictures {

using namespace Engine;

Cast::Cast(Studio& studio)
    : studio_(studio),
      palette_("art/palette.txt"),
      wardrobe_("art/figures", palette_),
      moves_("art/figures", wardrobe_.Skeleton()) {
    studio.Application().Surroundings().HasFog = false;
}

void Cast::AddFloor(std::string_view colour, const Vector3& place) {
    const Colour paint = palette_[colour];
    const auto floor = studio_.Scenes().Create("floor")->AddComponent<MeshRenderer>();
    floor->Mesh = Art::MakeMesh(Art::Slab{{34, 0.5f, 60}, 0.1f, {paint, paint, Look::Backdrop}});
    floor->SetMaterials({std::make_shared<Material>()});
    floor->Object().Transform().SetLocalPosition(place - Vector3(0, 0.5f, 0));
}

GameObject& Cast::Add(std::string_view outfit, const Vector3& place, float degrees) {
    return Add(*std::ranges::find(wardrobe_.Outfits(), outfit, &Art::Wardrobe::Outfit::Name), place, degrees);
}

GameObject& Cast::Add(const Art::Wardrobe::Outfit& outfit, const Vector3& place, float degrees,
                      Art::Detail detail) {
    Handle<GameObject>& figure = figures_[{outfit.Name, detail}];
    if (!figure)
        figure = Art::FigureMaker(studio_.Scenes(), wardrobe_, moves_.Battle()).MakeFigure(outfit, detail);
    const auto copy = studio_.Scenes().Copy(*figure);
    copy->Transform().SetLocal(place, Space::Euler({0, degrees, 0}), Vector3(1));
    return *copy;
}

}  // namespace Pictures

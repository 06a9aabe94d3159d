#include "tools/pictures/PictureFight.h"

#include "app/battle/view/ObstacleShows.h"
#include "tools/art/fonts/FontSource.h"

namespace Pictures {

using namespace Engine;

PictureStock::PictureStock(Scenes& scenes)
    : scenes_(scenes),
      maker_(scenes, palette_, Assets(),
             std::make_shared<FontAsset>(Art::ReadFontSource("art/fonts/game.txt"))) {
    const Art::Moves moves("art/figures", wardrobe_.Skeleton());
    const Art::FigureMaker figures(scenes, wardrobe_, moves.Battle());
    for (const Art::Wardrobe::Outfit& outfit : wardrobe_.Outfits())
        runners_.push_back(figures.MakeFigure(outfit, Art::Detail::Low));
    for (const char* const thing : {"Ball/Log", "Ball/Boulder", "Ball/Cannonball", "Ball/IceBall",
                                    "Ball/GoldenBall", "Goods/Apple", "Goods/Star"}) {
        const Handle<GameObject> made = maker_.MakeThing(thing);
        things_[made->Name()] = made;
    }
    Fight::ObstacleShows::Instance().Read("art/obstacles/kinds.txt");
}

Handle<GameObject> PictureStock::MakeCourse(std::string_view map) {
    const Handle<GameObject> course = scenes_.Copy(*maker_.MakeCourse(map));
    maker_.Finish();
    course->SetName(std::string(map.substr(map.rfind('/') + 1)));
    return course;
}

void PictureFight::Things::LoadEffect(const std::string&, const std::string& name,
                                      std::function<void(Fight::ObjectHandle)> callback) {
    const auto [made, isNew] = stock->madeEffects_.try_emplace(name);
    if (isNew) made->second = stock->effects_.Make(stock->scenes_, name);
    callback(made->second);
}

void PictureFight::Things::LoadObject(const std::string& name,
                                      std::function<void(Fight::ObjectHandle)> callback) {
    const auto thing = stock->things_.find(name);
    if (thing != stock->things_.end()) callback(thing->second);
}

void PictureFight::People::Load(int skinId, int, std::function<void(Fight::ObjectHandle)> callback) {
    const auto number = static_cast<std::size_t>(std::abs(skinId)) % stock->runners_.size();
    callback(stock->scenes_.Copy(*stock->runners_[number]));
}

}  // namespace Pictures

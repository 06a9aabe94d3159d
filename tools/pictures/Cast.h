#pragma once

#include <map>
#include <string_view>

#include "tools/art/figures/Figures.h"
#include "tools/pictures/Studio.h"

namespace Pictures {

// Everybody who can stand in a picture, on floors of one colour.
class Cast {
public:
    explicit Cast(Studio& studio);

    const Art::Palette& Palette() const noexcept { return palette_; }
    const std::vector<Art::Wardrobe::Outfit>& Outfits() const noexcept { return wardrobe_.Outfits(); }

    void AddFloor(std::string_view colour, const Vector3& place = {});
    // It looks along Z, turned by so many degrees.
    Engine::GameObject& Add(std::string_view outfit, const Vector3& place, float degrees,
                            Art::Detail detail = Art::Detail::High);

private:
    Studio& studio_;
    const Art::Palette palette_;
    const Art::Wardrobe wardrobe_;
    std::shared_ptr<Engine::AnimatorController> controller_;
    std::map<std::pair<std::string_view, Art::Detail>, Engine::Handle<Engine::GameObject>> figures_;
};

}  // namespace Pictures

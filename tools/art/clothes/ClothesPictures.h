#pragma once

#include <map>
#include <memory>
#include <set>
#include <string>

#include "platform/engine/assets/Texture.h"
#include "tools/art/figures/Wardrobe.h"

namespace Art {

// Draws the icons by which players choose clothes: one for each part of art/figures that is among `names`, by
// its name. Hair, glasses and ears are shown on a head of plain wood. Icons are 144 pixels wide and high, for
// the 96 units that they have in windows.
std::map<std::string, std::shared_ptr<Engine::Texture>> DrawClothes(const std::set<std::string>& names,
                                                                    const Palette& palette);

}  // namespace Art

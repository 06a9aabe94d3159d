#pragma once

#include <map>
#include <memory>
#include <set>
#include <string>

#include "platform/engine/assets/Texture.h"
#include "tools/art/figures/Wardrobe.h"

namespace Art {

// A picture of each part of art/figures that is among these names, by its name: what one chooses clothes by.
// What belongs on a head is shown on one of plain wood. 144 pixels wide and high, one and a half for each
// unit.
std::map<std::string, std::shared_ptr<Engine::Texture>> DrawClothes(const std::set<std::string>& names,
                                                                    const Palette& palette);

}  // namespace Art

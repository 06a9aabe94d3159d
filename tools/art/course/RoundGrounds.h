#pragma once

#include <string_view>
#include <vector>

#include "tools/art/course/Props.h"
#include "tools/art/course/Site.h"

namespace Art {

// Shows round ground, which has several boxes as colliders, with their corners on its rim. The square box has
// the tag "Tree" (this is the treetop), "Mound" or "Ship" (the deck, at least twice as long as wide); the
// other boxes are "Unseen". Returns false for any other tag.
bool AddRoundGround(Props& props, GameObject& object, const Site& site, const Site::Ground& ground,
                    std::string_view tag, std::vector<Vector4>& shores);

constexpr bool IsRound(std::string_view tag) {
    return tag == "Tree" || tag == "Mound" || tag == "Ship";
}

}  // namespace Art

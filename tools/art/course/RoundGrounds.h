#pragma once

#include <string_view>
#include <vector>

#include "tools/art/course/Props.h"
#include "tools/art/course/Site.h"

namespace Art {

// Shows ground that is round, whose colliders are boxes with corners on its rim. The square one among them
// has the tag of what it is: "Tree", of which this is the top, "Mound", or "Ship", whose deck is twice as
// long as wide or more. The others are "Unseen". Gives false for other tags.
bool AddRoundGround(Props& props, GameObject& object, const Site& site, const Site::Ground& ground,
                    std::string_view tag, std::vector<Vector4>& shores);

constexpr bool IsRound(std::string_view tag) {
    return tag == "Tree" || tag == "Mound" || tag == "Ship";
}

}  // namespace Art

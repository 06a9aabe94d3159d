#pragma once

#include <cstdint>
#include <string_view>

#include "app/core/figures/CommonSkelo.h"
#include "framework/uikit/nodes/Component.h"
#include "tables/sheets/GameDataManager.h"

namespace Quen {

// The rank that a score gives, with its stars and the way to the next one. The component has the controller
// "showStar", "starNumTxt" and the bar "segmentProgress"; its other two texts are called as the window likes.
Varnis::Ref<Kavra::Data::Rows::Segment> ShowRank(const Kui::Component& view, std::int32_t score,
                                                 std::string_view name, std::string_view progress);

// The badge of a rank comes in with its sound, and then moves for as long as it shows.
Varnis::Task<> ShowBadge(CommonSkelo& badge, Kui::Ref<Kui::Graph> graph,
                         const Kavra::Data::Rows::Segment& rank);

}  // namespace Quen

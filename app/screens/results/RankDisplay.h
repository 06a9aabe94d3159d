#pragma once

#include <cstdint>
#include <string_view>

#include "app/core/figures/CommonSkelo.h"
#include "framework/uikit/nodes/Component.h"
#include "tables/sheets/GameDataManager.h"

namespace Quen {

// Shows the rank that belongs to a score, with its stars and the progress to the next one. `view` needs the
// controller "showStar", the text "starNumTxt" and the bar "segmentProgress". `name` and `progress` are the
// names of two more texts.
Varnis::Ref<Kavra::Data::Rows::Segment> ShowRank(const Kui::Component& view, std::int32_t score,
                                                 std::string_view name, std::string_view progress);

// Shows the badge of a rank with its sound. The badge then moves until it is removed.
Varnis::Task<> ShowBadge(CommonSkelo& badge, Kui::Ref<Kui::Graph> graph,
                         const Kavra::Data::Rows::Segment& rank);

}  // namespace Quen

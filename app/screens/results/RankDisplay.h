#pragma once

#include <cstdint>
#include <string_view>

#include "client/data/GameDataManager.h"
#include "framework/uikit/nodes/Component.h"

namespace Quen {

// The rank that a score gives, with its stars and the way to the next one. The component has the controller
// "showStar", "starNumTxt" and the bar "segmentProgress"; its other two texts are called as the window likes.
Varnis::Ref<Kavra::Data::Rows::Segment> ShowRank(const Kui::Component& view, std::int32_t score,
                                                 std::string_view name, std::string_view progress);

}  // namespace Quen

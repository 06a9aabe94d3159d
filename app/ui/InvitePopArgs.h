#pragma once

#include <cstdint>

#include "app/core/IArgs.h"

namespace Quen {

struct InvitePopArgs final : IArgs {
    bool IsInvite = false;          // or he is invited himself
    std::int32_t SegmentScore = 0;  // of those whom he can invite, about
};

}  // namespace Quen

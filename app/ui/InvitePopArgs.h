#pragma once

#include <cstdint>

#include "app/core/IArgs.h"
#include "protocol/messages/friend/Friends.schema.h"

namespace Quen {

struct InvitePopArgs final : IArgs {
    // The player is asked to come. Null when he looks for others himself.
    Varnis::Ref<Kavra::Data::Info::CLInviteNty> Invitation;
    std::int32_t SegmentScore = 0;  // of who leads the team
};

}  // namespace Quen

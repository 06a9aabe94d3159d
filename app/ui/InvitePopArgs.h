#pragma once

#include <cstdint>

#include "app/core/IArgs.h"
#include "protocol/messages/friend/Friends.schema.h"

namespace Quen {

struct InvitePopArgs final : IArgs {
    // Somebody invites the player. Null when the player looks for others to invite.
    Varnis::Ref<Kavra::Data::Info::CLInviteNty> Invitation;
    std::int32_t SegmentScore = 0;  // ranking points of the team's leader
};

}  // namespace Quen

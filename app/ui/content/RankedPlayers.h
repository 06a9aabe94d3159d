#pragma once

#include <cstdint>
#include <vector>

#include "client/modules/RankModule.h"
#include "protocol/messages/role/Roles.schema.h"

namespace Quen {

struct RankedPlayer {
    Varnis::Ref<Kavra::Data::Info::QuenRoleSnap> Player;
    std::int64_t Score;
};

// Those of a board, in its order. Rows that tell of nobody are left out, and no board has none.
std::vector<RankedPlayer> RankedPlayers(const Kavra::Client::Modules::RankModule::Board& board);

}  // namespace Quen

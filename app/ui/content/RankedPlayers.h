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

// The players of a ranking, in its order. Rows without a player are left out. Empty for a null board.
std::vector<RankedPlayer> RankedPlayers(const Kavra::Client::Modules::RankModule::Board& board);
// The row of who plays here, or the end.
std::vector<RankedPlayer>::const_iterator FindOwn(const std::vector<RankedPlayer>& players);

}  // namespace Quen

#include "app/ui/content/RankedPlayers.h"

#include <algorithm>

#include "app/ui/Utilities.h"

namespace Quen {

std::vector<RankedPlayer> RankedPlayers(const Kavra::Client::Modules::RankModule::Board& board) {
    std::vector<RankedPlayer> players;
    if (!board) return players;
    for (const auto& row : *board)
        if (const auto player = row ? row->roleSnap.As<Kavra::Data::Info::QuenRoleSnap>() : nullptr)
            players.push_back({player, row->score});
    return players;
}

std::vector<RankedPlayer>::const_iterator FindOwn(const std::vector<RankedPlayer>& players) {
    return std::ranges::find_if(players,
                                [](const RankedPlayer& one) { return Utilities::IsSelf(one.Player->uuid); });
}

}  // namespace Quen

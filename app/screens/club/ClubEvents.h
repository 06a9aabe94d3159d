#pragma once

#include "app/core/ClientFollower.h"
#include "client/modules/ClubModule.h"

// What pages about the own club hear of, as places for ClientFollower::Register. They hear it also while they
// are closed, and then have to leave the server alone.
namespace Quen::ClubEvents {

// Somebody has earned stars.
inline constexpr auto Score = [](ClientFollower::Client & client) -> auto& {
    return client.ClubModule->OnClubScoreChanged;
};
// Members or applicants have come, gone, or left the game.
inline constexpr auto People = [](ClientFollower::Client & client) -> auto& {
    return client.ClubModule->OnClubApplyChanged;
};

}  // namespace Quen::ClubEvents

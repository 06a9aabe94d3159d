#pragma once

#include "app/core/ClientFollower.h"
#include "client/modules/ClubModule.h"

// Events about the player's club, in the same form as ClientEvents.
namespace Quen::ClubEvents {

// The player has joined or left a club, or the club has other data.
inline auto& State(ClientFollower::Client& client) {
    return client.ClubModule->OnClubStateChanged;
}
// A member has earned points.
inline auto& Score(ClientFollower::Client& client) {
    return client.ClubModule->OnClubScoreChanged;
}
// Members or applicants have come, gone, or changed their state.
inline auto& People(ClientFollower::Client& client) {
    return client.ClubModule->OnClubApplyChanged;
}

}  // namespace Quen::ClubEvents

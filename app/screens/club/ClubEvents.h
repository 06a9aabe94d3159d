#pragma once

#include "app/core/ClientFollower.h"
#include "client/modules/ClubModule.h"

// Events about the player's club, in the form that ClientFollower::Register takes. Pages hear them also while
// they are closed, and must not ask the server then.
namespace Quen::ClubEvents {

// A member has earned points.
inline constexpr auto Score = [](ClientFollower::Client & client) -> auto& {
    return client.ClubModule->OnClubScoreChanged;
};
// Members or applicants have come, gone, or changed their state.
inline constexpr auto People = [](ClientFollower::Client & client) -> auto& {
    return client.ClubModule->OnClubApplyChanged;
};

}  // namespace Quen::ClubEvents

#pragma once

#include "app/core/IArgs.h"
#include "framework/core/base/Text.h"

namespace Quen {

// Shows the room of a team.
struct OrganizeRoomArgs final : IArgs {
    explicit OrganizeRoomArgs(Varnis::Text teamId = nullptr, bool isRefresh = true)
        : TeamId(std::move(teamId)), IsRefresh(isRefresh) {}

    Varnis::Text TeamId;  // null for a new team
    bool IsRefresh;       // false keeps the team that the player is in
};

}  // namespace Quen

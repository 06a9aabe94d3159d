#pragma once

#include "app/core/IArgs.h"
#include "framework/core/base/Text.h"

namespace Quen {

// Which team's room to show.
struct OrganizeRoomArgs final : IArgs {
    explicit OrganizeRoomArgs(Varnis::Text teamId = nullptr, bool isRefresh = true)
        : TeamId(std::move(teamId)), IsRefresh(isRefresh) {}

    Varnis::Text TeamId;  // null for a new team
    bool IsRefresh;       // false for the team that is there already
};

}  // namespace Quen

#pragma once

#include <cstdint>

#include "app/core/IArgs.h"

namespace Quen {

// For PrixGame: opens the page of this cup at once.
struct PrixGameWndArgs final : IArgs {
    explicit PrixGameWndArgs(std::int32_t gameId) : ShowGameId(gameId) {}

    std::int32_t ShowGameId;
};

}  // namespace Quen

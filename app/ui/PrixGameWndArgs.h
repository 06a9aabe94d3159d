#pragma once

#include <cstdint>

#include "app/core/IArgs.h"

namespace Quen {

// Opens the window PrixGame at the page of one cup.
struct PrixGameWndArgs final : IArgs {
    explicit PrixGameWndArgs(std::int32_t gameId) : ShowGameId(gameId) {}

    std::int32_t ShowGameId;
};

}  // namespace Quen

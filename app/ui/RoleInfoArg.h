#pragma once

#include <string>

#include "app/core/IArgs.h"

namespace Quen {

// Whose profile to show.
struct RoleInfoArg final : IArgs {
    std::string uuid;
};

}  // namespace Quen

#pragma once

#include <string>

#include "app/core/IArgs.h"

namespace Quen {

// Opens the profile of the player with this id.
struct RoleInfoArg final : IArgs {
    std::string uuid;
    bool beginsWithSkills = false;  // for the player himself; nobody sees those of others
};

}  // namespace Quen

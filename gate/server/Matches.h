#pragma once

#include "gate/server/Player.h"
#include "protocol/data/GameEnums.schema.h"
#include "protocol/service/GameTeam.h"

// What other services ask about teams and matches.
namespace Gate::Server::Matches {

// Where somebody is, as his friends see it. StateChanged tells when it is another one.
Kavra::Data::Info::PlayerState StateOf(const Player& player);

// With whom he enters matches, or null.
Ref<Kavra::Data::Info::GameTeam> TeamOf(const Player& player);

}  // namespace Gate::Server::Matches

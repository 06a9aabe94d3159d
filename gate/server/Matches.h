#pragma once

#include <cstdint>
#include <vector>

#include "framework/io/messages/Messages.schema.h"
#include "gate/server/Player.h"
#include "protocol/data/GameEnums.schema.h"
#include "protocol/service/GameTeam.h"

// What other services ask about teams and matches.
namespace Gate::Server::Matches {

// Where somebody is, as his friends see it.
Kavra::Data::Info::PlayerState StateOf(const Player& player);
// For who changes that. Nothing for a role that there is not.
void TellState(const Lobby& lobby, const Text& roleId);

// Whether he races, and his client computes another race than most others.
bool IsAstray(const Player& player);

// With whom he enters matches, or null.
Ref<Kavra::Data::Info::GameTeam> TeamOf(const Player& player);

// Whether these can look for others together. 200, or the code of the answer to the player who asks, which
// names another one who has no tries left.
std::int32_t MayStart(const Player& player, const std::vector<Player*>& members,
                      Kavra::Data::Info::GameMode mode, std::int32_t teamTemplate,
                      Varnis::Protocol::Response& answer);

}  // namespace Gate::Server::Matches

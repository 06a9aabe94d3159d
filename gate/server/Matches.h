#pragma once

#include <cstdint>
#include <vector>

#include "framework/io/messages/Messages.schema.h"
#include "gate/server/Player.h"
#include "protocol/data/GameEnums.schema.h"
#include "protocol/service/GameTeam.h"

// What other services ask about teams and matches.
namespace Gate::Server::Matches {

// What the player does now, as his friends see it.
Kavra::Data::Info::PlayerState StateOf(const Player& player);
// Tells the friends of a player what he does now. Call it after each change of that. Does nothing for an
// unknown role.
void TellState(const Lobby& lobby, const Text& roleId);

// The player's team for matches, or null.
Ref<Kavra::Data::Info::GameTeam> TeamOf(const Player& player);

// Whether these members can look for a match together. 200, or the code of the answer to `player`. When
// another member has no tries left, the text of the answer names him.
std::int32_t MayStart(const Player& player, const std::vector<Player*>& members,
                      Kavra::Data::Info::GameMode mode, std::int32_t teamTemplate,
                      Varnis::Protocol::Response& answer);

}  // namespace Gate::Server::Matches

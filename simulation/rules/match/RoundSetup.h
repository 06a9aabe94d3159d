#pragma once

#include <string>
#include <vector>

#include "platform/lockstep/assets/AssetDatabase.h"
#include "simulation/model/frame/Frame.h"

// Functions that fill the configuration of a round, for everybody who leads a match.
namespace Simulation {

// Sets the map, and its settings if it has some.
void SetMap(RuntimeConfig& config, const Lockstep::AssetDatabase& assets, const Lockstep::AssetBase& map);

// A participant with the usual character. Raises IOException when the assets have no such character.
RuntimePlayer MakePlayer(const Lockstep::AssetDatabase& assets, EPlayerType type, int userId,
                         std::string name);

// The bots that have passed the round of this frame and play on, in the order in which they joined the match.
// People who have passed get their places first. Bots beyond `playerCount` are left out.
std::vector<RuntimePlayer> BotsOfNextRound(const Frame& frame, int playerCount);

}  // namespace Simulation

#pragma once

#include <string>
#include <vector>

#include "platform/lockstep/assets/AssetDatabase.h"
#include "simulation/model/frame/Frame.h"

// What whoever leads a match fills into the configuration of a round.
namespace Simulation {

// With its settings, if it has some.
void SetMap(RuntimeConfig& config, const Lockstep::AssetDatabase& assets, const Lockstep::AssetBase& map);

// Somebody with the character that everybody has. Raises IOException when the data has none.
RuntimePlayer MakePlayer(const Lockstep::AssetDatabase& assets, EPlayerType type, int userId,
                         std::string name);

// The bots that passed the round of this frame and play on, in the order in which they passed. People who
// passed have their place first; whoever is beyond `playerCount` stays behind.
std::vector<RuntimePlayer> BotsOfNextRound(const Frame& frame, int playerCount);

}  // namespace Simulation

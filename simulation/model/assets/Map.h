#pragma once

#include <string>
#include <vector>

#include "platform/lockstep/assets/AssetBase.h"

namespace Simulation {

// A map whose entities have names, by which people tell them apart and entities refer to each other.
class Map : public Lockstep::MapAsset {
public:
    std::vector<std::string> Names;  // of Entities, in the same order
};

}  // namespace Simulation

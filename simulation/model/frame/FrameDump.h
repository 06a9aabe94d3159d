#pragma once

#include <string>

#include "simulation/model/frame/Frame.h"

namespace Simulation {

// All that the checksum covers, as text. FirstDifference tells where two dumps part.
std::string DumpFrame(const Frame& frame);
// The configuration alone.
std::string DumpConfig(const RuntimeConfig& config);

}  // namespace Simulation

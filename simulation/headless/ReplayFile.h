#pragma once

#include <cstdint>
#include <filesystem>
#include <span>
#include <vector>

// Recorded matches as files.
namespace Simulation {

// `recording` is what Lockstep::Runner::Recording gave.
void SaveReplay(const std::filesystem::path& path, std::span<const std::uint8_t> recording);

// For Lockstep::StartParameters::ReplayProvider. Raises FormatException for a file that is not a complete
// replay from this version of the game, and IOException for one that cannot be read.
std::vector<std::uint8_t> LoadReplay(const std::filesystem::path& path);

}  // namespace Simulation

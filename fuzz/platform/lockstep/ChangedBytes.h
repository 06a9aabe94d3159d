#pragma once

#include <cstdint>
#include <string_view>
#include <vector>

namespace Lockstep {

// A valid snapshot with some bytes changed. `changes` has three bytes for each change: two for the place, and
// the new value.
inline std::vector<std::uint8_t> ChangedBytes(std::vector<std::uint8_t> snapshot, std::string_view changes) {
    for (; changes.size() >= 3; changes.remove_prefix(3)) {
        const auto byte = [&](int index) { return static_cast<std::uint8_t>(changes[index]); };
        snapshot[(byte(0) | byte(1) << 8) % snapshot.size()] = byte(2);
    }
    return snapshot;
}

}  // namespace Lockstep

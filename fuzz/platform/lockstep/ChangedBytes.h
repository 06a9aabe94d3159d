#pragma once

#include <cstdint>
#include <string_view>
#include <vector>

namespace Lockstep {

// A sound snapshot with single bytes changed. There are three bytes for each change: where, and the new
// value.
inline std::vector<std::uint8_t> ChangedBytes(std::vector<std::uint8_t> snapshot, std::string_view changes) {
    for (; changes.size() >= 3; changes.remove_prefix(3)) {
        const auto byte = [&](int index) { return static_cast<std::uint8_t>(changes[index]); };
        snapshot[(byte(0) | byte(1) << 8) % snapshot.size()] = byte(2);
    }
    return snapshot;
}

}  // namespace Lockstep

#pragma once

#include <compare>
#include <cstdint>
#include <string>

namespace Lockstep {

// Names an entity by its place and the version of that place. Once the entity is destroyed, the reference
// names nothing any more, also when another entity takes the place. All zeros name nothing.
struct EntityRef {
    std::int32_t Index = 0;
    std::int32_t Version = 0;

    constexpr explicit operator bool() const noexcept { return Version != 0; }
    // For logs and dumps.
    std::string ToString() const {
        return *this ? std::to_string(Index) + '.' + std::to_string(Version) : "none";
    }
    friend constexpr auto operator<=>(EntityRef, EntityRef) noexcept = default;
};

}  // namespace Lockstep

#pragma once

#include <compare>
#include <cstdint>
#include <string>

namespace Lockstep {

// Names an asset, the same one on all machines. 0 names none. Ids with the top bit set belong to assets that
// were made for one match.
struct AssetGuid {
    static constexpr std::int64_t DynamicBit = INT64_MIN;

    std::int64_t Value = 0;

    constexpr explicit operator bool() const noexcept { return Value != 0; }
    constexpr bool IsDynamic() const noexcept { return Value < 0; }
    // 16 hexadecimal digits in square brackets.
    std::string ToString() const;
    friend constexpr auto operator<=>(AssetGuid, AssetGuid) noexcept = default;
};

// Names an asset of class T.
template <class T>
struct AssetRef {
    AssetGuid Id;

    constexpr explicit operator bool() const noexcept { return static_cast<bool>(Id); }
    std::string ToString() const { return "Id: " + Id.ToString(); }
    friend constexpr bool operator==(AssetRef, AssetRef) noexcept = default;
};

}  // namespace Lockstep

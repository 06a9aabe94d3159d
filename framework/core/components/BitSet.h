#pragma once

#include <concepts>
#include <cstdint>

#include "framework/core/components/BitMask.h"

namespace Varnis {

// A handful of flags in one integer, kept inside the record that they describe. Bits count as in BitMask.
template <std::integral MaskType>
class BitSet {
public:
    constexpr BitSet() = default;
    constexpr explicit BitSet(MaskType mask) : mask_(mask) {}

    constexpr MaskType Mask() const { return mask_; }
    constexpr void SetMask(MaskType mask) { mask_ = mask; }

    constexpr bool Get(int i) const { return BitMask::BitGetMask(mask_, i); }
    // Returns `value`.
    constexpr bool Set(int i, bool value) {
        BitMask::BitSetMask(mask_, i, value);
        return value;
    }

    // The mask in its full width, never as a number of variable length.
    template <class Archive>
    void io(Archive& archive) {
        if constexpr (std::same_as<MaskType, std::uint8_t>) {
            archive.U8(mask_);
        } else if constexpr (std::same_as<MaskType, std::int16_t>) {
            archive.S16(mask_);
        } else if constexpr (std::same_as<MaskType, std::int32_t>) {
            archive.S32(mask_);
        } else {
            archive.S64(mask_);
        }
    }

private:
    MaskType mask_ = 0;
};

using BitSet8 = BitSet<std::uint8_t>;
using BitSet16 = BitSet<std::int16_t>;
using BitSet32 = BitSet<std::int32_t>;
using BitSet64 = BitSet<std::int64_t>;

}  // namespace Varnis

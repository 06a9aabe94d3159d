#pragma once

#include <algorithm>
#include <cstddef>
#include <cstdint>
#include <vector>

#include "framework/core/components/BitMask.h"

namespace Varnis {

// Flags without a highest number. Flag i is bit i % 8 of byte i / 8; there are as many bytes as Set has
// reached.
class BitSetVector {
public:
    // With room for `capacity` bytes before it grows.
    explicit BitSetVector(int capacity = 1) { masks_.reserve(static_cast<std::size_t>(capacity)); }

    bool Get(int i) const {
        const std::size_t index = ByteOf(i);
        return index < masks_.size() && BitMask::BitGetMask(masks_[index], i % 8);
    }

    // Clearing a flag, too, adds the missing bytes up to its own.
    void Set(int i, bool value) {
        const std::size_t index = ByteOf(i);
        if (index >= masks_.size()) masks_.resize(index + 1);
        BitMask::BitSetMask(masks_[index], i % 8, value);
    }

    // Clears every flag; the bytes stay.
    void Clear() { std::fill(masks_.begin(), masks_.end(), std::uint8_t{0}); }

    bool IsEmpty() const {
        return std::all_of(masks_.begin(), masks_.end(), [](std::uint8_t mask) { return mask == 0; });
    }

    // No flag at or above this number is set.
    int CurrentBitCount() const { return static_cast<int>(masks_.capacity()) * 8; }

    // A list of bytes.
    template <class Archive>
    void io(Archive& archive) {
        archive.List(masks_, [&archive](std::uint8_t& mask) { archive.U8(mask); });
    }

private:
    // A negative number becomes larger than any size.
    static std::size_t ByteOf(int i) { return static_cast<std::size_t>(i) / 8; }

    std::vector<std::uint8_t> masks_;
};

}  // namespace Varnis

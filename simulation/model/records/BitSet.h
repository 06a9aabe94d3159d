#pragma once

#include <array>
#include <cstdint>
#include <stdexcept>

#include "platform/lockstep/stream/FrameSerializer.h"
#include "simulation/model/records/FramePrinter.h"
#include "simulation/model/records/HashCode.h"

namespace Simulation {

// A fixed number of bits in a frame. All zeros is the empty set.
template <int Bits, std::int32_t HashSeed>
struct BitSet {
    static constexpr int BitsSize = Bits;
    static constexpr int Words = (Bits + 63) / 64;

    // Bit i is bit i % 64 of word i / 64.
    std::array<std::uint64_t, Words> bits{};

    // Raises std::invalid_argument for another number of words.
    static BitSet FromArray(std::span<const std::uint64_t> values) {
        if (values.size() != Words) throw std::invalid_argument("values");
        BitSet set;
        std::copy(values.begin(), values.end(), set.bits.begin());
        return set;
    }

    static constexpr int Length() noexcept { return Bits; }
    // These raise std::out_of_range for a bit that the set does not have.
    void Set(int bit) {
        Check(bit);
        bits[bit / 64] |= Mask(bit);
    }
    void Clear(int bit) {
        Check(bit);
        bits[bit / 64] &= ~Mask(bit);
    }
    // The bit has to be one of the set.
    bool IsSet(int bit) const noexcept { return (bits[bit / 64] & Mask(bit)) != 0; }
    void ClearAll() noexcept { bits = {}; }

    std::int32_t GetHashCode() const noexcept {
        std::int32_t hash = 0;
        for (const std::uint64_t word : bits) hash = hash * 31 + HashOf(static_cast<std::int64_t>(word));
        return HashSeed * 31 + hash;
    }
    static void Serialize(BitSet* set, Lockstep::FrameSerializer& serializer) {
        serializer.Stream.Serialize(std::span(set->bits));
    }
    // A line for each word, its lowest bit first.
    static void Print(const BitSet* set, FramePrinter& printer) {
        std::string line;
        for (int bit = 0; bit < Bits; ++bit) {
            line += set->IsSet(bit) ? '1' : '0';
            if (bit % 64 < 63 && bit + 1 < Bits) {
                line += ' ';
                continue;
            }
            printer.PrintLine(line, {});
            line.clear();
        }
    }

private:
    static constexpr std::uint64_t Mask(int bit) noexcept { return std::uint64_t{1} << bit % 64; }
    static void Check(int bit) {
        if (static_cast<std::uint32_t>(bit) >= Bits) throw std::out_of_range("bit");
    }
};

using BitSet32 = BitSet<32, 53>;
using BitSet128 = BitSet<128, 41>;
using BitSet256 = BitSet<256, 47>;
using BitSet512 = BitSet<512, 61>;
using BitSet1024 = BitSet<1024, 37>;
using BitSet2048 = BitSet<2048, 43>;
using BitSet4096 = BitSet<4096, 59>;

}  // namespace Simulation

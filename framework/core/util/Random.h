#pragma once

#include <cstdint>
#include <random>

#include "framework/core/base/Exceptions.h"

namespace Varnis {

// A pseudo-random generator for everything but secrets and the battle simulation. The same seed gives the
// same draws everywhere. Not for use by several threads at once.
class Random {
public:
    // Seeded by the time of its making.
    Random();
    explicit Random(std::uint64_t seed) : engine_(seed) {}

    // Uniform in [0, end). An end below 0 raises ArgumentException; 0 gives 0.
    std::int32_t Next(std::int32_t end) { return Next(0, end); }

    // Uniform in [begin, end); begin when the two are equal. An end below begin raises ArgumentException.
    std::int32_t Next(std::int32_t begin, std::int32_t end) {
        if (end < begin) throw ArgumentException("The end of a random range lies before its beginning.");
        const auto width = static_cast<std::uint64_t>(std::int64_t{end} - begin);
        // The upper half of a 64-bit product spreads the draws evenly but for one part in four thousand
        // million.
        return static_cast<std::int32_t>(begin +
                                         static_cast<std::int64_t>(((engine_() >> 32) * width) >> 32));
    }

    // Uniform in [0, 1).
    double NextDouble() { return static_cast<double>(engine_() >> 11) * 0x1p-53; }

private:
    std::mt19937_64 engine_;
};

}  // namespace Varnis

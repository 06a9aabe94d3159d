#pragma once

#include <cstdint>

namespace Art {

// Random numbers, which are the same in every run.
class Dice {
public:
    // A number from 0 to `most`.
    float Roll(float most) {
        state_ = state_ * 1664525 + 1013904223;
        return static_cast<float>(state_ >> 8) / (1 << 24) * most;
    }

private:
    std::uint32_t state_ = 7;
};

}  // namespace Art

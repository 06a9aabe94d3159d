#pragma once

#include <cstdint>
#include <span>
#include <vector>

#include "platform/sound/ISpeakers.h"

namespace Sound {

// Keeps loud moments from being cut off: it adds up what all voices are about to play, and tells how much
// quieter they have to be. A few voices at a time stay as loud as they are.
class Limiter {
public:
    // The loudest sum that the voices may reach, where 1 is the largest sample.
    static constexpr float kCeiling = 0.69f;

    struct Gains {
        float All = 1;  // for all voices; falls at once and rises slowly
        // In addition, for voices that begin in this frame: a device takes a moment to turn the others down.
        float New = 1;
    };
    // Call it once a frame. `seconds` is the time since the last call.
    Gains Next(std::span<const Voice> voices, double seconds);

private:
    // Sums of the samples from now on: left, right, left.
    using Sums = std::vector<float>;
    static void Add(const Voice& voice, double seconds, Sums& sums);

    float gain_ = 1;
    std::uint64_t lastNumber_ = 0;
    Sums known_;
    Sums new_;
};

}  // namespace Sound

#pragma once

#include <cstdint>
#include <span>
#include <vector>

#include "platform/sound/ISpeakers.h"

namespace Sound {

// Leaves room for everything at once: it adds up what all voices are about to play, and tells how much
// quieter they have to be so that none of it is cut off. Few at a time are left as they are.
class Limiter {
public:
    // What a mix may reach, from 0 to 1.
    static constexpr float kCeiling = 0.69f;

    struct Gains {
        float All = 1;  // goes down at once, and comes back slowly
        // Of those that begin now, besides: a device takes a moment to turn the others down.
        float New = 1;
    };
    // Once a frame, `seconds` after the call before.
    Gains Next(std::span<const Voice> voices, double seconds);

private:
    // Of both sides in turns, from now on.
    using Sums = std::vector<float>;
    static void Add(const Voice& voice, double seconds, Sums& sums);

    float gain_ = 1;
    std::uint64_t lastNumber_ = 0;
    Sums known_;
    Sums new_;
};

}  // namespace Sound

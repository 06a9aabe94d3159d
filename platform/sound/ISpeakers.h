#pragma once

#include <cstdint>
#include <memory>
#include <optional>
#include <span>

#include "base/geometry/Vector3.h"
#include "platform/sound/Clip.h"

namespace Sound {

// One clip that sounds.
struct Voice {
    std::uint64_t number = 0;  // its own for as long as it sounds
    std::shared_ptr<const Clip> clip;
    double seconds = 0;  // how much of the clip has passed
    bool isLooping = false;
    float gain = 1;  // from 0 to 1; volume, group and distance are in it
    // Where it comes from, as the listener has it: X to the right, Y up, Z ahead. Null when it has no place.
    std::optional<Varnis::Geometry::Vector3> from;
};

// Makes voices heard. When one ends is for the caller to say, so nothing ever waits for a device.
class ISpeakers {
public:
    virtual ~ISpeakers() = default;

    // Once a frame, `seconds` after the call before: all voices that sound now, in the order of their
    // numbers. One that is no longer there falls silent.
    virtual void Play(std::span<const Voice> voices, double seconds) = 0;
};

}  // namespace Sound

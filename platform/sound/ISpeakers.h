#pragma once

#include <cstdint>
#include <memory>
#include <optional>
#include <span>

#include "base/geometry/Vector3.h"
#include "platform/sound/Clip.h"

namespace Sound {

// One clip that is playing.
struct Voice {
    std::uint64_t number = 0;  // unique; a voice that begins later has a larger one
    std::shared_ptr<const Clip> clip;
    double seconds = 0;  // the position in the clip
    bool isLooping = false;
    float gain = 1;  // from 0 to 1; includes the volumes of source and group, and the distance
    // Where the sound comes from, in metres from the listener: X to the right, Y up, Z ahead. Null for a
    // sound without a place.
    std::optional<Varnis::Geometry::Vector3> from;
};

// Plays voices. The caller decides when a voice ends, so nothing ever waits for a device.
class ISpeakers {
public:
    virtual ~ISpeakers() = default;

    // Call it once a frame with all voices that sound now, in the order of their numbers. `seconds` is the
    // time since the last call. A voice that is missing from the list falls silent.
    virtual void Play(std::span<const Voice> voices, double seconds) = 0;
};

}  // namespace Sound

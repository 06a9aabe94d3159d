#pragma once

#include <array>

namespace Sound {

// What the player sets the volume of. The master group holds the others.
enum class Group { Master, Music, Effects };

// The volumes of the groups in dB, from -80, which is silence, to 0, which changes nothing.
class Mixer {
public:
    static constexpr float kSilence = -80;

    float Volume(Group group) const noexcept { return volumes_[static_cast<std::size_t>(group)]; }
    // Values beyond the ends become those; what is no number becomes silence.
    void SetVolume(Group group, float decibels) noexcept;

    // What samples of that group are multiplied with, the master's volume included.
    float Gain(Group group) const noexcept;

private:
    std::array<float, 3> volumes_ = {};
};

}  // namespace Sound

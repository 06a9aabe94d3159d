#pragma once

#include <array>

namespace Sound {

// Groups of sounds whose volume the player sets. The master group applies to all of them.
enum class Group { Master, Music, Effects };

// The volumes of the groups in dB, from -80, which is silence, to 0, which changes nothing.
class Mixer {
public:
    static constexpr float kSilence = -80;

    float Volume(Group group) const noexcept { return volumes_[static_cast<std::size_t>(group)]; }
    // Values outside of the range become its nearest end; NaN becomes silence.
    void SetVolume(Group group, float decibels) noexcept;

    // The factor for samples of this group, from 0 to 1, which includes the master's volume.
    float Gain(Group group) const noexcept;

private:
    std::array<float, 3> volumes_ = {};
};

}  // namespace Sound

/*
 * Turns the volumes of a group and the master, in decibels, into one factor for samples.
 */
#include "platform/sound/Mixer.h"

#include <algorithm>
#include <cmath>

namespace Sound {

void Mixer::SetVolume(Group group, float decibels) noexcept {
    volumes_[static_cast<std::size_t>(group)] = decibels > kSilence ? std::min(decibels, 0.0f) : kSilence;
}

float Mixer::Gain(Group group) const noexcept {
    const float own = Volume(group);
    const float master = group == Group::Master ? 0 : Volume(Group::Master);
    // For example, -14 dB under a master at -6 dB gives 10^(-20 / 20) = 0.1.
    return own > kSilence && master > kSilence ? std::pow(10.0f, (own + master) / 20) : 0;
}

}  // namespace Sound

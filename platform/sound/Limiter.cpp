#include "platform/sound/Limiter.h"

#include <algorithm>
#include <cmath>

namespace Sound {

namespace {

constexpr int kRate = 44100;
// Samples to look ahead: 50 ms, which is longer than a frame usually takes, since the next call comes a frame
// later.
constexpr std::size_t kAhead = kRate / 20;
// Samples (25 ms) that pass before a device has changed the volume of a voice.
constexpr std::size_t kMoment = kRate / 40;
constexpr double kSecondsBack = 0.5;

}  // namespace

void Limiter::Add(const Voice& voice, double seconds, Sums& sums) {
    // The side on which the sound is gets more of it.
    constexpr float most = 0.7f;
    const float side = voice.from ? most * voice.from->X / std::max(voice.from->Length(), 1.0f) : 0;
    const float left = voice.gain * (1 - side) / 32768, right = voice.gain * (1 + side) / 32768;

    const Clip& clip = *voice.clip;
    const auto channels = static_cast<std::size_t>(clip.Channels());
    const std::size_t length = clip.Samples().size() / channels;
    const double step = static_cast<double>(clip.Rate()) / kRate;
    double at = seconds * clip.Rate();
    for (std::size_t i = 0; i < kAhead; ++i, at += step) {
        auto sample = static_cast<std::size_t>(at);
        if (sample >= length) {
            if (!voice.isLooping) return;
            sample %= length;
        }
        const std::int16_t* const both = clip.Samples().data() + sample * channels;
        sums[2 * i] += static_cast<float>(both[0]) * left;
        sums[2 * i + 1] += static_cast<float>(both[channels - 1]) * right;
    }
}

Limiter::Gains Limiter::Next(std::span<const Voice> voices, double seconds) {
    known_.assign(2 * kAhead, 0);
    new_.assign(2 * kAhead, 0);
    for (const Voice& voice : voices) {
        const bool isNew = voice.number > lastNumber_;
        // A voice that has begun within this frame is played from its first sample.
        Add(voice, isNew && voice.seconds <= seconds ? 0 : voice.seconds, isNew ? new_ : known_);
    }
    if (!voices.empty()) lastNumber_ = std::max(lastNumber_, voices.back().number);

    float peak = kCeiling;
    for (std::size_t i = 0; i < known_.size(); ++i) peak = std::max(peak, std::abs(known_[i] + new_[i]));
    const float before = gain_;
    gain_ = std::min(gain_ + static_cast<float>(seconds / kSecondsBack), kCeiling / peak);

    // A new voice stays audible, however loud the others are.
    constexpr float least = 0.05f;
    Gains gains{gain_, 1};
    for (std::size_t i = 0; i < 2 * kMoment; ++i) {
        const float room = kCeiling - std::abs(known_[i]) * std::max(before, gain_);
        const float wanted = std::abs(new_[i]) * gain_;
        if (wanted > room) gains.New = std::min(gains.New, std::max(room / wanted, least));
    }
    return gains;
}

}  // namespace Sound

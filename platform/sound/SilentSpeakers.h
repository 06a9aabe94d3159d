#pragma once

#include <vector>

#include "platform/sound/ISpeakers.h"

namespace Sound {

// Plays nothing. For machines without a sound device, and for tests, which ask for the voices that would
// sound.
class SilentSpeakers final : public ISpeakers {
public:
    void Play(std::span<const Voice> voices, double) override {
        voices_.assign(voices.begin(), voices.end());
    }

    const std::vector<Voice>& Voices() const noexcept { return voices_; }

private:
    std::vector<Voice> voices_;
};

}  // namespace Sound

#include "platform/desktop/sound/Speakers.h"

#include <AL/alext.h>
#include <iostream>
#include <stdexcept>

#include "platform/desktop/sound/Mix.h"

namespace Desktop {

namespace {

std::unique_ptr<Mix> Open() {
    // 44100 is the rate of our own sounds. HRTF and OpenAL's limiter are off, also with headphones: Mix and
    // Sound::Limiter do that work.
    constexpr ALCint kAttributes[] = {ALC_FREQUENCY, 44100, ALC_HRTF_SOFT, ALC_FALSE, ALC_OUTPUT_LIMITER_SOFT,
                                      ALC_FALSE,     0};
    return std::make_unique<Mix>(alcOpenDevice(nullptr), kAttributes);
}

}  // namespace

Speakers::Speakers() : mix_(Open()) {}

std::shared_ptr<Speakers> Speakers::Find() {
    try {
        return std::make_shared<Speakers>();
    } catch (const std::runtime_error& error) {
        std::cout << "You will hear nothing: " << error.what() << '\n';
        return nullptr;
    }
}

Speakers::~Speakers() = default;

void Speakers::Play(std::span<const Sound::Voice> voices, double seconds) {
    if (!IsConnected()) Reconnect(seconds);
    if (mix_ != nullptr) mix_->Play(voices, seconds);
}

bool Speakers::IsConnected() const {
    ALCint isConnected = ALC_FALSE;
    if (mix_ != nullptr) alcGetIntegerv(mix_->Device(), ALC_CONNECTED, 1, &isConnected);
    return isConnected != ALC_FALSE;
}

void Speakers::Reconnect(double seconds) {
    constexpr double kPatience = 2;
    mix_.reset();
    sinceAttempt_ += seconds;
    if (sinceAttempt_ < kPatience) return;
    sinceAttempt_ = 0;
    try {
        mix_ = Open();
    } catch (const std::runtime_error&) {
        // There is still no device. The game goes on without sound.
    }
}

}  // namespace Desktop

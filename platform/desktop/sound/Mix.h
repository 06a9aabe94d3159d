#pragma once

#include <AL/al.h>
#include <AL/alc.h>
#include <memory>
#include <span>
#include <vector>

#include "platform/desktop/sound/ClipBuffers.h"
#include "platform/sound/ISpeakers.h"
#include "platform/sound/Limiter.h"

namespace Desktop {

// Mixes voices on an OpenAL device: a real one, or one that returns the samples.
class Mix {
public:
    // Takes over the device. Throws std::runtime_error when it is null or refuses. `attributes` are those of
    // alcCreateContext.
    Mix(ALCdevice* device, std::span<const ALCint> attributes);
    ~Mix();
    Mix(const Mix&) = delete;
    Mix& operator=(const Mix&) = delete;

    ALCdevice* Device() const noexcept { return device_.get(); }

    // See Sound::ISpeakers.
    void Play(std::span<const Sound::Voice> voices, double seconds);

private:
    struct Channel {
        Sound::Voice voice;
        ALuint source;
        float gain = 1;  // in the next frame, a factor in addition to the voice's own gain
    };
    struct Leaving {
        std::shared_ptr<const Sound::Clip> clip;
        ALuint source;
        double seconds;  // until it is stopped
    };

    void Start(const Sound::Voice& voice, const Sound::Limiter::Gains& gains);
    void Leave(Channel& channel, double seconds);
    void FreeSilent(double seconds);
    ALuint TakeSource();

    const std::unique_ptr<ALCdevice, ALCboolean (*)(ALCdevice*)> device_;
    const std::unique_ptr<ALCcontext, void (*)(ALCcontext*)> context_;
    std::unique_ptr<ClipBuffers> buffers_;
    Sound::Limiter limiter_;
    std::vector<Channel> channels_;  // in the order of the voices' numbers
    std::vector<Channel> before_;    // empty between calls; kept for its memory
    std::vector<Leaving> leaving_;
    std::vector<ALuint> idle_;
};

}  // namespace Desktop

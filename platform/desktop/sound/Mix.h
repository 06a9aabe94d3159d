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

// Mixes voices on an OpenAL device, which may be a real one or one that hands out the samples.
class Mix {
public:
    // Takes the device; null is std::runtime_error, as is one that refuses. `attributes` are those of
    // alcCreateContext.
    Mix(ALCdevice* device, std::span<const ALCint> attributes);
    ~Mix();
    Mix(const Mix&) = delete;
    Mix& operator=(const Mix&) = delete;

    ALCdevice* Device() const noexcept { return device_.get(); }

    // As Sound::ISpeakers has it.
    void Play(std::span<const Sound::Voice> voices, double seconds);

private:
    struct Channel {
        Sound::Voice voice;
        ALuint source;
        float gain = 1;  // in the next frame, besides that of the voice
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
    std::vector<Channel> channels_;  // in the order of their voices' numbers
    std::vector<Channel> before_;    // empty between calls; keeps its memory
    std::vector<Leaving> leaving_;
    std::vector<ALuint> idle_;
};

}  // namespace Desktop

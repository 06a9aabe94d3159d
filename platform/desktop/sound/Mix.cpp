#include "platform/desktop/sound/Mix.h"

#include <algorithm>
#include <stdexcept>

#define AL_ALEXT_PROTOTYPES
#include <AL/alext.h>

#include "base/geometry/numbers/Trigonometry.h"

namespace Desktop {

namespace {

using Varnis::Geometry::Vector3;

// OpenAL gives each side this much of a sound from the middle, and all of its own channel of a stereo sound.
// The listener makes up for it, so both are as loud as their samples.
constexpr float kMiddle = 0.595f;

// How long a stopped sound takes to fade. A sudden end would click.
constexpr double kFade = 0.1;

// What began so shortly ago is heard from its beginning, which is most of a short sound.
constexpr double kJustBegun = 0.1;

// How much later than the frames a device may be at the end of a sound.
constexpr double kDelay = 1;

// Left and right only, and never all on one side: what is behind or above would be quieter otherwise. Within
// a metre a sound moves into the middle.
void Place(ALuint source, const Vector3& from) {
    constexpr double kWidest = 0.6;
    const double angle = kWidest * from.X / std::max(from.Length(), 1.0f);
    alSource3f(source, AL_POSITION, static_cast<float>(Varnis::Trigonometry::Sin(angle)), 0,
               static_cast<float>(-Varnis::Trigonometry::Cos(angle)));
}

void Adjust(ALuint source, const Sound::Voice& voice, float gain) {
    alSourcef(source, AL_GAIN, voice.gain * gain * (voice.clip->Channels() == 1 ? 1 : kMiddle));
    alSourcei(source, AL_LOOPING, voice.isLooping);
    Place(source, voice.from.value_or(Vector3()));
}

ALCcontext* CreateContext(ALCdevice* device, std::span<const ALCint> attributes) {
    return device != nullptr ? alcCreateContext(device, attributes.data()) : nullptr;
}

}  // namespace

Mix::Mix(ALCdevice* device, std::span<const ALCint> attributes)
    : device_(device, alcCloseDevice), context_(CreateContext(device, attributes), alcDestroyContext) {
    if (context_ == nullptr || !alcMakeContextCurrent(context_.get())) {
        throw std::runtime_error("There is no device for sound");
    }
    buffers_ = std::make_unique<ClipBuffers>();
    // Distance is in the gain of each voice already.
    alDistanceModel(AL_NONE);
    alListenerf(AL_GAIN, 1 / kMiddle);
}

Mix::~Mix() {
    alcMakeContextCurrent(context_.get());
    for (const Channel& channel : channels_) idle_.push_back(channel.source);
    for (const Leaving& leaving : leaving_) idle_.push_back(leaving.source);
    alDeleteSources(static_cast<ALsizei>(idle_.size()), idle_.data());
    buffers_.reset();
    alcMakeContextCurrent(nullptr);
}

void Mix::Play(std::span<const Sound::Voice> voices, double seconds) {
    alcMakeContextCurrent(context_.get());
    FreeSilent(seconds);
    buffers_->Update();

    // What begins in one frame is heard from the same sample on.
    alcSuspendContext(context_.get());
    const Sound::Limiter::Gains gains = limiter_.Next(voices, seconds);
    std::swap(channels_, before_);
    auto old = before_.begin();
    for (const Sound::Voice& voice : voices) {
        for (; old != before_.end() && old->voice.number < voice.number; ++old) Leave(*old, seconds);
        if (old != before_.end() && old->voice.number == voice.number) {
            Adjust(old->source, voice, gains.All * old->gain);
            channels_.push_back({voice, old++->source});
        } else {
            Start(voice, gains);
        }
    }
    for (; old != before_.end(); ++old) Leave(*old, seconds);
    before_.clear();
    alcProcessContext(context_.get());
}

// A voice that cannot start yet is a new one in the next frame again, and begins where it is by then.
void Mix::Start(const Sound::Voice& voice, const Sound::Limiter::Gains& gains) {
    const ALuint buffer = buffers_->BufferFor(voice);
    const ALuint source = buffer != 0 ? TakeSource() : 0;
    if (source == 0) return;
    alSourcei(source, AL_BUFFER, static_cast<ALint>(buffer));
    Adjust(source, voice, gains.All * gains.New);
    if (voice.seconds > kJustBegun) alSourcef(source, AL_SEC_OFFSET, static_cast<float>(voice.seconds));
    alSourcePlay(source);
    // Until the others have been turned down.
    channels_.push_back({voice, source, gains.New});
}

void Mix::Leave(Channel& channel, double seconds) {
    const Sound::Voice& voice = channel.voice;
    const bool hasEnded = !voice.isLooping && voice.seconds + seconds >= voice.clip->Seconds();
    if (!hasEnded) alSourcef(channel.source, AL_GAIN, 0);
    leaving_.push_back({voice.clip, channel.source, hasEnded ? kDelay : kFade});
}

void Mix::FreeSilent(double seconds) {
    std::erase_if(leaving_, [&](Leaving& leaving) {
        ALint state = AL_STOPPED;
        alGetSourcei(leaving.source, AL_SOURCE_STATE, &state);
        leaving.seconds -= seconds;
        if (state == AL_PLAYING && leaving.seconds > 0) return false;
        alSourceStop(leaving.source);
        alSourcei(leaving.source, AL_BUFFER, 0);
        idle_.push_back(leaving.source);
        return true;
    });
}

// 0 when OpenAL has no more.
ALuint Mix::TakeSource() {
    ALuint source = 0;
    if (!idle_.empty()) {
        source = idle_.back();
        idle_.pop_back();
        return source;
    }
    alGenSources(1, &source);
    if (source != 0) alSourcei(source, AL_SOURCE_RELATIVE, AL_TRUE);
    return source;
}

}  // namespace Desktop

#include "platform/desktop/sound/Mix.h"

#include <algorithm>
#include <stdexcept>

#define AL_ALEXT_PROTOTYPES
#include <AL/alext.h>

#include "base/geometry/numbers/Trigonometry.h"

namespace Desktop {

namespace {

using Varnis::Geometry::Vector3;

// OpenAL plays a sound from the middle with this gain on each side, but each channel of a stereo sound with
// 1. The listener's gain is the inverse of it and stereo sounds get this gain, so both are as loud as their
// samples.
constexpr float kMiddle = 0.595f;

// Seconds in which a stopped sound fades. A sudden end would click.
constexpr double kFade = 0.1;

// A voice that began at most this many seconds ago is played from its beginning: a short sound would lose
// most of itself otherwise.
constexpr double kJustBegun = 0.1;

// How many seconds later than the frames a device may reach the end of a sound.
constexpr double kDelay = 1;

// Moves sounds only to the left and right, and never completely to one side: OpenAL would make those behind
// or above quieter. Closer than a metre, a sound moves towards the middle.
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
    // The gain of each voice already includes the distance.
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

    // All changes of a frame take effect at the same sample.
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

// If a voice cannot start yet, the next frame tries again, from the voice's position at that time.
void Mix::Start(const Sound::Voice& voice, const Sound::Limiter::Gains& gains) {
    const ALuint buffer = buffers_->BufferFor(voice);
    const ALuint source = buffer != 0 ? TakeSource() : 0;
    if (source == 0) return;
    alSourcei(source, AL_BUFFER, static_cast<ALint>(buffer));
    Adjust(source, voice, gains.All * gains.New);
    if (voice.seconds > kJustBegun) alSourcef(source, AL_SEC_OFFSET, static_cast<float>(voice.seconds));
    alSourcePlay(source);
    // gains.New only applies until the next frame, when the other voices have been turned down.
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

// Returns 0 when OpenAL has no further source.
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

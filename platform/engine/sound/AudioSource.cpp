#include "platform/engine/sound/AudioSource.h"

#include <utility>

#include "platform/engine/Application.h"
#include "platform/engine/scene/GameObject.h"

namespace Engine {

namespace {

Sounds& AllSounds() {
    return Application::Current().Sounds();
}

}  // namespace

void AudioSource::SetClip(std::shared_ptr<const Sound::Clip> clip) {
    if (clip == clip_) return;
    AllSounds().StopOwnClip(*this);
    clip_ = std::move(clip);
}

void AudioSource::SetVolume(float volume) noexcept {
    // Also true for what is no number.
    if (!(volume > 0)) volume = 0;
    volume_ = volume > 1 ? 1 : volume;
}

void AudioSource::Play() {
    if (AllSounds().Resume(*this)) return;
    AllSounds().StopOwnClip(*this);
    AllSounds().Start(*this, clip_, std::nullopt);
}

void AudioSource::PlayOnce(std::shared_ptr<const Sound::Clip> clip, float volume) {
    AllSounds().Start(*this, std::move(clip), volume);
}

void AudioSource::Pause() {
    AllSounds().Pause(*this);
}

void AudioSource::Stop() {
    AllSounds().Stop(*this);
}

bool AudioSource::IsPlaying() const {
    return AllSounds().IsPlaying(*this);
}

}  // namespace Engine

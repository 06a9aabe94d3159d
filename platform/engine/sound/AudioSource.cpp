/*
 * Passes the calls of a source on to the application's Sounds, which keeps the state of playback.
 * The source itself holds just the settings, which Sounds reads anew in each frame.
 */
#include "platform/engine/sound/AudioSource.h"

#include <array>
#include <utility>

#include "platform/engine/Application.h"
#include "platform/engine/scene/Fields.h"

namespace Engine {

namespace {

Sounds& AllSounds() {
    return Application::Current().Sounds();
}

}  // namespace

void AudioSource::Play() {
    // Resume continues other paused sounds too, but returns true only if the own clip goes on.
    // Otherwise that clip starts from its beginning.
    if (!AllSounds().Resume(*this)) AllSounds().StartOwnClip(*this);
}

void AudioSource::PlayOnce(std::shared_ptr<const AudioClip> clip, float volume) {
    // Having a volume marks the sound as not the source's own clip.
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

void AudioSource::Describe(Fields& fields) {
    static constexpr std::array<std::string_view, 3> groups = {"Master", "Music", "Effects"};
    fields("clip", Clip);
    fields("loops", Loops);
    fields("volume", Volume);
    fields("group", Group, groups);
    fields("placed", IsPlaced);
    fields("loudDistance", LoudDistance);
    fields("silentDistance", SilentDistance);
}

}  // namespace Engine

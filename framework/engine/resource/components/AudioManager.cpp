/*
 * Plays sounds, and keeps a clip and a source for each. Play turns an address into a URL and a
 * file name, gets the clip from clips_ or ResourceSystem, readies the source and starts it. The
 * file name links these steps: it is the key of both maps and the name of the source's object.
 */
#include "framework/engine/resource/components/AudioManager.h"

#include <utility>

#include "framework/engine/resource/tasks/ResourceSystem.h"
#include "framework/io/ResourcePath.h"

namespace Code::System {

using AB::ABSystemImpl;
using Engine::AudioClip;
using Engine::AudioSource;
using Resource::ResourceSystem;

void AudioManager::Play(const std::string& audio, float duration, bool autoRelease) {
    const std::string url = ABSystemImpl::GetResUrl(audio);
    const std::string name = Varnis::IO::Resource::GetFileNameWithoutExtension(url);
    const std::shared_ptr<AudioClip> clip = GetClip(url, name);
    if (!clip) return;
    PlayClip(GetOrCreateAudioSource(name, clip), duration, autoRelease);
}

std::shared_ptr<AudioClip> AudioManager::GetClip(const std::string& url, const std::string& name) {
    const auto known = clips_.find(name);
    if (known != clips_.end()) return known->second->Asset();
    try {
        const ClipWrap wrap = ResourceSystem::GetWrapAsset<AudioClip>(url, name);
        const std::shared_ptr<AudioClip> clip = wrap ? wrap->Asset() : nullptr;
        // A wrapper without a clip is given back and not stored, so a failure leaves nothing
        // behind in clips_.
        clip ? void(clips_.emplace(name, wrap)) : wrap.Dispose();
        return clip;
    } catch (const std::exception& error) {
        Engine::Application::Current().Log().Warning(error.what());
        return nullptr;
    }
}

Engine::Handle<AudioSource> AudioManager::GetOrCreateAudioSource(const std::string& audio,
                                                                 std::shared_ptr<const AudioClip> clip) {
    Engine::Handle<AudioSource>& source = voices_[audio].Source;
    if (!source) source = Object().Home().Create(audio, Object())->AddComponent<AudioSource>();
    source->Group = Sound::Group::Effects;
    source->Volume = audioVolume;
    source->Loops = false;
    source->Clip = std::move(clip);
    return source;
}

void AudioManager::PlayClip(const Engine::Handle<AudioSource>& source, float duration, bool autoRelease) {
    source->Play();
    Engine::StepRoutine& release = voices_[source->Object().Name()].Release;
    // A removal still pending from an earlier call would cut off the new sound. Played at 0 s and
    // again at 1.5 s with a duration of 2, the source goes at 3.5 s, not at 2 s.
    release.Stop();
    if (autoRelease) release = Routines().Start(DestroyAudio(source, duration));
}

Engine::StepRoutine AudioManager::DestroyAudio(Engine::Handle<AudioSource> source, float duration) {
    if (duration > 0) {
        co_yield Engine::Seconds(duration);
    } else {
        co_yield nullptr;
        // A sound that still plays after this one frame keeps its source, and this routine does
        // not check again.
        if (source && source->IsPlaying()) co_return;
    }
    if (!source) co_return;
    voices_.erase(source->Object().Name());
    source->Object().Destroy();
}

void AudioManager::Clear() {
    for (const auto& [name, clip] : std::exchange(clips_, {})) clip.Dispose();
    // A routine left running could later erase a new voice of the same name.
    for (auto& [name, voice] : std::exchange(voices_, {})) voice.Release.Stop();
}

}  // namespace Code::System

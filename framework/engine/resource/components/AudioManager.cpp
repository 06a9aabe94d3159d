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
    Voice& voice = GetOrCreateAudioSource(name);
    voice.Source->Volume = audioVolume;
    voice.Source->Clip = clip;
    voice.Source->Play();
    voice.Release.Stop();
    if (autoRelease) voice.Release = Routines().Start(DestroyAudio(name, duration));
}

std::shared_ptr<AudioClip> AudioManager::GetClip(const std::string& url, const std::string& name) {
    const auto known = clips_.find(name);
    if (known != clips_.end()) return known->second->Asset();
    try {
        const ClipWrap wrap = ResourceSystem::GetWrapAsset<AudioClip>(url, name);
        const std::shared_ptr<AudioClip> clip = wrap ? wrap->Asset() : nullptr;
        clip ? void(clips_.emplace(name, wrap)) : wrap.Dispose();
        return clip;
    } catch (const std::exception& error) {
        Engine::Application::Current().Log().Warning(error.what());
        return nullptr;
    }
}

AudioManager::Voice& AudioManager::GetOrCreateAudioSource(const std::string& name) {
    Voice& voice = voices_[name];
    if (voice.Source) return voice;
    voice.Source = Object().Home().Create(name, Object())->AddComponent<AudioSource>();
    voice.Source->Group = Sound::Group::Effects;
    return voice;
}

Engine::StepRoutine AudioManager::DestroyAudio(std::string name, float duration) {
    if (duration > 0) {
        co_yield Engine::Seconds(duration);
    } else {
        co_yield nullptr;
    }
    const auto voice = voices_.find(name);
    if (voice == voices_.end() ||
        (duration <= 0 && voice->second.Source && voice->second.Source->IsPlaying()))
        co_return;
    const Engine::Handle<AudioSource> source = voice->second.Source;
    voices_.erase(voice);
    if (source) source->Object().Destroy();
}

void AudioManager::Clear() {
    for (const auto& [name, clip] : std::exchange(clips_, {})) clip.Dispose();
    for (auto& [name, voice] : std::exchange(voices_, {})) voice.Release.Stop();
}

}  // namespace Code::System

#pragma once

#include <map>
#include <memory>
#include <string>

#include "framework/engine/resource/bundles/WrapAsset.h"
#include "platform/engine/sound/AudioSource.h"

namespace Code::System {

// Plays sounds by the addresses of their bundles. Each clip is loaded once, and each sound has one source
// below this object. A sound that is played again therefore begins anew. Main thread only.
class AudioManager final : public Engine::Component {
public:
    using Component::Component;

    // The manager that has started last; null when it no longer exists.
    static Engine::Handle<AudioManager> Instance() { return instance_; }

    // The volume of sounds that are played from now on, 0..1. The player's setting for effects applies as
    // well.
    float audioVolume = 0.3f;

    // A sound that cannot be loaded is silent, and the next call tries again. With `autoRelease`, the source
    // of the sound is removed after `duration` seconds. If `duration` is 0, it is removed in the next frame,
    // provided that the sound is over by then. Playing the sound again begins this time anew.
    void Play(const std::string& audio, float duration, bool autoRelease);

    // The steps of Play. The source for the sound with this name, ready to play the clip.
    Engine::Handle<Engine::AudioSource> GetOrCreateAudioSource(const std::string& audio,
                                                               std::shared_ptr<const Engine::AudioClip> clip);
    // `source` is one of this manager.
    void PlayClip(const Engine::Handle<Engine::AudioSource>& source, float duration, bool autoRelease);
    // Waits, and then removes the source.
    Engine::StepRoutine DestroyAudio(Engine::Handle<Engine::AudioSource> source, float duration);

    // Gives back all clips, and forgets the sources.
    void Clear();

private:
    using ClipWrap = Pool::Pooled<AB::WrapAsset<Engine::AudioClip>>;
    struct Voice {
        Engine::Handle<Engine::AudioSource> Source;
        Engine::StepRoutine Release;
    };

    void OnStart() override { instance_ = *this; }
    void OnDestroyed() override { Clear(); }

    std::shared_ptr<Engine::AudioClip> GetClip(const std::string& url, const std::string& name);

    inline static Engine::Handle<AudioManager> instance_;

    std::map<std::string, ClipWrap> clips_;
    std::map<std::string, Voice> voices_;
};

}  // namespace Code::System

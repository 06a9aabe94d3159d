#pragma once

#include <map>
#include <memory>
#include <string>

#include "framework/engine/resource/bundles/WrapAsset.h"
#include "platform/engine/sound/AudioSource.h"

namespace Code::System {

// Plays sounds by the addresses of their bundles. A clip is loaded once, and each sound has a source of its
// own below this object, so a sound that is played again begins anew. Main thread only.
class AudioManager final : public Engine::Component {
public:
    using Component::Component;

    // The one that has started last; null when it is gone.
    static Engine::Handle<AudioManager> Instance() { return instance_; }

    // From 0 to 1, for what is played from now on. The volume of effects, which the player has set, counts
    // as well.
    float audioVolume = 0.3f;

    // A sound that cannot be loaded is silent, and tried again the next time. With `autoRelease` its source
    // goes after `duration` seconds; without a duration, in the next frame, if the sound is over by then.
    // Playing it again begins that time anew.
    void Play(const std::string& audio, float duration, bool autoRelease);

    // Lets go of all clips, and forgets the sources.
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
    Voice& GetOrCreateAudioSource(const std::string& name);
    Engine::StepRoutine DestroyAudio(std::string name, float duration);

    inline static Engine::Handle<AudioManager> instance_;

    std::map<std::string, ClipWrap> clips_;
    std::map<std::string, Voice> voices_;
};

}  // namespace Code::System

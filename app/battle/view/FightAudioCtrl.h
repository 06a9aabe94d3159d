#pragma once

#include <functional>
#include <map>
#include <memory>
#include <string>
#include <vector>

#include "platform/engine/scene/Component.h"
#include "platform/engine/sound/AudioSource.h"

namespace Fight {

// Plays what is heard from a place on the course. A few sources serve all: each goes to where it is needed.
// What is too far away to be heard has none.
class FightAudioCtrl final : public Engine::Component {
public:
    using Component::Component;

    // Of the youngest course; null where nothing is shown.
    static FightAudioCtrl* Inst();

    // Plays a clip of "audio/level" from where `parent` is, and goes with it. `callback` gets the source,
    // which a loop keeps until ResetAudioSource.
    void PlayAudio_3D(const std::string& audioName, Engine::GameObject& parent, bool loop, float volume,
                      std::function<void(Engine::AudioSource&)> callback = nullptr);
    // For any other use.
    void ResetAudioSource(Engine::AudioSource& source);

    bool IsInEarshot(Engine::GameObject& object);
    float maxDistance = 30;

private:
    void OnCreated() override;

    using Clip = std::shared_ptr<const Engine::AudioClip>;

    void Play(const Clip& clip, Engine::GameObject& parent, bool loop, float volume,
              const std::function<void(Engine::AudioSource&)>& callback);
    Engine::AudioSource& FindSource();

    std::map<std::string, Clip> audioClipDic_;
    std::vector<Engine::Handle<Engine::AudioSource>> audioSources_3d_;
};

}  // namespace Fight

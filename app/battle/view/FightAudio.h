#pragma once

#include <string>

#include "platform/engine/scene/GameObject.h"
#include "platform/engine/sound/AudioSource.h"

namespace Fight {

// A sound of something on the course, heard from where its object is.
class FightAudio final : public Engine::Component {
public:
    using Component::Component;

    std::string audioName;
    bool loop = false;
    float volume = 1;
    bool isAutoPlay = false;

    // A loop goes on until Stop, and may be told so in every frame: it has a source only while somebody can
    // hear it.
    void Play();
    void Stop();

private:
    void OnStart() override;
    void OnDestroyed() override { GiveBack(); }
    void GiveBack();

    Engine::Handle<Engine::AudioSource> audioSource_;
    bool isLoadingSource_ = false;
    bool isPlaying_ = false;
};

// What a description says of a sound. Without a name there is none.
struct FightAudioPrototype {
    std::string audioName;
    bool loop = false;
    float volume = 1;
    Engine::Handle<FightAudio> fightAudio;  // made of it

    void Initialize(Engine::GameObject& object);
    void Play();
    void Stop();
};

}  // namespace Fight

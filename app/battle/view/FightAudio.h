#pragma once

#include <string>

#include "app/battle/runtime/ViewSettings.h"
#include "platform/engine/sound/AudioSource.h"

namespace Fight {

// A sound of something on the course, heard from where its object is.
class FightAudio final : public Engine::Component {
public:
    using Component::Component;

    // A loop on that object.
    static Engine::Handle<FightAudio> AddLoop(Engine::GameObject& object, const SoundSet& sound);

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
};

}  // namespace Fight

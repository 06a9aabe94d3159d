#pragma once

#include <string>

#include "app/battle/runtime/ViewSettings.h"
#include "platform/engine/sound/AudioSource.h"

namespace Fight {

// A sound of something on the course, heard from where its object is.
class FightAudio final : public Engine::Component {
public:
    using Component::Component;

    // Adds a loop to `object`. Play starts it.
    static Engine::Handle<FightAudio> AddLoop(Engine::GameObject& object, const SoundSet& sound);

    std::string audioName;
    bool loop = false;
    float volume = 1;  // from 0 to 1
    bool isAutoPlay = false;

    // A loop goes on until Stop. Call Play for it in each frame: it has an audio source only while the
    // listener is near enough.
    void Play();
    void Stop();

private:
    void OnStart() override;
    void OnDestroyed() override { GiveBack(); }
    void GiveBack();

    Engine::Handle<Engine::AudioSource> audioSource_;
};

}  // namespace Fight

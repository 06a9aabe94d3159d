#pragma once

#include <map>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "app/battle/runtime/ViewSettings.h"
#include "platform/engine/scene/Component.h"
#include "platform/engine/sound/AudioSource.h"

namespace Fight {

// Plays sounds from places on the course. They share a few audio sources, which move to where they are
// needed. A sound that is too far away to be heard gets none.
//
// All sounds of "audio/level" are loaded with the course, so that none comes late. A sound with variants
// never plays the same one twice in a row.
class FightAudioCtrl final : public Engine::Component {
public:
    using Component::Component;

    // The component of the newest course; null on a client that shows nothing.
    static FightAudioCtrl* Inst();

    // Plays a sound from where `parent` is, and moves with it. Null when nothing is played, for example
    // because it is too far away. A loop is played at any distance, and keeps its source until
    // ResetAudioSource.
    Engine::Handle<Engine::AudioSource> PlayAudio_3D(std::string_view audioName, Engine::GameObject& parent,
                                                     bool loop, float volume);
    // Plays a sound once, at a place in the world.
    void PlayAt(const SoundSet& sound, const Engine::Vector3& position);
    // Stops a source and takes it back for other sounds.
    void ResetAudioSource(Engine::AudioSource& source);

    bool IsInEarshot(const Engine::GameObject& object) const;
    float maxDistance = 30;  // in metres; from there on nothing is heard

private:
    using Clip = std::shared_ptr<const Engine::AudioClip>;
    // A sound with its variants.
    struct Known {
        std::vector<Clip> Variants;  // null until a variant is loaded
        std::size_t Last = 0;
        struct Copy {
            double Begin, End;  // in real seconds
            float Loudness;
        };
        std::vector<Copy> Copies;  // copies that still play
    };

    void OnCreated() override;

    // How loud a sound is for the listener, from 0 to 1. 0 when it is too far away.
    float LoudnessFrom(const Engine::Vector3& position) const;
    Engine::Handle<Engine::AudioSource> Play(std::string_view audioName, Engine::GameObject& parent,
                                             const Engine::Vector3& position, bool loop, float volume);
    static Clip Choose(Known& sound);
    // Whether another copy of a sound should play. It should not if one has just begun, unless the new one is
    // twice as loud, or if four copies play that are at least as loud.
    bool StandsOut(Known& sound, double seconds, float nearness, float volume) const;
    Engine::AudioSource& FindSource();

    std::map<std::string, Known, std::less<>> sounds_;
    std::vector<Engine::Handle<Engine::AudioSource>> audioSources_3d_;
};

}  // namespace Fight

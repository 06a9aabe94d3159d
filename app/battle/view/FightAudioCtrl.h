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

// Plays what is heard from a place on the course. A few sources serve all: each goes to where it is needed.
// What is too far away to be heard has none.
//
// It loads all sounds of "audio/level" when the course does, so that none comes late. One that has variants
// never sounds twice alike.
class FightAudioCtrl final : public Engine::Component {
public:
    using Component::Component;

    // Of the youngest course; null where nothing is shown.
    static FightAudioCtrl* Inst();

    // From where `parent` is, and goes with it. Null when nobody would hear it. A loop keeps its source until
    // ResetAudioSource.
    Engine::Handle<Engine::AudioSource> PlayAudio_3D(std::string_view audioName, Engine::GameObject& parent,
                                                     bool loop, float volume);
    // Once, at a place in the world.
    void PlayAt(const SoundSet& sound, const Engine::Vector3& position);
    // For any other use.
    void ResetAudioSource(Engine::AudioSource& source);

    bool IsInEarshot(const Engine::GameObject& object) const;
    float maxDistance = 30;

private:
    using Clip = std::shared_ptr<const Engine::AudioClip>;
    // A sound with all that it can sound like.
    struct Known {
        std::vector<Clip> Variants;  // null while one has not come
        std::size_t Last = 0;
        struct Copy {
            double Begin, End;  // in real seconds
            float Loudness;
        };
        std::vector<Copy> Copies;  // that still sound
    };

    void OnCreated() override;

    // How much of a sound the listener gets; 0 when he is too far away.
    float LoudnessFrom(const Engine::Vector3& position) const;
    Engine::Handle<Engine::AudioSource> Play(std::string_view audioName, Engine::GameObject& parent,
                                             const Engine::Vector3& position, bool loop, float volume);
    static Clip Choose(Known& sound);
    // Copies of a sound that begin together, or are many, only add up. Of those one hears the loudest.
    bool StandsOut(Known& sound, double seconds, float loudness) const;
    Engine::AudioSource& FindSource();

    std::map<std::string, Known, std::less<>> sounds_;
    std::vector<Engine::Handle<Engine::AudioSource>> audioSources_3d_;
};

}  // namespace Fight

#pragma once

#include <memory>
#include <string>
#include <vector>

#include "platform/engine/scene/GameObject.h"

// How battles are shown, from the texts in data/view. No rule reads them, so clients may differ in them.
namespace Fight {

// A sound of "audio/level", and its volume from 0 to 1. An empty name plays nothing.
struct SoundSet {
    std::string audioName;
    float volume = 1;

    void Describe(Engine::Fields& fields);
};

// An effect with its sound. With an empty name, only the sound is played. Offset and Rotate are relative to
// the object that plays the effect.
struct SkillEffectSet {
    std::string Path;  // a folder below "effect"
    std::string Name;
    float delty = 0;  // seconds until it begins
    Engine::Vector3 Offset;
    Engine::Vector3 Rotate;  // in degrees
    SoundSet Sound;

    void Describe(Engine::Fields& fields);
};

struct FightConfigAsset {
    // Where the other two settings are: paths below data/view, without ".txt".
    std::string roleConfigPath;
    std::string skillConfigPath;
    float audio3DMaxDistance = 30;  // in metres; beyond it nothing is heard

    void Describe(Engine::Fields& fields);
};

struct SkillConfigAsset {
    struct Skill {
        SkillEffectSet effect;

        void Describe(Engine::Fields& fields);
    };
    struct HitSkill : Skill {
        SkillEffectSet onEffect;  // when the skill hits

        void Describe(Engine::Fields& fields);
    };
    Skill push;
    Skill pull;
    HitSkill hit;

    void Describe(Engine::Fields& fields);
};

// How all runners look and sound.
struct RoleViewConfig {
    struct Steps {
        float volume = 1;
        std::string normalAudio;
        std::string mudAudio;
        std::string grassAudio;
        std::string iceAudio;

        void Describe(Engine::Fields& fields);
    };
    Steps moveAudio;
    SoundSet jumpAudio;
    SoundSet rushAudio;
    SoundSet landAudio;
    SoundSet fallAudio;  // when the runner falls towards the water
    SoundSet hitAudio;
    SoundSet riseAudio;  // when the runner gets up again
    SoundSet pipeInAudio;
    SoundSet pipeOutAudio;
    float othersVolume = 1;  // from 0 to 1, for all runners but the watched one
    SkillEffectSet vipLightEffect;
    SkillEffectSet footSmokeEffect;
    SkillEffectSet rebirthEffect;
    SkillEffectSet landEffect;  // also where the runner takes off
    float hitFlyPow = 30000;    // the upward force from which on a hit runner turns over in the air

    void Describe(Engine::Fields& fields);
};

// Reads data/view/`path`.txt. Null when there is no such file. Raises FormatException for a wrong one.
template <class T>
std::shared_ptr<const T> LoadSettings(const std::string& path);

}  // namespace Fight

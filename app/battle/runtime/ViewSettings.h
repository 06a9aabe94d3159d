#pragma once

#include <memory>
#include <string>
#include <vector>

#include "platform/engine/scene/GameObject.h"

// How battles are shown, from the texts in data/view. No rule reads them, so clients may differ in them.
namespace Fight {

// A sound of "audio/level", and how loud it is, from 0 to 1. Without a name there is none.
struct SoundSet {
    std::string audioName;
    float volume = 1;

    void Describe(Engine::Fields& fields);
};

// What one sees and hears when something happens. The effect stands below whoever plays it; without a name
// there is only the sound.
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
    // Of the two others, below data/view and without their ending.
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
        SkillEffectSet onEffect;  // where it strikes

        void Describe(Engine::Fields& fields);
    };
    Skill push;
    Skill pull;
    HitSkill hit;

    void Describe(Engine::Fields& fields);
};

// Of every runner.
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
    SoundSet fallAudio;  // with nothing below it but the water
    SoundSet hitAudio;
    SoundSet riseAudio;  // behind that
    SoundSet pipeInAudio;
    SoundSet pipeOutAudio;
    float othersVolume = 1;  // of all but the player himself
    SkillEffectSet vipLightEffect;
    SkillEffectSet footSmokeEffect;
    SkillEffectSet rebirthEffect;
    float hitFlyPow = 30000;  // the upward force from which on people turn over in the air

    void Describe(Engine::Fields& fields);
};

// Null when there is no such text. Raises FormatException for one that is wrong.
template <class T>
std::shared_ptr<const T> LoadSettings(const std::string& path);

}  // namespace Fight

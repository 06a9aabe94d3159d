#pragma once

#include <memory>
#include <string>
#include <vector>

#include "app/battle/view/FightEffect.h"

// How battles are shown, from the texts in data/view. No rule reads them, so clients may differ in them.
namespace Fight {

struct FightConfigAsset {
    // Of the two others, below data/view and without their ending.
    std::string roleConfigPath;
    std::string skillConfigPath;
    float audio3DMaxDistance = 30;  // in metres; beyond it nothing is heard
};

struct SkillConfigAsset {
    struct Skill {
        SkillEffectSet effect;
    };
    struct HitSkill : Skill {
        SkillEffectSet onEffect;  // where it strikes
    };
    Skill push;
    Skill pull;
    HitSkill hit;
};

// Of every runner.
struct RoleViewConfig {
    struct Sound {
        std::string audioName;
        float volume = 1;
    };
    struct Steps {
        float volume = 1;
        // One of them by chance.
        std::vector<std::string> normalAudios;
        std::vector<std::string> mudAudios;
    };
    Steps moveAudio;
    Sound jumpAudio;
    Sound rushAudio;
    SkillEffectSet vipLightEffect;
    SkillEffectSet footSmokeEffect;
    SkillEffectSet rebirthEffect;
    float hitFlyPow = 30000;  // the upward force from which on people turn over in the air
};

// Null when there is no such text. Raises FormatException for one that is wrong.
template <class T>
std::shared_ptr<const T> LoadSettings(const std::string& path);

}  // namespace Fight

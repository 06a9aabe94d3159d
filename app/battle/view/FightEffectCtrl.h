#pragma once

#include <functional>
#include <map>
#include <string>
#include <vector>

#include "app/battle/view/FightEffect.h"

namespace Fight {

// Keeps effects that have played, for the next time. Who plays one may be destroyed with it: then there is a
// new one.
class FightEffectCtrl final : public Engine::Component {
public:
    using Component::Component;
    using Callback = std::function<void(FightEffect&)>;

    // Of the youngest course; null where nothing is shown.
    static FightEffectCtrl* Inst();

    // An idle copy of the effect, below `parent`. Null when it has no name.
    Engine::Handle<FightEffect> GetCopyEffect(const FightEffect& effect, Engine::GameObject& parent);
    // The same for one that may have to be loaded first. `callback` is never called when it can't be.
    void GetCopyEffect(const SkillEffectSet& set, Engine::GameObject& parent, Callback callback);
    // The same at once, without taking memory; null when none is idle.
    Engine::Handle<FightEffect> TakeIdle(const std::string& name, Engine::GameObject& parent);

    // At a place in the world. It comes back by itself.
    Engine::Handle<FightEffect> PlayCopyEffectOnce(const FightEffect& effect,
                                                   const Engine::Vector3& position);
    void PlayCopyEffectOnce(const SkillEffectSet& set, const Engine::Vector3& position,
                            Callback callback = nullptr);

    // Takes one back that nobody plays any more.
    void RecycalEffect(FightEffect& effect);

private:
    void Welcome(FightEffect& effect, Engine::GameObject& parent);
    void Place(FightEffect& effect, Engine::GameObject& parent);
    void PlayAt(FightEffect& effect, const Engine::Vector3& position);

    std::map<std::string, std::vector<Engine::Handle<FightEffect>>> effectDic_;  // idle ones, by their name
};

}  // namespace Fight

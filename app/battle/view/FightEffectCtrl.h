#pragma once

#include <functional>
#include <map>
#include <string>
#include <vector>

#include "app/battle/runtime/ViewSettings.h"
#include "app/battle/view/FightEffect.h"

namespace Fight {

// Keeps effects that have played, for the next time. An effect that was destroyed with its parent is made
// anew.
class FightEffectCtrl final : public Engine::Component {
public:
    using Component::Component;

    // The component of the newest course; null on a client that shows nothing.
    static FightEffectCtrl* Inst();

    // An idle or new copy of `effect`, below `parent`. Null when the effect has no name.
    Engine::Handle<FightEffect> GetCopyEffect(const FightEffect& effect, Engine::GameObject& parent);
    // The same for an effect that may have to be loaded first. `callback` is never called when that fails. An
    // idle copy comes at once, without new memory.
    template <class Callback>
    void GetCopyEffect(const SkillEffectSet& set, Engine::GameObject& parent, Callback callback) {
        if (const auto idle = TakeIdle(set.Name, parent))
            callback(*idle);
        else
            Load(set, parent, std::move(callback));
    }

    // Play a copy once at a place in the world, a set with its sound. The copy comes back here by itself.
    Engine::Handle<FightEffect> PlayCopyEffectOnce(const FightEffect& effect,
                                                   const Engine::Vector3& position);
    void PlayCopyEffectOnce(const SkillEffectSet& set, const Engine::Vector3& position,
                            std::function<void(FightEffect&)> callback = nullptr);

    // Takes back an effect that has stopped.
    void RecycalEffect(FightEffect& effect);

private:
    // Null when no copy is idle.
    Engine::Handle<FightEffect> TakeIdle(const std::string& name, Engine::GameObject& parent);
    void Load(const SkillEffectSet& set, Engine::GameObject& parent,
              std::function<void(FightEffect&)> callback);
    void Welcome(FightEffect& effect, Engine::GameObject& parent);
    void Place(FightEffect& effect, Engine::GameObject& parent);
    void PlayAt(FightEffect& effect, const Engine::Vector3& position);

    std::map<std::string, std::vector<Engine::Handle<FightEffect>>> effectDic_;  // idle ones, by their name
};

}  // namespace Fight

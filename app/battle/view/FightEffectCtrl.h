#pragma once

#include <functional>
#include <map>
#include <string>
#include <vector>

#include "app/battle/runtime/ViewSettings.h"
#include "app/battle/view/FightEffect.h"

namespace Fight {

// Keeps effects that have played, for the next time. Who plays one may be destroyed with it: then there is a
// new one.
class FightEffectCtrl final : public Engine::Component {
public:
    using Component::Component;

    // Of the youngest course; null where nothing is shown.
    static FightEffectCtrl* Inst();

    // An idle copy of the effect, below `parent`. Null when it has no name.
    Engine::Handle<FightEffect> GetCopyEffect(const FightEffect& effect, Engine::GameObject& parent);
    // The same for one that may have to be loaded first. `callback` is never called when it can't be. An idle
    // one comes at once, and takes no memory.
    template <class Callback>
    void GetCopyEffect(const SkillEffectSet& set, Engine::GameObject& parent, Callback callback) {
        if (const auto idle = TakeIdle(set.Name, parent))
            callback(*idle);
        else
            Load(set, parent, std::move(callback));
    }

    // At a place in the world, with its sound. It comes back by itself.
    Engine::Handle<FightEffect> PlayCopyEffectOnce(const FightEffect& effect,
                                                   const Engine::Vector3& position);
    void PlayCopyEffectOnce(const SkillEffectSet& set, const Engine::Vector3& position,
                            std::function<void(FightEffect&)> callback = nullptr);

    // Takes one back that nobody plays any more.
    void RecycalEffect(FightEffect& effect);

private:
    // Null when none is idle.
    Engine::Handle<FightEffect> TakeIdle(const std::string& name, Engine::GameObject& parent);
    void Load(const SkillEffectSet& set, Engine::GameObject& parent,
              std::function<void(FightEffect&)> callback);
    void Welcome(FightEffect& effect, Engine::GameObject& parent);
    void Place(FightEffect& effect, Engine::GameObject& parent);
    void PlayAt(FightEffect& effect, const Engine::Vector3& position);

    std::map<std::string, std::vector<Engine::Handle<FightEffect>>> effectDic_;  // idle ones, by their name
};

}  // namespace Fight

#pragma once

#include <map>
#include <optional>
#include <vector>

#include "app/battle/runtime/ViewSettings.h"
#include "app/battle/view/EntityView.h"
#include "app/battle/view/FightEffect.h"
#include "app/battle/view/PlayerAnimation.h"
#include "app/battle/view/RunnerSounds.h"
#include "base/events/Event.h"
#include "platform/engine/view/Renderers.h"
#include "platform/lockstep/events/ViewEvents.h"
#include "simulation/model/ViewEvents.schema.h"

namespace Fight {

// Shows a character of the battle: its dressed figure, its effects, and what one hears of it. It stands
// beside its EntityView. The camera follows the watched one.
class PlayerView final : public Engine::Component, public Varnis::ListenerOwner {
public:
    using Component::Component;

    // Once the EntityView has its entity.
    void Initialize();

    int PlayerRef() const noexcept { return playerRef_; }
    // Null until the figure has come.
    PlayerAnimation* Animation() noexcept { return playerAnimation_ ? &*playerAnimation_ : nullptr; }
    bool IsCurLookPlayer() const;

    // Of the best player.
    void ShowLightEffect();
    void HideLightEffect();
    void PlayRebirthEffect();

private:
    // An effect that is loaded when it is wanted for the first time, or again when it has not come.
    struct OwnEffect {
        Engine::Handle<FightEffect> Effect;
        bool IsWanted = false;  // it loops as soon as it has come
        bool WantedOnce = false;
    };

    void OnUpdate() override;

    // Null without a frame, or when it has gone.
    const Simulation::Role* FindRole(const Simulation::Frame* frame) const;
    void InitModel(int skinId);
    void ShowModel(int skinId, const ObjectHandle& model);
    // For what the interface shows above its head.
    ObjectHandle AddAnchor(std::map<int, ObjectHandle>& anchors, int uuid, const char* name, float height);
    bool IsBack() const;
    // The watched one; without a watched course, everybody.
    bool IsHeardWhole() const;
    void UpdateVisibility(bool isEnabled);
    void PlaySound(const SoundSet& sound);

    void Load(OwnEffect& own, const SkillEffectSet& set);
    void PlayOnce(OwnEffect& own, const SkillEffectSet& set);
    void Loop(OwnEffect& own, const SkillEffectSet& set, bool plays);

    void Listen();
    template <class TEvent, class Call>
    void Hear(Varnis::Event<TEvent&>& event, Call call);
    void OnSkillRelease(Simulation::SkillType type);
    void OnSkillHit(int state);

    Engine::Handle<EntityView> entityView_;
    std::optional<PlayerAnimation> playerAnimation_;
    int playerRef_ = -1;
    ObjectHandle model_;
    Engine::Handle<Engine::FigureRenderer> figure_;
    ObjectHandle name_;  // on while one sees whose it is
    std::shared_ptr<const RoleViewConfig> roleConfig_;
    std::shared_ptr<const SkillConfigAsset> skillConfig_;
    std::optional<RunnerSounds> sounds_;  // null without roleConfig_
    bool laseEnable_ = true;
    OwnEffect smokeEffect_;
    OwnEffect rebirthEffect_;
    OwnEffect lightEffect_;
    OwnEffect skillHitEffect_;
    OwnEffect skillHitOnEffect_;
    OwnEffect skillPushEffect_;
    OwnEffect skillPullEffect_;
    std::vector<Varnis::Subscription> subscriptions_;
};

}  // namespace Fight

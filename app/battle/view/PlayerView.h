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

// Shows a character of the battle: its dressed figure, its effects and its sounds. It belongs to the object
// that has the EntityView.
class PlayerView final : public Engine::Component, public Varnis::ListenerOwner {
public:
    using Component::Component;

    // Call it once the EntityView has its entity.
    void Initialize();

    int PlayerRef() const noexcept { return playerRef_; }
    // Null until the figure is loaded.
    PlayerAnimation* Animation() noexcept { return playerAnimation_ ? &*playerAnimation_ : nullptr; }
    bool IsCurLookPlayer() const;

    // The light on the best player.
    void ShowLightEffect();
    void HideLightEffect();
    void PlayRebirthEffect();

private:
    // An effect that is loaded when it is first played, or later when that has failed.
    struct OwnEffect {
        Engine::Handle<FightEffect> Effect;
        bool IsWanted = false;  // it loops as soon as it is loaded
        bool WantedOnce = false;
    };

    void OnUpdate() override;

    // Null without a frame, or when the character is gone.
    const Simulation::Role* FindRole(const Simulation::Frame* frame) const;
    void InitModel(int userId);
    void ShowModel(int userId, const ObjectHandle& model);
    // One's own figure and the best dressed one fill the picture. Slow machines show all others by their mesh
    // for distant views.
    void ShowFromNear();
    // Adds a place above the character's head, where windows show a name or a message.
    ObjectHandle AddAnchor(std::map<int, ObjectHandle>& anchors, int userId, const char* name, float height);
    bool IsBack() const;
    // Whether all sounds of this character are heard: those of the watched one, and of everybody without a
    // course.
    bool IsHeardWhole() const;
    void UpdateVisibility(bool isEnabled);
    void PlaySound(const SoundSet& sound);
    // Gives landings their weight, and turns their time. The rules know neither.
    void MoveFigure(const Simulation::Role& role, float seconds);

    void Load(OwnEffect& own, const SkillEffectSet& set);
    void PlayOnce(OwnEffect& own, const SkillEffectSet& set);
    void Loop(OwnEffect& own, const SkillEffectSet& set, bool plays,
              Engine::ParticleSystem::Living atEnd = Engine::ParticleSystem::Living::Go);

    void Listen();
    template <class TEvent, class Call>
    void Hear(Varnis::Event<TEvent&>& event, Call call);
    void ShowOwnSkill(const Simulation::Role& role);
    void OnSkillRelease(Simulation::SkillType type);
    void OnSkillHit(int state);

    Engine::Handle<EntityView> entityView_;
    std::optional<PlayerAnimation> playerAnimation_;
    int playerRef_ = -1;
    ObjectHandle model_;
    Engine::Handle<Engine::FigureRenderer> figure_;
    ObjectHandle name_;  // place of the name; active while the figure is seen
    std::shared_ptr<const RoleViewConfig> roleConfig_;
    std::shared_ptr<const SkillConfigAsset> skillConfig_;
    std::optional<RunnerSounds> sounds_;  // null without roleConfig_
    bool laseEnable_ = true;
    OwnEffect smokeEffect_;
    OwnEffect rebirthEffect_;
    OwnEffect landEffect_;
    OwnEffect lightEffect_;
    OwnEffect skillHitEffect_;
    OwnEffect skillHitOnEffect_;
    OwnEffect skillPushEffect_;
    OwnEffect skillPullEffect_;
    // Of one's own skill, as shown: when it was used, and its SkillDataHit::state.
    Lockstep::Fixed skillTime_ = 0;
    int hitState_ = 0;
    float fall_ = 0;      // metres a second, in the last frame in the air
    float landing_ = 0;   // from 1, when the character touches the ground, to 0
    float flattest_ = 0;  // the part of its height that the figure loses in this landing
    float shownYaw_ = 0;
    std::vector<Varnis::Subscription> subscriptions_;
};

}  // namespace Fight

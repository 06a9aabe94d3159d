#include "app/battle/view/PlayerView.h"

#include <algorithm>

#include "app/battle/runtime/BattleRuns.h"
#include "app/battle/runtime/FightBase.h"
#include "app/battle/view/FightController.h"
#include "app/core/Log.h"
#include "framework/engine/driver/EngineHelper.h"
#include "platform/engine/scene/Scenes.h"
#include "platform/lockstep/numbers/Floats.h"
#include "simulation/model/BattleAssets.schema.h"
#include "simulation/rules/characters/RoleFlags.h"

namespace Fight {

using namespace Simulation;
using Engine::Vector3;

namespace {

constexpr float NameHeight = 2, ChatHeight = 2.4f;  // in metres above the ground
constexpr float Slowest = 0.2f;  // metres a second; from here on, a character moves its legs

}  // namespace

void PlayerView::Initialize() {
    entityView_ = Object().GetComponent<EntityView>();
    model_ = Object().Home().Create("Model", Object());
    const Role* const role = FindRole(FightBase::VerifiedFrame());
    if (!role) return;
    playerRef_ = role->PlayerRef;
    skillTime_ = role->skill.lastSkillTime;
    hitState_ = role->skill.hit.state;
    roleConfig_ = FightBase::Inst()->roleConfig;
    skillConfig_ = FightBase::Inst()->skillConfig;
    InitModel(role->skinId);
    if (roleConfig_) {
        sounds_.emplace(Object(), roleConfig_);
        Load(rebirthEffect_, roleConfig_->rebirthEffect);
    }
    if (FightController* const controller = FightBase::FightCtrl()) {
        name_ = AddAnchor(controller->PlayerNamePos, role->UUID, "Name", NameHeight);
        AddAnchor(controller->PlayerChatContent, role->UUID, "Chat", ChatHeight);
    }
    Listen();
}

const Role* PlayerView::FindRole(const Frame* frame) const {
    return frame ? frame->TryGet<Role>(entityView_->Entity) : nullptr;
}

ObjectHandle PlayerView::AddAnchor(std::map<int, ObjectHandle>& anchors, int userId, const char* name,
                                   float height) {
    const ObjectHandle anchor = Object().Home().Create(name, Object());
    anchor->Transform().SetLocalPosition({0, height, 0});
    return anchors[userId] = anchor;
}

// ---- Its figure

void PlayerView::InitModel(int userId) {
    const auto done = [self = Engine::Handle<PlayerView>(*this), userId](const ObjectHandle& model) {
        if (!model)
            Quen::Log().Error("皮肤" + std::to_string(userId) + "找不到");
        else if (self)
            self->ShowModel(userId, model);
        else
            model->Destroy();
    };
    if (FightController* const controller = FightBase::FightCtrl())
        controller->Figures.AddLoadMod(userId, done, playerRef_);
    else
        FightBase::Inst()->Model().Load(userId, playerRef_, done);
}

void PlayerView::ShowModel(int userId, const ObjectHandle& model) {
    Varnis::Engine3D::EngineHelper::SetLayer(*model, "player");
    model->Transform().SetParent(&*model_, Engine::Stays::PlaceBelowParent);
    model->Transform().SetLocal({}, Engine::Quaternion::Identity, Vector3(1));
    shownYaw_ = Object().Transform().Angles().Y;
    figure_ = model->FindComponent<Engine::FigureRenderer>(Engine::Search::Everything);
    const Frame* const frame = FightBase::VerifiedFrame();
    if (lightEffect_.IsWanted || (frame && frame->IsPlayerLocal(playerRef_))) ShowFromNear();
    const auto animator = model->FindComponent<Engine::Animator>(Engine::Search::Everything);
    const Role* const role = FindRole(frame);
    if (!animator || !role) return;
    const auto* const config = frame->FindAsset(role->Config);
    playerAnimation_.emplace(animator, FightBase::Inst()->Model().GetModelSex(userId),
                             config ? config->runSpeed.ToFloat() : 0,
                             (roleConfig_ ? *roleConfig_ : RoleViewConfig()).hitFlyPow);
    playerAnimation_->PlayAudio_Move = [this] {
        const Role* const runner = FindRole(FightBase::PredictedFrame());
        if (sounds_ && runner) sounds_->Step(*FightBase::PredictedFrame(), *runner);
    };
}

// ---- Each frame

bool PlayerView::IsCurLookPlayer() const {
    const FightController* const controller = FightBase::FightCtrl();
    return controller && controller->LocalPlayerRef == entityView_->Entity;
}

bool PlayerView::IsHeardWhole() const {
    return !FightBase::FightCtrl() || IsCurLookPlayer();
}

void PlayerView::OnUpdate() {
    // The figure follows the predicted frame, as its place does.
    const Frame* const frame = FightBase::PredictedFrame();
    const Role* const role = FindRole(frame);
    if (!role) return;
    const bool isEnabled = RoleRules::Is(*role, RoleRules::IsEnable);
    if (isEnabled != laseEnable_ && (!isEnabled || IsBack())) UpdateVisibility(isEnabled);
    const bool isSeen = laseEnable_ && (!figure_ || figure_->Opacity > 0.5f);
    if (name_ && name_->IsActive() != isSeen) name_->SetActive(isSeen);
    if (sounds_) sounds_->Update(*frame, *role, IsHeardWhole());
    if (frame->IsPlayerLocal(playerRef_)) ShowOwnSkill(*role);
    if (!playerAnimation_) return;
    const auto seconds = static_cast<float>(Object().Home().Loop().FrameSeconds());
    playerAnimation_->Update(*frame, entityView_->Entity, IsCurLookPlayer(), seconds);
    MoveFigure(*role, seconds);
    const bool smokes =
        RoleRules::Is(*role, RoleRules::IsGrounded) && playerAnimation_->GetMoveSpeed() > Slowest;
    if (roleConfig_)
        Loop(smokeEffect_, roleConfig_->footSmokeEffect, smokes, Engine::ParticleSystem::Living::Stay);
}

void PlayerView::MoveFigure(const Role& role, float seconds) {
    const bool isGrounded = RoleRules::Is(role, RoleRules::IsGrounded);
    const float fall = std::exchange(fall_, isGrounded || !laseEnable_ ? 0 : -role.finalVelocity.Y.ToFloat());
    if (isGrounded && fall > 0 && landing_ <= 0) {
        constexpr float hop = 4, hard = 10;  // metres a second
        // Who stands crouches already.
        const float deepest = playerAnimation_->GetMoveSpeed() > Slowest ? 0.28f : 0.14f;
        landing_ = 1;
        flattest_ = deepest * std::min(fall / hard, 1.0f);
        if (fall > hop && roleConfig_) PlayOnce(landEffect_, roleConfig_->landEffect);
    }
    constexpr float landingSeconds = 0.2f, deepestSink = 0.4f;
    const float flat = flattest_ * 4 * landing_ * (1 - landing_);
    // Characters sink into the ground for some ticks when they land.
    const float sink = isGrounded ? role.ground.hit.Point.Y.ToFloat() - Object().Transform().Position().Y : 0;
    const float lift = std::clamp(sink, 0.0f, deepestSink * landing_);
    landing_ = std::max(landing_ - seconds / landingSeconds, 0.0f);

    constexpr float fastest = 720;  // degrees a second
    const float yaw = Object().Transform().Angles().Y;
    const float way = Engine::Space::Wrap(yaw - shownYaw_ + 180) - 180;
    shownYaw_ += std::clamp(way, -fastest * seconds, fastest * seconds);
    model_->Transform().SetLocal({0, lift, 0}, Engine::Space::Euler({0, shownYaw_ - yaw, 0}),
                                 {1 + flat / 2, 1 - flat, 1 + flat / 2});
}

// Whether the character is visible in the verified frame. The predicted one might bring back a player whose
// race has ended in the water.
bool PlayerView::IsBack() const {
    const Role* const role = FindRole(FightBase::VerifiedFrame());
    return role && RoleRules::Is(*role, RoleRules::IsEnable);
}

void PlayerView::UpdateVisibility(bool isEnabled) {
    laseEnable_ = isEnabled;
    Object().Transform().SetLocalScale(Vector3(isEnabled ? 1 : 0));
    shownYaw_ = Object().Transform().Angles().Y;
    if (IsCurLookPlayer()) FightBase::FightCtrl()->Camera.Follow(isEnabled ? &Object().Transform() : nullptr);
}

void PlayerView::PlaySound(const SoundSet& sound) {
    if (sounds_) sounds_->Play(sound);
}

// ---- Effects

void PlayerView::ShowFromNear() {
    if (figure_) figure_->FarMesh = nullptr;
}

void PlayerView::ShowLightEffect() {
    ShowFromNear();
    if (roleConfig_) Loop(lightEffect_, roleConfig_->vipLightEffect, true);
}

void PlayerView::HideLightEffect() {
    if (roleConfig_) Loop(lightEffect_, roleConfig_->vipLightEffect, false);
}

void PlayerView::PlayRebirthEffect() {
    if (roleConfig_) PlayOnce(rebirthEffect_, roleConfig_->rebirthEffect);
}

void PlayerView::Load(OwnEffect& own, const SkillEffectSet& set) {
    if (own.Effect || set.Name.empty()) return;
    FightBase::Inst()->Resource().LoadEffect(
        set.Path, set.Name,
        [self = Engine::Handle<PlayerView>(*this), &own, set](const ObjectHandle& original) {
            // An earlier load may have brought the effect already.
            if (!self || own.Effect) return;
            Engine::GameObject& object = self->Object();
            own.Effect = FightEffect::CreatDynamic(object.Home().Copy(*original));
            Engine::Transform& place = own.Effect->Object().Transform();
            place.SetParent(&object, Engine::Stays::PlaceBelowParent);
            place.SetLocal(set.Offset, Engine::Space::Euler(set.Rotate), Vector3(1));
            own.Effect->RefreshDelay(set.delty);
            if (own.WantedOnce) own.Effect->PlayOnce();
            if (own.IsWanted) own.Effect->Play();
        });
}

void PlayerView::PlayOnce(OwnEffect& own, const SkillEffectSet& set) {
    PlaySound(set.Sound);
    own.WantedOnce = true;
    if (own.Effect)
        own.Effect->PlayOnce();
    else
        Load(own, set);
}

void PlayerView::Loop(OwnEffect& own, const SkillEffectSet& set, bool plays,
                      Engine::ParticleSystem::Living atEnd) {
    if (std::exchange(own.IsWanted, plays) == plays) return;
    if (plays) PlaySound(set.Sound);
    if (plays) Load(own, set);
    if (!own.Effect || own.Effect->IsPlaying() == plays) return;
    plays ? own.Effect->Play() : own.Effect->Stop(atEnd);
}

// ---- What happens to it

template <class TEvent, class Call>
void PlayerView::Hear(Varnis::Event<TEvent&>& event, Call call) {
    subscriptions_.push_back(event.Subscribe([this, call](TEvent& happened) {
        int player = -1;
        if constexpr (requires { happened.role; })
            player = happened.role.PlayerRef;
        else if constexpr (requires { happened.playerRef; })
            player = happened.playerRef;
        else
            player = happened.PlayerRef;
        if (player == playerRef_ && IsOn()) call(happened);
    }));
}

void PlayerView::Listen() {
    Lockstep::ViewEvents& events = BattleRuns::Instance().Runners().Events();
    const auto animate = [this](auto call) {
        return [this, call](const auto& event) {
            if (playerAnimation_) call(*playerAnimation_, event);
        };
    };
    // Motions of the body are shown as predicted, like the place.
    Hear(events.AtOnce<EventPlayerJump>(), [this](const auto&) {
        if (playerAnimation_) playerAnimation_->OnJump();
        if (roleConfig_) PlayOnce(landEffect_, roleConfig_->landEffect);
        if (roleConfig_ && IsHeardWhole()) PlaySound(roleConfig_->jumpAudio);
    });
    Hear(events.AtOnce<EventPlayerRush>(), [this](const auto&) {
        if (roleConfig_ && IsHeardWhole()) PlaySound(roleConfig_->rushAudio);
    });
    Hear(events.AtOnce<EventPlayerHitDown>(), [this](const auto& event) {
        if (playerAnimation_) playerAnimation_->OnHitDown(ToVector(event.force), ToVector(event.point));
        if (roleConfig_) PlaySound(roleConfig_->hitAudio);
        // Whoever is knocked down while he strikes never ends his blow.
        if (skillConfig_) Loop(skillHitEffect_, skillConfig_->hit.effect, false);
    });
    Hear(events.AtOnce<EventPlayerAddForce>(), animate([](PlayerAnimation& animation, const auto& event) {
             animation.OnAddForce(ToVector(event.force), ToVector(event.point));
         }));
    Hear(events.AtOnce<EventPlayerHitUp>(), [this](const auto&) {
        if (playerAnimation_) playerAnimation_->OnHitUp();
        if (roleConfig_) PlaySound(roleConfig_->riseAudio);
    });
    Hear(events.AtOnce<EventPlayerHitJump>(),
         animate([](PlayerAnimation& animation, const auto&) { animation.OnHitJump(); }));

    Hear(events.Of<EventDieEvent>(), [this](const auto&) {
        if (playerAnimation_) playerAnimation_->OnDie();
        if (skillConfig_) Loop(skillHitEffect_, skillConfig_->hit.effect, false);
    });
    Hear(events.Of<EventHitItemEvent>(),
         animate([](PlayerAnimation& animation, const auto&) { animation.PlaySkillPull(); }));
    Hear(events.Of<EventRebirthEvent>(), [this](const auto&) { PlayRebirthEffect(); });
    if (FightBase::VerifiedFrame()->IsPlayerLocal(playerRef_)) return;
    Hear(events.Of<EventSkillReleaseEvent>(), [this](const auto& event) { OnSkillRelease(event.skillType); });
    Hear(events.Of<EventSkillHitEvent>(), [this](const auto& event) { OnSkillHit(event.state); });
}

// One's own skills are shown as predicted, like the place. Their events come with the verified tick, which is
// too late.
void PlayerView::ShowOwnSkill(const Role& role) {
    // A press that comes late moves its skill by some ticks. That is still the same one.
    constexpr Lockstep::Fixed sameSkill = Lockstep::Fixed(1) / 2;
    const int before = std::exchange(hitState_, role.skill.hit.state);
    const bool beginsToDash = before == RoleRules::Idle && hitState_ == RoleRules::Dashing;
    // A long frame may pass over a whole dash.
    const bool isOver = role.playerSkill.type == SkillType::Hit && hitState_ != RoleRules::Dashing;
    if (!isOver && (beginsToDash || role.skill.lastSkillTime > skillTime_ + sameSkill))
        OnSkillRelease(role.playerSkill.type);
    skillTime_ = std::max(skillTime_, role.skill.lastSkillTime);
    // Whoever is knocked down while he dashes falls, and does not end his dash.
    if (before != hitState_ && hitState_ != RoleRules::Dashing && !RoleRules::Is(role, RoleRules::IsHited))
        OnSkillHit(hitState_);
}

void PlayerView::OnSkillRelease(SkillType type) {
    PlayerAnimation* const animation = Animation();
    if (type == SkillType::Hit) {
        if (animation) animation->PlaySkillHit();
        if (skillConfig_) Loop(skillHitEffect_, skillConfig_->hit.effect, true);
    }
    if (type == SkillType::Push && animation) animation->PlaySkillPush();
    if (type == SkillType::Pull && animation) animation->PlaySkillPull();
    if (skillConfig_ && type == SkillType::Push) PlayOnce(skillPushEffect_, skillConfig_->push.effect);
    if (skillConfig_ && type == SkillType::Pull) PlayOnce(skillPullEffect_, skillConfig_->pull.effect);
}

void PlayerView::OnSkillHit(int state) {
    if (skillConfig_) Loop(skillHitEffect_, skillConfig_->hit.effect, false);
    if (skillConfig_ && state == RoleRules::Struck) PlayOnce(skillHitOnEffect_, skillConfig_->hit.onEffect);
    PlayerAnimation* const animation = Animation();
    if (!animation) return;
    if (state == RoleRules::Idle) animation->PlaySkillHitEnd();
    if (state == RoleRules::Struck) animation->PlaySkillHitOn();
    if (state == RoleRules::Missed) animation->PlaySkillHitOff();
}

}  // namespace Fight

#include "app/battle/view/CourseEffects.h"

#include <algorithm>

#include "app/battle/runtime/BattleRuns.h"
#include "app/battle/view/ObstacleView.h"
#include "platform/engine/scene/Scenes.h"
#include "platform/engine/sound/AudioListener.h"
#include "platform/lockstep/entities/BuiltInComponents.h"

namespace Fight {

using namespace Simulation;
using Engine::Collider;
using Engine::GameObject;
using Engine::Touch;
using Engine::Vector3;

namespace {

void Play(const SkillEffectSet& effect, const Vector3& position) {
    if (FightEffectCtrl* const effects = FightEffectCtrl::Inst())
        effects->PlayCopyEffectOnce(effect, position);
}

template <class TEvent>
Varnis::Event<TEvent&>& Listen() {
    return BattleRuns::Instance().Runners().Events().Of<TEvent>();
}

// The place of `other`, but at `height` metres above `object`.
Vector3 Over(const GameObject& object, float height, const GameObject& other) {
    const Vector3 place = other.Transform().Position();
    return {place.X, object.Transform().Position().Y + height, place.Z};
}

}  // namespace

void AddCourseEffects(GameObject& course) {
    const ObstacleShow& ball = ObstacleShows::Instance().Of("ItemIceBall");
    course.AddComponent<DetsimEventTriggerEffect>(EffectType::IceBallDisappear, ball.Ends);
    course.AddComponent<EntityComponentItemIceBall>(ball.Effect);
    GameObject* const water = course.Transform().Find("Land/Water");
    if (!water) return;
    constexpr float top = 0.5f;
    const auto trigger = water->AddComponent<Collider>();
    trigger->IsTrigger = true;
    // The rules take players away as soon as they touch the water, so the trigger reaches a little higher.
    trigger->Centre = {0, top, 0};
    trigger->Size = {1400, 2, 1400};
    const ObstacleShow& show = ObstacleShows::Instance().Of("Water");
    water->AddComponent<FightTriggerEnterEffect>(show.Touched, top);
    water->AddComponent<FightTriggerStayEffect>(show.Effect, top);
    const auto surf = course.Home().Create("Surf", *water);
    FightAudio::AddLoop(*surf, show.Hum);
    surf->AddComponent<Surf>();
}

void AddSwimmer(GameObject& object, const Vector3& centre, float height, float width) {
    const auto collider = object.AddComponent<Collider>();
    collider->Shape = Collider::Form::Capsule;
    collider->Centre = centre;
    collider->Size = {width, height, width};
}

void Surf::OnUpdate() {
    const auto& ears = Object().Home().FindComponents<Engine::AudioListener>();
    if (ears.empty()) return;
    const Vector3 place = ears.back()->Object().Transform().Position();
    Object().Transform().SetPosition({place.X, Object().Transform().Position().Y, place.Z});
    Object().GetComponent<FightAudio>()->Play();
}

void FightTriggerEnterEffect::OnTouch(Touch touch, Collider& other) {
    if (touch == Touch::Begins) Play(fightEffect_, Over(Object(), height_, other.Object()));
}

std::vector<FightTriggerStayEffect::Swimmer>::iterator FightTriggerStayEffect::Find(const Collider* who) {
    return std::ranges::find(colliderEffects_, who, &Swimmer::Who);
}

void FightTriggerStayEffect::OnTouch(Touch touch, Collider& other) {
    FightEffectCtrl* const effects = FightEffectCtrl::Inst();
    if (!effects) return;
    if (touch == Touch::Begins) {
        colliderEffects_.push_back({&other, nullptr});
        effects->GetCopyEffect(
            fightEffect_, effects->Object(),
            [self = Engine::Handle<FightTriggerStayEffect>(*this), who = &other](FightEffect& effect) {
                if (self)
                    self->Begin(who, effect);
                else
                    effect.Object().Destroy();
            });
    }
    const auto found = Find(&other);
    if (found == colliderEffects_.end()) return;
    if (found->Effect)
        found->Effect->Object().Transform().SetPosition(Over(Object(), height_, other.Object()));
    found->Left -= static_cast<float>(Object().Home().Loop().FrameSeconds());
    if (touch != Touch::Ends && found->Left > 0) return;
    if (const auto effect = std::exchange(found->Effect, nullptr)) End(*effect);
    if (touch == Touch::Ends) colliderEffects_.erase(found);
}

// The swimmer may have left before the effect was loaded.
void FightTriggerStayEffect::Begin(const Collider* who, FightEffect& effect) {
    const auto found = Find(who);
    if (found == colliderEffects_.end()) return End(effect);
    found->Effect = effect;
    effect.Play();
}

void FightTriggerStayEffect::End(FightEffect& effect) {
    effect.Stop();
    if (FightEffectCtrl* const effects = FightEffectCtrl::Inst()) effects->RecycalEffect(effect);
}

void FightTriggerStayEffect::OnDestroyed() {
    for (const Swimmer& swimmer : colliderEffects_)
        if (swimmer.Effect) swimmer.Effect->Object().Destroy();
}

void WeakOutEnterWater::OnTouch(Touch touch, Collider& other) {
    if (touch != Touch::Begins || Object().Transform().LocalScale() == Vector3()) return;
    Play(fightEffect_, other.Object().Transform().Position());
    Object().Transform().SetLocalScale({});
}

void DetsimEventTriggerEffect::OnCreated() {
    Listen<EventShowEffect>().Add<&DetsimEventTriggerEffect::OnShowEffect>(this);
}

void DetsimEventTriggerEffect::OnShowEffect(EventShowEffect& event) {
    if (IsOn() && event.effectType == effectType_) Play(fightEffect_, ToVector(event.location));
}

void EntityComponentItemIceBall::OnCreated() {
    Listen<EventShowIceBall>().Add<&EntityComponentItemIceBall::OnShowIceBall>(this);
}

void EntityComponentItemIceBall::OnShowIceBall(EventShowIceBall& event) {
    balls_.push_back({event.entity, delayTime});
}

void EntityComponentItemIceBall::OnUpdate() {
    if (balls_.empty()) return;
    const auto seconds = static_cast<float>(Object().Home().Loop().FrameSeconds());
    const Frame* const frame = FightBase::PredictedFrame();
    std::erase_if(balls_, [&](NewBall& ball) {
        ball.Left -= seconds;
        if (ball.Left > 0) return false;
        const auto* const place = frame ? frame->TryGet<Lockstep::Transform3D>(ball.Entity) : nullptr;
        if (place) Play(fightEffect_, ToVector(place->Position));
        return true;
    });
}

}  // namespace Fight

/*
 * Plays an object of particles and knows when it is over. Initialize gathers the particle systems
 * once and measures their length; Play and Stop switch them together with the active state of the
 * object. PlayOnce only starts a countdown, which OnUpdate takes through the delay and the length
 * to the callback.
 */
#include "app/battle/view/FightEffect.h"

#include <algorithm>
#include <utility>

#include "app/battle/view/FightEffectCtrl.h"
#include "platform/engine/scene/Fields.h"
#include "platform/engine/scene/Scenes.h"

namespace Fight {

using Engine::GameObject;
using Engine::Handle;
using Engine::ParticleSystem;

Handle<FightEffect> FightEffect::CreatDynamic(const Handle<GameObject>& effect) {
    const auto made = effect->Home().Create("effect")->AddComponent<FightEffect>();
    Engine::Transform& place = effect->Transform();
    place.SetParent(&made->Object(), Engine::Stays::PlaceBelowParent);
    // The effect keeps its own rotation, while the new object above it can be placed freely.
    place.SetLocal({}, place.LocalRotation(), Engine::Vector3(1));
    made->Initialize(effect);
    return made;
}

void FightEffect::Initialize(const Handle<GameObject>& effect) {
    effect_ = effect;
    if (!effect_) return;
    particleSystems_ = effect_->FindComponents<ParticleSystem>(Engine::Search::Everything);
    time_ = ParticleSystemLength();
    Reset();
}

float FightEffect::ParticleSystemLength() const {
    float length = 0;
    for (const auto& system : particleSystems_) {
        if (!system || !system->Emits) continue;
        const float life = system->Lifetime.Most;
        const float emission = system->Rate.Most > 0 ? std::max(system->Duration, life) : life;
        length = std::max(length, system->Delay.Most + emission);
    }
    return length;
}

void FightEffect::Play() {
    if (!effect_) return;
    isPlaying_ = true;
    SetEffectActive(true);
    for (const auto& system : particleSystems_)
        if (system) system->Play();
}

void FightEffect::Stop(ParticleSystem::Living living) {
    if (!effect_) return;
    for (const auto& system : particleSystems_)
        if (system) system->Stop(living);
    isPlaying_ = false;
    // Otherwise the object stays active, so that flying particles can be seen until their end.
    if (living == ParticleSystem::Living::Go) SetEffectActive(false);
}

void FightEffect::PlayOnce(std::function<void()> callback) {
    if (!effect_) return;
    if (isPlaying_) Stop();
    callback_ = std::move(callback);
    once_ = Once::Waits;
    left_ = delay_;
    // Without a delay the effect starts within this call, not a frame later.
    if (!(left_ > 0)) OnUpdate();
}

// With a delay of 0.5 and a length of 2, Waits lasts half a second; then Play runs and left_
// becomes 2. When that is used up, the effect stops.
void FightEffect::OnUpdate() {
    if (once_ == Once::No) return;
    left_ -= static_cast<float>(Object().Home().Loop().FrameSeconds());
    if (left_ > 0) return;
    if (once_ == Once::Waits) {
        once_ = Once::Plays;
        left_ = time_;
        return Play();
    }
    once_ = Once::No;
    Stop();
    // The callback is taken out first, since it may call PlayOnce and set a new one.
    if (const auto callback = std::exchange(callback_, nullptr)) callback();
}

void FightEffect::Reset() {
    once_ = Once::No;
    if (isPlaying_) return Stop();
    SetEffectActive(false);
}

void FightEffect::SetEffectActive(bool active) {
    if (effect_ && effect_->IsActive() != active) effect_->SetActive(active);
}

}  // namespace Fight

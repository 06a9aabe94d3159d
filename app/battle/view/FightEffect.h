#pragma once

#include <functional>
#include <string>
#include <vector>

#include "platform/engine/effects/ParticleSystem.h"
#include "platform/engine/scene/GameObject.h"

namespace Fight {

class FightEffectCtrl;

// An effect of particles. Its object is inactive until it plays.
//
//     const auto splash = FightEffect::CreatDynamic(scenes.Copy(*loaded));
//     splash->PlayOnce();
class FightEffect final : public Engine::Component {
public:
    using Component::Component;

    // Creates an object for the component, and makes `effect` its child.
    static Engine::Handle<FightEffect> CreatDynamic(const Engine::Handle<Engine::GameObject>& effect);

    // `effect` may be null: then no call does anything.
    void Initialize(const Engine::Handle<Engine::GameObject>& effect);

    void Play();
    // Particles that are flying vanish at once, or stay until their end.
    void Stop(Engine::ParticleSystem::Living living = Engine::ParticleSystem::Living::Go);
    // Plays the effect once, after its delay. If it plays already, it begins again, and only the new callback
    // is called at the end.
    void PlayOnce(std::function<void()> callback = nullptr);
    void Reset();
    void RefreshDelay(float seconds) { delay_ = seconds; }
    void SetEffectActive(bool active);

    bool IsPlaying() const noexcept { return isPlaying_; }
    // The name of the effect's object; empty without one.
    std::string GetName() const { return effect_ ? effect_->Name() : std::string(); }
    // Seconds until the last particle is gone.
    float ParticleSystemLength() const;
    const Engine::Handle<Engine::GameObject>& Effect() const noexcept { return effect_; }

private:
    friend class FightEffectCtrl;

    void OnUpdate() override;

    Engine::Handle<Engine::GameObject> effect_;
    std::vector<Engine::Handle<Engine::ParticleSystem>> particleSystems_;
    std::function<void()> callback_;
    float time_ = 0;
    float delay_ = 0;
    bool isPlaying_ = false;
    enum class Once { No, Waits, Plays } once_ = Once::No;
    float left_ = 0;                        // seconds until the present step of PlayOnce ends
    Engine::Handle<FightEffectCtrl> home_;  // the pool of the effect; null without one
};

}  // namespace Fight

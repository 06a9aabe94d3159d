#pragma once

#include <functional>
#include <string>
#include <vector>

#include "platform/engine/effects/ParticleSystem.h"
#include "platform/engine/scene/GameObject.h"

namespace Fight {

class FightEffectCtrl;

// Something that flies. It is switched off until it plays.
//
//     const auto splash = FightEffect::CreatDynamic(scenes.Copy(*loaded));
//     splash->PlayOnce();
class FightEffect final : public Engine::Component {
public:
    using Component::Component;

    // On an object of its own, above the effect.
    static Engine::Handle<FightEffect> CreatDynamic(const Engine::Handle<Engine::GameObject>& effect);

    // Without an effect, no call does anything.
    void Initialize(const Engine::Handle<Engine::GameObject>& effect);

    void Play();
    void Stop();
    // Begins anew when it plays already; then only the new callback is called, at the end.
    void PlayOnce(std::function<void()> callback = nullptr);
    void Reset();
    void RefreshDelay(float seconds) { delay_ = seconds; }
    void SetEffectActive(bool active);

    bool IsPlaying() const noexcept { return isPlaying_; }
    // Of the effect; empty without one.
    std::string GetName() const { return effect_ ? effect_->Name() : std::string(); }
    // In seconds, until the last one is gone.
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
    float left_ = 0;                        // of that
    Engine::Handle<FightEffectCtrl> home_;  // of a pooled one
};

}  // namespace Fight

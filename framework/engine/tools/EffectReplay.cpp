#include "framework/engine/tools/EffectReplay.h"

#include "framework/engine/tools/EngineExtensions.h"
#include "platform/engine/scene/Scenes.h"

namespace Varnis::Engine3D {

void EffectReplay::OnStart() {
    EngineExtensions::TryGetParticleDurationMS(Object(), DurationMS, IsLoop);
}

void EffectReplay::OnUpdate() {
    if (isPaused_ || IsLoop) return;
    past_ += static_cast<float>(Object().Home().Loop().FrameSeconds());
    if (past_ * 1000 < static_cast<float>(DurationMS) + 1000) return;
    past_ = 0;
    BeginAnew();
}

void EffectReplay::Replay() {
    isPaused_ = false;
    SetEmission(true);
    BeginAnew();
}

void EffectReplay::Pause() {
    isPaused_ = true;
    SetEmission(false);
}

void EffectReplay::SetEmission(bool emits) {
    for (const auto& system : Object().FindComponents<::Engine::ParticleSystem>()) system->Emits = emits;
}

// Particle systems begin anew when they are switched on.
void EffectReplay::BeginAnew() {
    Object().SetActive(false);
    Object().SetActive(true);
}

}  // namespace Varnis::Engine3D

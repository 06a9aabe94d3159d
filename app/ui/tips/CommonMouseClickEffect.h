#pragma once

#include <vector>

#include "app/core/figures/GraphEffect.h"
#include "base/geometry/Vector3.h"
#include "framework/uikit/nodes/Component.h"
#include "platform/engine/effects/ParticleSystem.h"
#include "platform/engine/sound/AudioSource.h"

namespace Quen {

// Marks where a finger or the mouse comes down, and makes what it touches heard.
class CommonMouseClickEffect : public Kui::Component {
public:
    // In pixels from the bottom left. Nothing until the effect is loaded.
    void Play(const Varnis::Geometry::Vector3& place);
    void Stop();
    bool IsPlaying() const noexcept { return isPlaying_; }

    // In seconds, until the last particle of those that emit is gone.
    float ParticleSystemLength() const;

protected:
    void Constructed() override;

private:
    Varnis::Task<> Load();
    void SetEffectActive(bool isActive) const;

    GraphEffect effect_;
    std::vector<Engine::Handle<Engine::ParticleSystem>> particles_;
    Engine::Handle<Engine::AudioSource> audio_;
    bool isPlaying_ = false;
};

}  // namespace Quen

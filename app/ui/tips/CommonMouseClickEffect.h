#pragma once

#include <vector>

#include "app/core/figures/GraphEffect.h"
#include "base/geometry/Vector3.h"
#include "framework/uikit/nodes/Component.h"
#include "platform/engine/effects/ParticleSystem.h"
#include "platform/engine/sound/AudioSource.h"

namespace Quen {

// Shows an effect where a finger, the mouse or a key presses, and plays the sound of the button there.
class CommonMouseClickEffect : public Kui::Component {
public:
    // `place` is in pixels from the bottom left. Only sounds until the effect is loaded.
    void Play(const Varnis::Geometry::Vector3& place);
    void Stop();
    bool IsPlaying() const noexcept { return isPlaying_; }

    // Seconds until the last particle is gone.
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

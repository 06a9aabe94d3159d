#pragma once

#include <cstdint>
#include <string>

#include "platform/engine/scene/Component.h"

namespace Varnis::Engine3D {

// Plays the effect of its object again and again, one second after it has ended. An effect that loops is left
// alone.
class EffectReplay final : public ::Engine::Component {
public:
    using Component::Component;

    bool IsLoop = false;
    std::int32_t DurationMS = 0;

    void Replay();
    // No new particles appear until Replay is called.
    void Pause();
    std::string ToString() const { return std::to_string(DurationMS); }

private:
    void OnStart() override;
    void OnUpdate() override;
    void SetEmission(bool emits);
    void BeginAnew();

    float past_ = 0;  // in seconds
    bool isPaused_ = false;
};

}  // namespace Varnis::Engine3D

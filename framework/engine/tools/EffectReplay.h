#pragma once

#include <cstdint>
#include <string>

#include "platform/engine/scene/Component.h"

namespace Varnis::Engine3D {

// Plays the effect of its object again and again, a second after it has ended. One that loops is left alone.
class EffectReplay final : public ::Engine::Component {
public:
    using Component::Component;

    bool IsLoop = false;
    std::int32_t DurationMS = 0;

    void Replay();
    // Until Replay is called, nothing new flies.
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

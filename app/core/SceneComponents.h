#pragma once

#include <span>

#include "platform/engine/scene/ComponentKinds.h"

namespace Quen {

// Tells the shaders how the wind blows and how far away grass is drawn: each value is one of
// Surroundings::Values.
class EnvironmentManager final : public Engine::Component {
public:
    using Component::Component;

    float baseWindPower = 3;
    float baseWindSpeed = 1;
    float burstsPower = 0.5f;
    float burstsSpeed = 5;
    float burstsScale = 10;
    float microPower = 0.1f;
    float microSpeed = 1;
    float microFrequency = 3;
    float renderDistance = 30;
    bool showWind = false;

    void Describe(Engine::Fields& fields) override;

private:
    void OnUpdate() override;
};

// Turns its object towards the target in each frame.
class TargetCam final : public Engine::Component {
public:
    using Component::Component;

    Engine::Handle<Engine::GameObject> target;

    void Describe(Engine::Fields& fields) override;

private:
    void OnUpdate() override;
};

// The components of this library that scenes can contain.
std::span<const Engine::ComponentKind> CoreComponents();

}  // namespace Quen

#pragma once

#include "platform/engine/scene/Component.h"
#include "platform/engine/scene/Space.h"

namespace Engine {

// Lets its object fall, with all colliders of the object and below it, until other colliders hold it. The
// object keeps its rotation.
class Body final : public Component {
public:
    using Component::Component;

    // The body does not fall: it stays where its transform is put, and others can land on it.
    bool IsKinematic = false;
    float Mass = 1;
    Vector3 Velocity;

    // Applies a force in newtons for the time of one physics step. Kinematic bodies ignore it.
    void AddForce(const Vector3& force);

    void Describe(Fields& fields) override;
};

}  // namespace Engine

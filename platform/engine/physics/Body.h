#pragma once

#include "platform/engine/scene/Component.h"
#include "platform/engine/scene/Space.h"

namespace Engine {

// Lets its object fall, with all colliders of the object and below it, until other colliders hold it. It
// keeps its rotation.
class Body final : public Component {
public:
    using Component::Component;

    // It stays where its transform is put, and others land on it.
    bool IsKinematic = false;
    float Mass = 1;
    Vector3 Velocity;

    // In newtons, for one physics step. A kinematic one does not feel it.
    void AddForce(const Vector3& force);

    void Describe(Fields& fields) override;
};

}  // namespace Engine

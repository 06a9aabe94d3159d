#pragma once

#include "platform/engine/physics/Solid.h"
#include "platform/engine/scene/Component.h"

namespace Engine {

// A simple shape that moves with its object. Bodies land on it, and triggers notice it. Battles do not use
// it: their rules have shapes of their own.
//
// Components of an object with a trigger are told which colliders come into it, stay there and leave:
//
//     void Pond::OnTouch(Engine::Touch touch, Engine::Collider& other) {
//         if (touch == Engine::Touch::Begins) Splash(other.Object().Transform().Position());
//     }
//
// A collider that is switched off or destroyed leaves at that moment. Triggers notice neither each other nor
// the colliders of their own object or body.
class Collider final : public Component {
public:
    using Component::Component;

    enum class Form {
        Box,
        Ball,     // its diameter is the longest side of Size
        Capsule,  // upright: Size.Y high, and as wide as the larger one of Size.X and Size.Z
    };
    Form Shape = Form::Box;
    Vector3 Centre;
    Vector3 Size{1};
    // Bodies pass through a trigger; it reports what is in it.
    bool IsTrigger = false;

    // The shape in the coordinates of the world.
    Engine::Solid Solid() const;

    void Describe(Fields& fields) override;

private:
    void OnDisabled() override;
};

}  // namespace Engine

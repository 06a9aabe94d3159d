#pragma once

#include "platform/engine/physics/Solid.h"
#include "platform/engine/scene/Component.h"

namespace Engine {

// A simple shape, on which bodies land and which triggers notice, however its object is moved. What is in a
// battle does not need it: the rules have shapes of their own.
//
// Components of an object with a trigger hear who comes into it, stays there and leaves:
//
//     void Pond::OnTouch(Engine::Touch touch, Engine::Collider& other) {
//         if (touch == Engine::Touch::Begins) Splash(other.Object().Transform().Position());
//     }
//
// Who is switched off or destroyed leaves at that moment. Triggers notice neither each other
// nor what belongs to their own object or body.
class Collider final : public Component {
public:
    using Component::Component;

    enum class Form {
        Box,
        Ball,     // as wide as the longest side of Size
        Capsule,  // stands along its Up: Size.Y high, and as wide as the longer one of the others
    };
    Form Shape = Form::Box;
    Vector3 Centre;
    Vector3 Size{1};
    // Holds nobody, and tells who is in it.
    bool IsTrigger = false;

    // In the world.
    Engine::Solid Solid() const;

    void Describe(Fields& fields) override;

private:
    void OnDisabled() override;
};

}  // namespace Engine

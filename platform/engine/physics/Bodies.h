#pragma once

#include <vector>

#include "platform/engine/physics/Solid.h"
#include "platform/engine/scene/Component.h"

namespace Engine {

class Body;
class Scenes;

// Moves all bodies of the scenes, and reports which colliders touch which triggers. Part of Scenes, which
// calls it once a frame, after all animations.
class Bodies {
public:
    explicit Bodies(Scenes& scenes) : scenes_(scenes) {}

    void Update(float seconds);
    // Ends all touches of a collider that is switched off or destroyed.
    void Forget(Collider& collider);

private:
    struct Shape {
        Engine::Collider* Collider;
        Engine::Solid Solid;
        Varnis::Geometry::BoundingBox Around;
        Engine::Body* Body;  // that moves the collider; may be null
    };
    struct Pair {
        Collider* Trigger;  // null once the touch has ended
        Collider* Other;
        bool IsKnown;  // its beginning was reported
        bool IsTouching;
    };

    void FindShapes();
    void Move(Body& body, float seconds);
    void Shift(Body& body, const Vector3& way);
    void FindPairs();
    void TellPairs();
    void Tell(const Pair& pair, Touch touch);

    Scenes& scenes_;
    std::vector<Shape> shapes_;
    std::vector<Pair> pairs_;
};

}  // namespace Engine

#pragma once

#include "simulation/model/frame/Frame.h"
#include "simulation/rules/characters/Ground.h"

namespace Simulation {

// What an entity does to a character that touches it, because of one of its components.
struct ContactRoute {
    using Handler = void (*)(Frame& frame, Lockstep::EntityRef character, const Lockstep::Hit3D& hit);

    bool (*Has)(const Frame& frame, Lockstep::EntityRef entity);  // whether the entity has the component
    // For triggers. Stay is called in every tick, also in that of Enter.
    Handler Enter = nullptr;
    Handler Stay = nullptr;
    Handler Exit = nullptr;
    // For solid things, after the character has responded to the contact itself.
    Handler Collide = nullptr;

    template <class TComponent>
    static bool On(const Frame& frame, Lockstep::EntityRef entity) {
        return frame.Has<TComponent>(entity);
    }
};
// For an entity with several of the components, the handlers of all of them are called, in this order.
using ContactRoutes = std::vector<ContactRoute>;

// A system with work between two rounds. In each round after the first, OnInit is called again.
class RoundSystem : public Lockstep::SystemBase {
public:
    // Called while everything is still on the course.
    virtual void EndRound(Frame&) {}
};

// Functions of obstacles that the rules need, though obstacles stand in a library above them.
// SetObstacleHooks fills them in; until then they do nothing.
struct ObstacleHooks {
    static inline const GroundRules NoGround;
    static inline const GroundRules* Ground = &NoGround;
    // Releases a ball of this kind.
    static inline void (*GenerateIceBall)(Frame& frame, IceBallEnum kind) = [](Frame&, IceBallEnum) {};
    // Called when a character has run into an obstacle with ItemRoleHit.
    static inline void (*AddForce)(Frame& frame, Lockstep::EntityRef obstacle,
                                   const Lockstep::FixedVector3& force, const Lockstep::FixedVector3& point) =
        [](Frame&, Lockstep::EntityRef, const Lockstep::FixedVector3&, const Lockstep::FixedVector3&) {};
};

}  // namespace Simulation

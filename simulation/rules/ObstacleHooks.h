#pragma once

#include "simulation/model/frame/Frame.h"
#include "simulation/rules/characters/Ground.h"

namespace Simulation {

// What an entity does to a character that touches it, because of one of its components.
struct ContactRoute {
    using Handler = void (*)(Frame& frame, Lockstep::EntityRef character, const Lockstep::Hit3D& hit);

    bool (*Has)(const Frame& frame, Lockstep::EntityRef entity);  // the component
    // Triggers. Stay comes in every tick, that of Enter included.
    Handler Enter = nullptr;
    Handler Stay = nullptr;
    Handler Exit = nullptr;
    // What stands in the way, after the character has dealt with it.
    Handler Collide = nullptr;

    template <class TComponent>
    static bool On(const Frame& frame, Lockstep::EntityRef entity) {
        return frame.Has<TComponent>(entity);
    }
};
// An entity with several of the components gets all their calls, in this order. RoleSystem takes it.
using ContactRoutes = std::vector<ContactRoute>;

// A system with work at the border between two rounds. Each round after the first calls OnInit again.
class RoundSystem : public Lockstep::SystemBase {
public:
    // While everything is still on the course.
    virtual void EndRound(Frame&) {}
};

// What the rules want of obstacles, which stand above them. Set where the list of systems is put together;
// until then nothing happens.
struct ObstacleHooks {
    static inline const GroundRules NoGround;
    static inline const GroundRules* Ground = &NoGround;
    // Releases a ball of this kind.
    static inline void (*GenerateIceBall)(Frame& frame, IceBallEnum kind) = [](Frame&, IceBallEnum) {};
    // A character ran into an obstacle with ItemRoleHit.
    static inline void (*AddForce)(Frame& frame, Lockstep::EntityRef obstacle,
                                   const Lockstep::FixedVector3& force, const Lockstep::FixedVector3& point) =
        [](Frame&, Lockstep::EntityRef, const Lockstep::FixedVector3&, const Lockstep::FixedVector3&) {};
};

}  // namespace Simulation

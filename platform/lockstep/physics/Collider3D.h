#pragma once

#include "platform/lockstep/numbers/Bool32.h"
#include "platform/lockstep/numbers/Transform3D.h"
#include "platform/lockstep/physics/Contacts3D.h"

namespace Lockstep {

// The shape of an entity, by which others touch it. It stands where the entity's transform puts it; with a
// Body3D, the physics moves the entity. Rules may change the first four fields at any time.
struct Collider3D {
    Shape3D Shape;
    std::int32_t Layer;  // by index in the simulation configuration
    Bool32 IsDisabled;   // as if the collider were not there
    Bool32 IsTrigger;    // stops no body, and raises signals for those in it
    // Where the last step of the physics left the collider. Queries find it there, whatever happened to the
    // transform since then. A new collider has no such place yet, and is found by its transform.
    Bool32 HasPose;
    Transform3D Pose;
};

}  // namespace Lockstep

/*
 * Changes a body's velocity by force * seconds / mass, and names the fields of a body for Fields.
 */
#include "platform/engine/physics/Body.h"

#include "platform/engine/scene/Fields.h"
#include "platform/engine/scene/Scenes.h"

namespace Engine {

void Body::AddForce(const Vector3& force) {
    const auto seconds = static_cast<float>(Object().Home().Loop().PhysicsStepSeconds());
    // In a step of 0.02 seconds, 10 newtons add 0.1 to the speed of a mass of 2.
    if (!IsKinematic && Mass > 0) Velocity = Velocity + force * (seconds / Mass);
}

void Body::Describe(Fields& fields) {
    fields("kinematic", IsKinematic);
    fields("mass", Mass);
}

}  // namespace Engine

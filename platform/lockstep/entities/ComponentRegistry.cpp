/*
 * Fills the one registry of component types and tells how the built-in components are serialized.
 * Setup adds the built-in types before those of the game, and Append gives a type its place in the
 * list as its index. The order of these calls therefore decides the indices, and Get is of use
 * only after Setup.
 */
#include "platform/lockstep/entities/ComponentRegistry.h"

#include <mutex>

#include "platform/lockstep/entities/BuiltInComponents.h"
#include "platform/lockstep/frame/FrameBase.h"
#include "platform/lockstep/physics/Physics3D.h"
#include "platform/lockstep/stream/FrameSerializer.h"

namespace Lockstep {
namespace {

void Serialize(MapEntityLink* link, FrameSerializer& serializer) {
    serializer.Serialize(link->MapEntity);
}

void Serialize(Transform3D* transform, FrameSerializer& serializer) {
    serializer.Serialize(transform->Position);
    serializer.Serialize(transform->Rotation);
}

// The order of the fields here is the order in which they reach the serializer, so changing it
// changes the data.
void Serialize(Body3D* body, FrameSerializer& serializer) {
    for (FixedVector3* const vector : {&body->Velocity, &body->AngularVelocity, &body->Force, &body->Torque})
        serializer.Serialize(*vector);
    for (Fixed* const number : {&body->InverseMass, &body->GravityScale, &body->LinearDamping,
                                &body->AngularDamping, &body->Friction, &body->Restitution})
        serializer.Serialize(*number);
    for (Bool32* const flag : {&body->IsActive, &body->IsKinematic, &body->LocksRotation})
        serializer.Serialize(*flag);
}

void Serialize(Collider3D* collider, FrameSerializer& serializer) {
    Shape3D& shape = collider->Shape;
    // All measures are passed on whatever the kind of shape, so every collider has the same fields
    // in the stream.
    serializer.Serialize(shape.Kind);
    serializer.Serialize(shape.Offset);
    serializer.Serialize(shape.HalfExtents);
    serializer.Serialize(shape.Radius);
    serializer.Serialize(shape.Height);
    serializer.Serialize(collider->Layer);
    for (Bool32* const flag : {&collider->IsDisabled, &collider->IsTrigger, &collider->HasPose})
        serializer.Serialize(*flag);
    // The pose goes along even when HasPose is false, for the same reason.
    Serialize(&collider->Pose, serializer);
}

// Tells the physics of the same frame about a new collider. Of the built-in types, only Collider3D
// has such a callback.
void OnAdded(FrameBase& frame, EntityRef entity, Collider3D* collider) {
    frame.Physics().OnAdded(entity, *collider);
}

void Serialize(ViewLink* link, FrameSerializer& serializer) {
    serializer.Serialize(link->View.Id);
}

// Reserved ids belong to parts of this layer that do not exist yet.
void AddBuiltInTypes(ComponentRegistry& registry) {
    // A reserved id keeps its place in the order. Dropping one of these calls would move all types
    // behind it to other ids.
    registry.Reserve();  // character controllers in 2D and in 3D
    registry.Reserve();
    // Serialize has several overloads; the component type given to Add selects the one that fits.
    registry.Add<MapEntityLink>(&Serialize, nullptr, nullptr);
    for (int i = 0; i < 4; ++i) registry.Reserve();  // navigation: avoidance, obstacles, paths, steering
    registry.Reserve();  // bodies, callbacks, colliders, joints: each in 2D and 3D
    registry.Add<Body3D>(&Serialize, nullptr, nullptr);
    for (int i = 0; i < 3; ++i) registry.Reserve();
    registry.Add<Collider3D>(&Serialize, &OnAdded, nullptr);
    for (int i = 0; i < 2; ++i) registry.Reserve();
    registry.Reserve();  // transforms in 2D, without and with a height
    registry.Reserve();
    registry.Add<Transform3D>(&Serialize, nullptr, nullptr);
    registry.Add<ViewLink>(&Serialize, nullptr, nullptr);
}

}  // namespace

ComponentRegistry& ComponentRegistry::Shared() {
    // Made with new and never deleted, so that it can still be used while other static objects are
    // destroyed at exit.
    static ComponentRegistry& registry = *new ComponentRegistry();
    return registry;
}

void ComponentRegistry::Setup(const std::function<void(ComponentRegistry&)>& addGameTypes) {
    static std::once_flag once;
    // Threads that arrive during the first call wait until it is done. After that, addGameTypes is
    // ignored, even if it is a different function.
    std::call_once(once, [&] {
        AddBuiltInTypes(Shared());
        addGameTypes(Shared());
    });
}

const ComponentRegistry& ComponentRegistry::Get() {
    return Shared();
}

int ComponentRegistry::Append(ComponentType type) {
    // Checked before the list grows, so a refused type leaves it unchanged.
    if (Count() == MaxCount) throw std::length_error("too many types of components");
    types_.push_back(std::move(type));
    return Count() - 1;
}

}  // namespace Lockstep

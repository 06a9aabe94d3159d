/*
 * Makes components out of the built-in prototypes and stores them in a frame. Each AddToEntity
 * fills a component from the fields of its prototype and hands it to FrameBase::Set, and only the
 * result Added counts as success. None of them needs the context, as no field names another
 * entity. The Visit functions pass their prototype on to VisitFallback.
 */
#include "platform/lockstep/prototypes/BuiltInPrototypes.h"

#include "platform/lockstep/entities/BuiltInComponents.h"
#include "platform/lockstep/frame/FrameBase.h"
#include "platform/lockstep/physics/Body3D.h"
#include "platform/lockstep/physics/Collider3D.h"

namespace Lockstep {

// A visitor that overrides only VisitFallback thus also gets the built-in prototypes.
void ComponentPrototypeVisitorBase::Visit(const Transform3D_Prototype& prototype) {
    VisitFallback(prototype);
}

void ComponentPrototypeVisitorBase::Visit(const Collider3D_Prototype& prototype) {
    VisitFallback(prototype);
}

void ComponentPrototypeVisitorBase::Visit(const Body3D_Prototype& prototype) {
    VisitFallback(prototype);
}

void ComponentPrototypeVisitorBase::Visit(const ViewLink_Prototype& prototype) {
    VisitFallback(prototype);
}

bool Transform3D_Prototype::AddToEntity(FrameBase& frame, EntityRef entity, const PrototypeContext&) const {
    // Designers write degrees about three axes, while the component holds a quaternion.
    const Transform3D transform{Position, FixedQuaternion::Euler(Rotation)};
    return frame.Set(entity, transform) == FrameBase::SetResult::Added;
}

bool Collider3D_Prototype::AddToEntity(FrameBase& frame, EntityRef entity, const PrototypeContext&) const {
    Collider3D collider{};
    collider.Shape = Shape;
    // The component keeps the bare index, not the Layer3D.
    collider.Layer = Layer.Index;
    collider.IsTrigger = IsTrigger;
    collider.IsDisabled = IsDisabled;
    return frame.Set(entity, collider) == FrameBase::SetResult::Added;
}

bool Body3D_Prototype::AddToEntity(FrameBase& frame, EntityRef entity, const PrototypeContext&) const {
    Body3D body{};
    // A mass of 4 is stored as 0.25.
    body.InverseMass = Fixed(1) / Mass;
    body.GravityScale = GravityScale;
    body.LinearDamping = LinearDamping;
    body.AngularDamping = AngularDamping;
    body.Friction = Friction;
    body.Restitution = Restitution;
    // The prototype has no field for this, so each body begins active.
    body.IsActive = true;
    body.IsKinematic = IsKinematic;
    body.LocksRotation = LocksRotation;
    return frame.Set(entity, body) == FrameBase::SetResult::Added;
}

bool ViewLink_Prototype::AddToEntity(FrameBase& frame, EntityRef entity, const PrototypeContext&) const {
    return frame.Set(entity, ViewLink{View}) == FrameBase::SetResult::Added;
}

}  // namespace Lockstep

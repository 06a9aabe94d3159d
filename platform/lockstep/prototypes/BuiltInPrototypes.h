/*
 * Holds the values that designers set for the built-in components, with their defaults. A
 * prototype is used in two ways: AddToEntity writes it into a frame as a component, and Dispatch
 * shows it to a visitor by its own type.
 */
#pragma once

#include "platform/lockstep/assets/AssetGuid.h"
#include "platform/lockstep/physics/StaticCollider3D.h"
#include "platform/lockstep/prototypes/Prototype.h"

namespace Lockstep {

class EntityView;

class Transform3D_Prototype : public ComponentPrototype {
public:
    FixedVector3 Position;
    FixedVector3 Rotation;  // in degrees

    bool AddToEntity(FrameBase& frame, EntityRef entity, const PrototypeContext& context) const override;
    // Here *this has the type of this class, which selects its Visit. A class that inherits
    // Dispatch from ComponentPrototype goes to VisitFallback instead, so each one repeats this
    // line.
    void Dispatch(ComponentPrototypeVisitorBase& visitor) const override { visitor.Visit(*this); }
};

class Collider3D_Prototype : public ComponentPrototype {
public:
    Shape3D Shape{};
    // Layer 0 unless set; AddToEntity copies only its index.
    Layer3D Layer;
    bool IsTrigger = false;
    bool IsDisabled = false;

    bool AddToEntity(FrameBase& frame, EntityRef entity, const PrototypeContext& context) const override;
    void Dispatch(ComponentPrototypeVisitorBase& visitor) const override { visitor.Visit(*this); }
};

class Body3D_Prototype : public ComponentPrototype {
public:
    // The component stores the inverse of this, so a heavier body gets a smaller number.
    Fixed Mass = 1;  // 0 for a body that nothing moves
    bool IsKinematic = false;
    bool LocksRotation = false;
    Fixed GravityScale = 1;
    Fixed LinearDamping;
    Fixed AngularDamping = Fixed::Half;
    Fixed Friction = Fixed::Half;
    Fixed Restitution;

    bool AddToEntity(FrameBase& frame, EntityRef entity, const PrototypeContext& context) const override;
    void Dispatch(ComponentPrototypeVisitorBase& visitor) const override { visitor.Visit(*this); }
};

class ViewLink_Prototype : public ComponentPrototype {
public:
    AssetRef<EntityView> View;

    bool AddToEntity(FrameBase& frame, EntityRef entity, const PrototypeContext& context) const override;
    void Dispatch(ComponentPrototypeVisitorBase& visitor) const override { visitor.Visit(*this); }
};

}  // namespace Lockstep

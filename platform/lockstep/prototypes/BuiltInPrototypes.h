#pragma once

#include "platform/lockstep/assets/AssetGuid.h"
#include "platform/lockstep/numbers/FixedVector3.h"
#include "platform/lockstep/prototypes/Prototype.h"

namespace Lockstep {

class EntityView;

class Transform3D_Prototype : public ComponentPrototype {
public:
    FixedVector3 Position;
    FixedVector3 Rotation;  // in degrees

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

#include "platform/lockstep/prototypes/BuiltInPrototypes.h"

#include "platform/lockstep/entities/BuiltInComponents.h"
#include "platform/lockstep/frame/FrameBase.h"

namespace Lockstep {

void ComponentPrototypeVisitorBase::Visit(const Transform3D_Prototype& prototype) {
    VisitFallback(prototype);
}

void ComponentPrototypeVisitorBase::Visit(const ViewLink_Prototype& prototype) {
    VisitFallback(prototype);
}

bool Transform3D_Prototype::AddToEntity(FrameBase& frame, EntityRef entity, const PrototypeContext&) const {
    const Transform3D transform{Position, FixedQuaternion::Euler(Rotation)};
    return frame.Set(entity, transform) == FrameBase::SetResult::Added;
}

bool ViewLink_Prototype::AddToEntity(FrameBase& frame, EntityRef entity, const PrototypeContext&) const {
    return frame.Set(entity, ViewLink{View}) == FrameBase::SetResult::Added;
}

}  // namespace Lockstep

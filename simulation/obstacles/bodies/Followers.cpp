#include "simulation/obstacles/bodies/Followers.h"

#include "platform/lockstep/numbers/Transform3D.h"

namespace Simulation {
namespace {

using Lockstep::EntityRef;
using Lockstep::Transform3D;

Transform3D* FindTarget(Frame& frame, const ItemFollow& item, EntityRef entity) {
    Transform3D* const target = frame.TryGet<Transform3D>(item.targetEntity);
    if (!target) frame.Log(Lockstep::LogLevel::Error, entity.ToString() + "没有Target");
    return target;
}

}  // namespace

void ItemRules::Init(Frame& frame, ItemFollow& item, EntityRef entity) {
    const Transform3D& own = frame.Get<Transform3D>(entity);
    item.awake = true;
    const Transform3D* const target = FindTarget(frame, item, entity);
    if (!target) return;
    item.targetStartPosition = target->Position;
    item.startPosition = own.Position;
    item.localTargetPosition = target->ToLocal(own.Position);
}

void ItemRules::Update(Frame& frame, ItemFollow& item, EntityRef entity) {
    if (!item.awake) return;
    Transform3D* const target = FindTarget(frame, item, entity);
    if (!target) return;
    Transform3D& own = frame.Get<Transform3D>(entity);
    if (item.isRotation) {
        target->Rotation = target->Rotation.Normalized();
        own.Position = target->ToWorld(item.localTargetPosition);
    } else {
        own.Position = item.startPosition + (target->Position - item.targetStartPosition);
    }
}

}  // namespace Simulation

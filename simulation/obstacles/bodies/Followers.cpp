#include "simulation/obstacles/bodies/Followers.h"

#include "simulation/obstacles/ItemRules.h"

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
    item.awake = HasPlace(frame, entity);
    if (!item.awake) return;
    const Transform3D* const target = FindTarget(frame, item, entity);
    if (!target) return;
    item.targetStartPosition = target->Position;
    item.startPosition = frame.Get<Transform3D>(entity).Position;
    item.localTargetPosition = target->ToLocal(item.startPosition);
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

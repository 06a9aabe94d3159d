#include "platform/lockstep/physics/Body3D.h"
#include "platform/lockstep/physics/Collider3D.h"
#include "simulation/obstacles/ItemRules.h"
#include "simulation/obstacles/carriers/Carriers.h"
#include "simulation/rules/utilities/IListExtensions.h"

namespace Simulation {

using Lockstep::FixedQuaternion;
using Lockstep::FixedVector3;
using Lockstep::Transform3D;

void ItemRules::Init(Frame& frame, ItemParent& parent, Lockstep::EntityRef entity) {
    if (!HasPlace(frame, entity)) return;
    const Transform3D& transform = frame.Get<Transform3D>(entity);
    parent.startPosition = transform.Position;
    parent.startRotation = transform.Rotation;
    const auto childs = frame.Heap().TryResolve(parent.childs);
    const int count = IListExtensions::SafeCount(childs);
    const auto datas = IListExtensions::Renew(frame, parent.childDatas, count);
    for (int i = 0; i < count; ++i)
        if (const Transform3D* const child = frame.TryGet<Transform3D>(childs[i]))
            datas.Add({childs[i], child->Position - transform.Position, child->Position,
                       FixedQuaternion::Identity});
    // All other children are carried along.
    if (datas.Count() < count) LogFault(frame, entity, "ItemParent lacks some of its childs");
}

void ItemRules::LaterUpdate(Frame& frame, ItemParent& parent, Lockstep::EntityRef entity) {
    const auto datas = frame.Heap().TryResolve(parent.childDatas);
    if (!datas) return;
    const Transform3D& transform = frame.Get<Transform3D>(entity);
    const FixedQuaternion turn = transform.Rotation * parent.startRotation.Inverse();
    for (ItemParentChildData& data : datas) {
        Transform3D* const child = frame.TryGet<Transform3D>(data.entity);
        if (!child) continue;
        const FixedVector3 position = transform.Position + turn * data.offset;
        child->Position += position - data.position;
        data.position = position;
        if (parent.unRot || turn == data.rotate) continue;
        // With length 1: the smallest error would grow from tick to tick.
        child->Rotation = (turn * data.rotate.Inverse() * child->Rotation).Normalized();
        data.rotate = turn;
    }
}

void ItemRules::SetActive(Frame& frame, ItemParent& parent, bool state) {
    if (parent.active == state) return;
    parent.active = state;
    const auto childs = frame.Heap().TryResolve(parent.childs);
    for (int i = 0; i < IListExtensions::SafeCount(childs); ++i) {
        if (auto* const body = frame.TryGet<Lockstep::Body3D>(childs[i])) body->IsActive = state;
        if (auto* const collider = frame.TryGet<Lockstep::Collider3D>(childs[i]))
            collider->IsDisabled = !state;
    }
}

}  // namespace Simulation

#include "platform/lockstep/numbers/FixedMath.h"
#include "simulation/obstacles/ItemRules.h"
#include "simulation/obstacles/carriers/Carriers.h"
#include "simulation/rules/characters/CharacterParts.h"
#include "simulation/rules/characters/RoleRules.h"
#include "simulation/rules/utilities/IListExtensions.h"

namespace Simulation {
namespace {

using Lockstep::FixedVector3;

// Sends a character on its way from point `index` to the next one.
void SetWay(Frame& frame, const ItemPipeline& pipe, ItemPipelineOne& one, int index) {
    const FixedVector3 way = frame.Heap().Resolve(pipe.directs)[index];
    one.index = index;
    one.time = 0;
    one.maxTime = way.Length() / pipe.speed;
    RoleRules::SetPipeline(frame, frame.Get<Role>(one.entity), way, true);
}

// Gives false at the end of the pipe.
bool Carry(Frame& frame, const ItemPipeline& pipe, ItemPipelineOne& one, const Role& role) {
    const auto points = frame.Heap().Resolve(pipe.points);
    one.time = Lockstep::FixedMath::Min(one.time + frame.DeltaTime(), one.maxTime);
    const bool isThere = one.time == one.maxTime;
    const FixedVector3 position =
        isThere ? points[one.index + 1]
                : points[one.index] + frame.Heap().Resolve(pipe.directs)[one.index] * one.time / one.maxTime;
    TransformOf(frame, role).Position += position - one.lastPosition;
    one.lastPosition = position;
    if (!isThere) return true;
    if (one.index + 2 == points.Count()) return false;
    SetWay(frame, pipe, one, one.index + 1);
    return true;
}

}  // namespace

void ItemRules::Init(Frame& frame, ItemPipeline& pipe, Lockstep::EntityRef entity) {
    const auto points = frame.Heap().TryResolve(pipe.points);
    const int count = IListExtensions::SafeCount(points);
    const auto directs = IListExtensions::Renew(frame, pipe.directs, 8);
    IListExtensions::Renew(frame, pipe.ones, 8);
    pipe.pointCount = count;
    // Such a pipe takes nobody in.
    if (count < 2) return LogFault(frame, entity, "ItemPipeline has fewer than two points");
    Lockstep::Fixed length;
    for (int i = 1; i < count; ++i) {
        directs.Add(points[i] - points[i - 1]);
        length += directs[i - 1].Length();
    }
    pipe.speed = length / pipe.time;
}

void ItemRules::OnCharacterEnter(Frame& frame, ItemPipeline& pipe, Lockstep::EntityRef character,
                                 const Lockstep::Hit3D&) {
    // A character that is in a pipe already has a body that nothing else moves.
    if (pipe.pointCount < 2 || frame.Get<Lockstep::Body3D>(character).IsKinematic) return;
    ItemPipelineOne one{};
    one.entity = character;
    one.lastPosition = frame.Heap().Resolve(pipe.points)[0];
    frame.Get<Lockstep::Transform3D>(character).Position = one.lastPosition;
    SetWay(frame, pipe, one, 0);
    frame.Heap().Resolve(pipe.ones).Add(one);
}

void ItemRules::Update(Frame& frame, ItemPipeline& pipe, Lockstep::EntityRef) {
    const auto ones = frame.Heap().TryResolve(pipe.ones);
    for (int i = 0; i < IListExtensions::SafeCount(ones); ++i) {
        Role* const role = frame.TryGet<Role>(ones[i].entity);
        if (role && !RoleRules::Is(*role, RoleRules::IsDied) && Carry(frame, pipe, ones[i], *role)) continue;
        if (role) RoleRules::SetPipeline(frame, *role, {}, false);
        // The next character takes this place in the list, and waits for a tick.
        ones.RemoveAt(i);
    }
}

void ItemRules::OnRemoved(Frame& frame, ItemPipeline& pipe) {
    const auto ones = frame.Heap().TryResolve(pipe.ones);
    for (int i = 0; i < IListExtensions::SafeCount(ones); ++i)
        if (Role* const role = frame.TryGet<Role>(ones[i].entity))
            RoleRules::SetPipeline(frame, *role, {}, false);
}

}  // namespace Simulation

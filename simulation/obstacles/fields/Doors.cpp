#include "simulation/obstacles/fields/Doors.h"

#include "platform/lockstep/physics/Body3D.h"
#include "platform/lockstep/physics/Collider3D.h"
#include "simulation/obstacles/ItemRules.h"
#include "simulation/rules/utilities/CustomUtilities.h"
#include "simulation/rules/utilities/IListExtensions.h"

namespace Simulation {

using Lockstep::EntityRef;

namespace {

// The list reads as false when the entity has no group.
Lockstep::FrameList<EntityRef> GroupOf(Frame& frame, EntityRef entity) {
    const EntityGroup* const group = frame.TryGet<EntityGroup>(entity);
    return frame.Heap().TryResolve(group ? group->entityList : Lockstep::ListHandle<EntityRef>());
}

// False when some of the pieces are gone.
template <class TCall>
bool ForEachPiece(Frame& frame, EntityRef door, const TCall& call) {
    const auto pieces = GroupOf(frame, door);
    bool areAllThere = true;
    for (int i = 0; i < IListExtensions::SafeCount(pieces); ++i) {
        const EntityRef piece = pieces[i];
        if (frame.Exists(piece))
            call(piece);
        else
            areAllThere = false;
    }
    return areAllThere;
}

}  // namespace

void ItemRules::Init(Frame& frame, ItemSentroDoorCtrl& item, EntityRef entity) {
    const auto doors = GroupOf(frame, entity);
    if (!doors) return LogFault(frame, entity, "ItemSentroDoorCtrl has no doors");
    const auto chosen = CustomUtilities::GetNoRepeatRandomInList(frame, item.trueCount, doors.Count());
    for (int i = 0; i < doors.Count(); ++i) {
        if (auto* const door = frame.TryGet<ItemSentroDoor>(doors[i]))
            SetDoorState(frame, *door, doors[i], IListExtensions::Contains(frame.Heap().Resolve(chosen), i));
        else
            LogFault(frame, entity, "ItemSentroDoorCtrl lacks one of its doors");
    }
    frame.Heap().Free(chosen);
}

void ItemRules::SetDoorState(Frame& frame, ItemSentroDoor& item, EntityRef entity, bool state) {
    item.isTrueDoor = state;
    if (auto* const collider = frame.TryGet<Lockstep::Collider3D>(entity)) {
        collider->IsTrigger = true;
        collider->IsDisabled = !state;
    }
    const bool isWhole = ForEachPiece(frame, entity, [&](EntityRef piece) {
        if (!state && item.bouncePow != 0) frame.Add<bounce>(piece).powBase = item.bouncePow;
        if (auto* const body = frame.TryGet<Lockstep::Body3D>(piece)) body->IsKinematic = !state;
    });
    if (!isWhole) LogFault(frame, entity, "ItemSentroDoor lacks some of its pieces");
}

void ItemRules::OnCharacterEnter(const Frame& frame, ItemSentroDoor& item, EntityRef,
                                 const Lockstep::Hit3D&) {
    if (item.destroyTimePoint == 0) item.destroyTimePoint = frame.Global().gameTime + item.destroyDelay;
}

void ItemRules::Update(Frame& frame, ItemSentroDoor& item, EntityRef entity) {
    if (!item.isTrueDoor || item.destroyTimePoint == 0 || item.destroyTimePoint >= frame.Global().gameTime)
        return;
    ForEachPiece(frame, entity, [&](EntityRef piece) { ItemDestroy(frame, piece); });
    ItemDestroy(frame, entity);
}

}  // namespace Simulation

#include "simulation/obstacles/fields/DropBoards.h"

#include "platform/lockstep/physics/Physics3D.h"
#include "simulation/obstacles/ItemRules.h"
#include "simulation/rules/bots/BotRules.h"
#include "simulation/rules/characters/RoleSystem.h"
#include "simulation/rules/utilities/IListExtensions.h"

namespace Simulation {

using Lockstep::EntityRef;
using Lockstep::FixedVector3;

namespace {

// The force on a falling board in each direction, for each unit of mass of the character that has landed on
// it.
constexpr Lockstep::Fixed DropForce = -20;

struct Place {
    int Row;
    int Column;

    Place Left() const noexcept { return {Row, Column - 1}; }
    Place Right() const noexcept { return {Row, Column + 1}; }
    Place Above() const noexcept { return {Row - 1, Column}; }
    Place Below() const noexcept { return {Row + 1, Column}; }
};

// Null for a hole, and beyond the edge.
ItemDropBoard* BoardAt(Frame& frame, const ItemDropBoardControl& field, Place place) {
    const RowItemDropBoards row =
        IListExtensions::SafeGet(frame.Heap().TryResolve(field.gridList), place.Row);
    return frame.TryGet<ItemDropBoard>(
        IListExtensions::SafeGet(frame.Heap().TryResolve(row.rowGridList), place.Column));
}

// Whether the path can go on at this place: not beside itself, and not into a corner.
bool CanHoldPath(Frame& frame, const ItemDropBoardControl& field, Place place, int lastRow) {
    const ItemDropBoard* const board = BoardAt(frame, field, place);
    if (!board || board->roadIndex != 0) return false;
    int onPath = 0, free = 0;
    const auto count = [&](Place neighbour) {
        if (const ItemDropBoard* const found = BoardAt(frame, field, neighbour))
            ++(found->roadIndex != 0 ? onPath : free);
    };
    count(place.Above());
    free = 0;  // the path does not lead back
    count(place.Left());
    count(place.Right());
    count(place.Below());
    return onPath <= 1 && (place.Row == lastRow || free >= 2);
}

// The better one of two neighbours of the board with this place on the path.
const ItemDropBoard* Choose(Frame& frame, const ItemDropBoard* chosen, const ItemDropBoard* other,
                            int roadIndex) {
    if (!other || !chosen) return other ? other : chosen;
    if (chosen->hasEnter && chosen->roadIndex > roadIndex) return chosen;
    if (other->hasEnter)
        return other->roadIndex > (chosen->hasEnter ? chosen->roadIndex : roadIndex) ? other : chosen;
    if (chosen->hasEnter) return other;
    return frame.Random().Next(0, 2) == 0 ? chosen : other;
}

}  // namespace

void ItemRules::AddGround(GroundRules& ground, std::type_identity<ItemDropBoard>) {
    ground.AllowsJump.push_back([](const Frame& frame, const Role& role) {
        const ItemDropBoard* const board = frame.TryGet<ItemDropBoard>(role.ground.entityRef);
        if (!board) return true;
        const auto* const body = frame.TryGet<Lockstep::Body3D>(role.ground.entityRef);
        return board->isFixed && body && body->IsKinematic;
    });
    ground.LeadBot.push_back([](Frame& frame, const Role& role) {
        const ItemDropBoard* const board = frame.TryGet<ItemDropBoard>(role.ground.entityRef);
        const auto* const field = board ? frame.TryGet<ItemDropBoardControl>(board->ctrlEntity) : nullptr;
        if (field) SetBotPath(frame, *field, *board, role.EntityRef);
    });
}

void ItemRules::Init(Frame& frame, ItemDropBoard& item, EntityRef entity) {
    item.entity = entity;
    auto* const body = frame.TryGet<Lockstep::Body3D>(entity);
    if (!body) return LogFault(frame, entity, "ItemDropBoard has no Body3D, and cannot drop");
    body->IsKinematic = true;
}

void ItemRules::OnCollisionEnter3D(Frame& frame, ItemDropBoard& item,
                                   const Lockstep::Collision3D& collision) {
    const Role* const role = frame.TryGet<Role>(collision.Other);
    if (!role) return;
    item.hasEnter = true;
    if (item.isFixed) {
        if (const auto* const field = frame.TryGet<ItemDropBoardControl>(item.ctrlEntity))
            SetBotPath(frame, *field, item, collision.Other);
        frame.Events.TriggerDropGrid(item.entity, false);
        return;
    }
    frame.Events.TriggerDropGrid(item.entity, true);
    item.isFixed = true;
    if (auto* const body = frame.TryGet<Lockstep::Body3D>(item.entity)) body->IsKinematic = false;
    frame.Physics().AddForceAt(item.entity, FixedVector3::One * (DropForce * role->mass),
                               collision.AveragePoint);
}

void ItemRules::OnTriggerEnter3D(Frame& frame, ItemDropBoard& item, const Lockstep::Trigger3D& trigger) {
    const Lockstep::StaticCollider3D* const area = frame.Physics().FindStatic(trigger.StaticCollider);
    if (area && area->Tag == RoleSystem::deadTag) ItemDestroy(frame, item.entity);
}

void ItemRules::Init(Frame& frame, ItemDropBoardControl& item, EntityRef entity) {
    const auto rows = frame.Heap().TryResolve(item.gridList);
    const int lastRow = IListExtensions::SafeCount(rows) - 1;
    std::vector<Place> choices;
    for (int row = 0; row <= lastRow; ++row) {
        const int columns = IListExtensions::SafeCount(frame.Heap().TryResolve(rows[row].rowGridList));
        for (int column = 0; column < columns; ++column) {
            ItemDropBoard* const board = BoardAt(frame, item, {row, column});
            if (!board) continue;
            board->row = row;
            board->col = column;
            board->ctrlEntity = entity;
            if (row == 0) choices.push_back({row, column});
        }
    }
    if (choices.empty()) LogFault(frame, entity, "ItemDropBoardControl has no first row, and no safe path");
    for (int roadIndex = 1; !choices.empty(); ++roadIndex) {
        const Place place = choices[frame.Random().Next(0, static_cast<int>(choices.size()))];
        ItemDropBoard& board = *BoardAt(frame, item, place);
        board.isFixed = true;
        board.roadIndex = roadIndex;
        choices.clear();
        if (place.Row == lastRow) return;
        const auto add = [&](Place next) {
            if (CanHoldPath(frame, item, next, lastRow)) choices.push_back(next);
        };
        if (place.Row > 0 || !CanHoldPath(frame, item, place.Below(), lastRow)) {
            add(place.Left());
            add(place.Right());
        }
        add(place.Below());
    }
}

void ItemRules::SetBotPath(Frame& frame, const ItemDropBoardControl& item, const ItemDropBoard& board,
                           EntityRef character) {
    Bot* const bot = frame.TryGet<Bot>(character);
    const int lastRow = IListExtensions::SafeCount(frame.Heap().TryResolve(item.gridList)) - 1;
    if (!bot || board.row >= lastRow) return;
    const Place place{board.row, board.col};
    const ItemDropBoard* chosen = nullptr;
    for (const Place next : {place.Left(), place.Right(), place.Below(), place.Above()})
        chosen = Choose(frame, chosen, BoardAt(frame, item, next), board.roadIndex);
    if (!chosen) return;
    PathInfo way{};
    way.NeedMove = true;
    BotRules::SetWay(*bot, way);
    bot->NextPos = frame.Get<Lockstep::Transform3D>(chosen->entity).Position;
}

bool ItemRules::CanSelect(const std::set<int>& hashSet, int random) {
    const auto besides = {random - 1, random + 1, random - 100, random + 100};
    return !hashSet.contains(random) &&
           std::ranges::count_if(besides, [&](int cell) { return hashSet.contains(cell); }) == 1;
}

}  // namespace Simulation

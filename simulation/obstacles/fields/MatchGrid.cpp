#include "simulation/obstacles/fields/MatchGrid.h"

#include "platform/lockstep/numbers/FixedMath.h"
#include "platform/lockstep/physics/Collider3D.h"
#include "simulation/model/Bots.schema.h"
#include "simulation/obstacles/ItemRules.h"
#include "simulation/obstacles/movers/Movers.h"
#include "simulation/rules/characters/RoleRules.h"
#include "simulation/rules/utilities/CallMemory.h"
#include "simulation/rules/utilities/IListExtensions.h"

namespace Simulation {
namespace {

using Lockstep::EntityRef;
using Lockstep::Fixed;
using Cells = std::pmr::vector<ItemMatchGrid*>;

// Seconds from the moment in which the cells open: until they close, and until the next fruits come. A
// character that falls takes longer to the next floor, and finds it closed.
constexpr Fixed Open = Fixed::FromRaw(45875), AfterDrop = 3;
// Metres; a cell that is higher or lower belongs to another floor.
constexpr Fixed SameFloor = 4;
// Seconds before a cell opens from which nobody can jump off it: he would land when it has closed again.
constexpr Fixed NoJump = Fixed::FromRaw(24248);
// An open cell draws in who is above it, up to this height in metres, at this speed in metres a second.
constexpr Fixed DrawHeight = 1, DrawSpeed = 4;

void InitShowTime(Frame& frame, ItemMatchGrid& cell) {
    if (const auto times = frame.Heap().TryResolve(cell.showGridFruitTime))
        times.Clear();
    else
        cell.showGridFruitTime = frame.Heap().AllocateList<Fixed>(8);
    cell.dropTime = cell.restoreTime = 0;
}

// Gives all cells a fruit, equally many each.
void Deal(Frame& frame, Cells& cells, int fruitCount) {
    IListExtensions::Shuffle(cells, frame);
    int fruit = 0;
    for (ItemMatchGrid* const cell : cells) {
        cell->showId = fruit;
        InitShowTime(frame, *cell);
        if (++fruit >= fruitCount) fruit = 0;
    }
}

// Lets the cells flash in groups. The last group is filled up with cells that have flashed before. Returns
// the time at which this is over.
Fixed Flash(Frame& frame, const ItemMatchControl& item, Cells& cells, Fixed time) {
    const int count = static_cast<int>(cells.size()), group = item.showGridCount.ToInt();
    for (Fixed pass = 0; pass < item.allShowCount; pass += 1) {
        IListExtensions::Shuffle(cells, frame);
        const int slots = count == 0 || group < 1 ? 0 : count + group - count % group;
        for (int i = 0; i < slots; ++i) {
            frame.Heap().Resolve(cells[i % count]->showGridFruitTime).Add(time);
            if (Fixed(i) % item.showGridCount == item.showGridCount - 1) time += item.showGridTime;
        }
        time += item.allShowInterval;
    }
    return time;
}

void InitRandom(Frame& frame, ItemMatchControl& item, int fruitCount) {
    item.randomFruitId = frame.Random().Next(0, fruitCount);
    CallMemory<2048> memory;
    Cells cells(&memory);
    cells.reserve(frame.Count<ItemMatchGrid>());
    for (const auto [entity, cell] : frame.Walk<ItemMatchGrid>()) cells.push_back(cell);
    Deal(frame, cells, fruitCount);
    const Fixed dropTime =
        Flash(frame, item, cells, item.startRoundTime) + item.showBigScreenDelay + item.showBigScreenTime;
    for (ItemMatchGrid* const cell : cells) {
        if (cell->showId == item.randomFruitId) continue;
        cell->dropTime = dropTime;
        cell->restoreTime = dropTime + Open;
    }
    item.endRoundTime = dropTime + AfterDrop;
}

// Sends bots who know the called fruit to its nearest cell, and lets them go when the others have closed
// again.
void LeadBots(Frame& frame, const ItemMatchControl& item) {
    const Fixed now = frame.Global().gameTime, dropTime = item.endRoundTime - AfterDrop;
    const auto isNow = [&](Fixed time) { return time <= now && now < time + frame.DeltaTime(); };
    const bool isCalled = isNow(dropTime - item.showBigScreenTime);
    if (item.botsKnow == 0 || (!isCalled && !isNow(dropTime + Open))) return;
    for (const auto [entity, bot] : frame.Walk<Bot>()) {
        bot->refuge = {};
        if (!isCalled || frame.Random().Next(Fixed::Zero, Fixed::One) >= item.botsKnow) continue;
        const auto& place = frame.Get<Lockstep::Transform3D>(entity).Position;
        Fixed nearest = Fixed::MaxValue;
        for (const auto [cell, grid] : frame.Walk<ItemMatchGrid>()) {
            const Lockstep::FixedVector3 way = frame.Get<Lockstep::Transform3D>(cell).Position - place;
            if (grid->dropTime != 0 || Lockstep::FixedMath::Abs(way.Y) > SameFloor || way.Length() >= nearest)
                continue;
            nearest = way.Length();
            bot->refuge = cell;
        }
    }
}

// The delay of floors that sink counts from the start of the race, however long players take to come.
void HoldFloors(Frame& frame) {
    for (const auto [entity, cell] : frame.Walk<ItemMatchGrid>())
        if (auto* const mover = frame.TryGet<ItemMove>(entity); mover && mover->_startDelay != 0)
            mover->_startDelay = frame.Global().gameTime + mover->startDelay;
}

// Whoever is left over cheers on floors that hold.
void KeepFloors(Frame& frame) {
    for (const auto [entity, cell] : frame.Walk<ItemMatchGrid>()) {
        cell->dropTime = cell->restoreTime = 0;
        if (auto* const mover = frame.TryGet<ItemMove>(entity)) ItemRules::Pause(*mover);
    }
}

// Moves those over an open cell towards its middle. At its edge, the neighbours would hold them.
void DrawIn(Frame& frame, const Lockstep::FixedVector3& cell, const Lockstep::FixedVector3& half) {
    using Lockstep::FixedMath::Abs;
    for (const auto [entity, role] : frame.Walk<Role>()) {
        const Lockstep::FixedVector3 way = cell - frame.Get<Lockstep::Transform3D>(entity).Position;
        if (Abs(way.X) > half.X || Abs(way.Z) > half.Z || way.Y > half.Y || -way.Y > half.Y + DrawHeight)
            continue;
        const Lockstep::FixedVector3 aside = way.Horizontal();
        role->extraVelocity +=
            aside.Normalized() * Lockstep::FixedMath::Min(aside.Length() / frame.DeltaTime(), DrawSpeed);
    }
}

}  // namespace

void ItemRules::Init(Frame& frame, ItemMatchControl& item, EntityRef entity) {
    const auto cells = IListExtensions::Renew(frame, item.gridList, 8);
    for (const auto [cell, grid] : frame.Walk<ItemMatchGrid>()) cells.Add(cell);
    if (cells.Count() == 0) LogFault(frame, entity, "ItemMatchControl has no cells");
    if (IListExtensions::SafeCount(frame.Heap().TryResolve(item.randomFruitCount)) == 0)
        LogFault(frame, entity, "ItemMatchControl has no randomFruitCount, and never begins");
    item.roundCount = -1;
    item.allShowCount = item.allShowInterval = 1;
    item.startRoundTime = 0;
}

void ItemRules::Update(Frame& frame, ItemMatchControl& item, EntityRef) {
    const Fixed now = frame.Global().gameTime;
    if (frame.Global().State != EGameplayState::InProgress)
        return item.startRoundTime == 0 ? HoldFloors(frame) : KeepFloors(frame);
    if (item.startRoundTime != 0) LeadBots(frame, item);
    if (item.startRoundTime != 0 && (item.endRoundTime == 0 || item.endRoundTime >= now)) return;
    const auto fruitCounts = frame.Heap().TryResolve(item.randomFruitCount);
    if (IListExtensions::SafeCount(fruitCounts) == 0) return;
    ++item.roundCount;
    item.startRoundTime = now;
    InitRandom(frame, item, fruitCounts[std::min(item.roundCount, fruitCounts.Count() - 1)]);
    for (const auto [entity, role] : frame.Walk<Role>())
        if (!RoleRules::Is(*role, RoleRules::IsFinished))
            RoleRules::SendSpeechEvent(frame, *role, SpeechType::WinEliminateTurn_Eliminate);
}

void ItemRules::Update(Frame& frame, ItemMatchGrid& item, EntityRef entity) {
    const Fixed now = frame.Global().gameTime;
    auto* const collider = frame.TryGet<Lockstep::Collider3D>(entity);
    if (!collider) return;
    collider->IsTrigger =
        item.dropTime > 0 && item.restoreTime > 0 && item.dropTime < now && now < item.restoreTime;
    if (collider->IsTrigger)
        DrawIn(frame, frame.Get<Lockstep::Transform3D>(entity).Position, collider->Shape.HalfExtents);
}

void ItemRules::AddGround(GroundRules& ground, std::type_identity<ItemMatchGrid>) {
    ground.AllowsJump.push_back([](const Frame& frame, const Role& role) {
        const ItemMatchGrid* const cell = frame.TryGet<ItemMatchGrid>(role.ground.entityRef);
        const Fixed now = frame.Global().gameTime;
        return !cell || now < cell->dropTime - NoJump || now >= cell->restoreTime;
    });
}

bool ItemRules::IsFruitCalled(const Frame& frame) {
    const ItemMatchControl* const control = frame.TryGetSingleton<ItemMatchControl>();
    return control &&
           frame.Global().gameTime >= control->endRoundTime - AfterDrop - control->showBigScreenTime;
}

}  // namespace Simulation

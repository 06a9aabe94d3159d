#include "simulation/obstacles/movers/Movers.h"

#include "platform/lockstep/physics/Collider3D.h"
#include "simulation/obstacles/ItemRules.h"
#include "simulation/obstacles/carriers/Carriers.h"
#include "simulation/obstacles/movers/Platforms.h"

namespace Simulation {
namespace {

using Lockstep::EntityRef;
using Lockstep::Fixed;
using Lockstep::FixedQuaternion;
using Lockstep::FixedVector3;
using Lockstep::Transform3D;

// --- Legs ---

void Enable(Frame& frame, OneMove& leg) {
    if (leg.moveType == MoveEnum::Cube)
        ItemRules::SetEnable(frame, leg.platformCube, true);
    else
        ItemRules::SetEnable(frame, leg.platformMove, true);
}

// Half the edge of a cube, by its collider, for movers without a Rotate_Radius.
Fixed SizeOf(const Frame& frame, EntityRef entity) {
    const auto* const collider = frame.TryGet<Lockstep::Collider3D>(entity);
    if (!collider) return 0;
    const Lockstep::Shape3D& shape = collider->Shape;
    return shape.Kind == Lockstep::ShapeKind3D::Box ? shape.HalfExtents.X : shape.Radius;
}

void InitLeg(Frame& frame, const ItemMove& item, OneMove& leg) {
    const FixedVector3 turned = item.startRotation * leg.position;
    if (leg.moveType == MoveEnum::Cube) {
        const Fixed half = item.Rotate_Radius != 0 ? item.Rotate_Radius : SizeOf(frame, item.entity);
        const Fixed speed = leg.time / leg.position.Length() * 90;
        ItemRules::Initialize(leg.platformCube, item.entity, turned, half * 2, speed, leg.stayTime);
    } else {
        ItemRules::Initialize(frame, leg.platformMove, item.entity, leg.curveConfig, leg.time,
                              item.IsLocal ? turned : leg.position, leg.stayTime,
                              leg.moveType == MoveEnum::Sphere ? item.Rotate_Radius : Fixed::Zero);
    }
}

void MoveEndCallback(Frame& frame, const ItemMove& item) {
    if (item.moveEndCallbackEnum == MoveEndCallbackEnum::Die) ItemRules::ItemDestroy(frame, item.entity);
    if (item.moveEndCallbackEnum != MoveEndCallbackEnum::Hide) return;
    if (auto* const parent = frame.TryGet<ItemParent>(item.entity))
        ItemRules::SetActive(frame, *parent, false);
}

void NextOne(Frame& frame, ItemMove& item, Lockstep::FrameList<OneMove> legs) {
    if (++item.index < legs.Count()) return Enable(frame, legs[item.index]);
    item.index = 0;
    if (!item.loop) {
        item.awake = false;
        return MoveEndCallback(frame, item);
    }
    if (item.Rotate_Radius != 0) frame.Get<Transform3D>(item.entity).Rotation = item.startRotation;
    if (item.loopWaitTime > 0)
        item._loopWaitTime = frame.Global().gameTime + item.loopWaitTime;
    else
        Enable(frame, legs[0]);
}

// --- Steps ---

void NextOne(Frame& frame, OneRotate& step) {
    step.nowStayTime = frame.Global().gameTime + step.stayTime + step.platform.time;
    ItemRules::SetEnable(frame, step.platform, true);
}

}  // namespace

void ItemRules::Init(Frame& frame, ItemMove& item, EntityRef entity) {
    const auto legs = frame.Heap().TryResolve(item.moves);
    if (!legs || legs.Count() == 0) return LogFault(frame, entity, "ItemMove has no moves");
    if (!HasPlace(frame, entity)) return;
    item.entity = entity;
    item.startRotation = frame.Get<Transform3D>(entity).Rotation;
    for (OneMove& leg : legs) {
        if (leg.time == 0 || leg.position == FixedVector3::Zero)
            LogFault(frame, entity, "a move without time or position never ends");
        InitLeg(frame, item, leg);
    }
    if (item.startDelay == -1) return;
    item.awake = true;
    item._startDelay = item.startDelay == 0 ? Fixed::Zero : frame.Global().gameTime + item.startDelay;
    if (item._startDelay == 0) Reset(frame, item);
}

void ItemRules::Reset(Frame& frame, ItemMove& item) {
    if (!item.entity) return;
    item.index = 0;
    Enable(frame, frame.Heap().Resolve(item.moves)[0]);
    item.awake = true;
}

void ItemRules::Pause(ItemMove& item) {
    item.awake = false;
}

void ItemRules::Update(Frame& frame, ItemMove& item, EntityRef) {
    item.isPlaying = false;
    if (!item.awake) return;
    const Fixed now = frame.Global().gameTime;
    if (item._startDelay != 0) {
        if (now < item._startDelay) return;
        item._startDelay = 0;
        Reset(frame, item);
    }
    if (item._loopWaitTime != 0) {
        if (now <= item._loopWaitTime) return;
        item._loopWaitTime = 0;
        return Reset(frame, item);
    }
    const auto legs = frame.Heap().Resolve(item.moves);
    OneMove& leg = legs[item.index];
    const auto run = [&](auto& engine) {
        if (!engine.canMove) return NextOne(frame, item, legs);
        item.isPlaying = engine.cd == 0;
        Update(frame, engine);
    };
    leg.moveType == MoveEnum::Cube ? run(leg.platformCube) : run(leg.platformMove);
}

ItemMove ItemRules::Copy(Frame& frame, const ItemMove& item) {
    ItemMove copy{};
    copy.moveEndCallbackEnum = item.moveEndCallbackEnum;
    copy.IsLocal = item.IsLocal;
    copy.loop = item.loop;
    copy.Rotate_Radius = item.Rotate_Radius;
    copy.startDelay = item.startDelay;
    const auto legs = frame.Heap().TryResolve(item.moves);
    copy.moves = frame.Heap().AllocateList<OneMove>(legs ? legs.Count() : 0);
    const auto copies = frame.Heap().Resolve(copy.moves);
    for (int i = 0; legs && i < legs.Count(); ++i) {
        OneMove leg{};
        leg.position = legs[i].position;
        leg.time = legs[i].time;
        leg.stayTime = legs[i].stayTime;
        // The copy may roll, but neither tip over as a cube nor follow a curve.
        if (legs[i].moveType == MoveEnum::Sphere) leg.moveType = MoveEnum::Sphere;
        copies.Add(leg);
    }
    return copy;
}

void ItemRules::Init(Frame& frame, ItemMutilRotate& item, EntityRef entity) {
    const auto steps = frame.Heap().TryResolve(item.rotations);
    if (!steps || steps.Count() == 0) return LogFault(frame, entity, "ItemMutilRotate has no rotations");
    if (!HasPlace(frame, entity)) return;
    FixedQuaternion rotation = frame.Get<Transform3D>(entity).Rotation;
    const FixedVector3 axis = item.isLocal ? (rotation * item.axis).Normalized() : item.axis;
    for (OneRotate& step : steps) {
        PlatformRotate& platform = step.platform;
        platform.angle = axis * step.angle;
        platform.isLocal = item.isLocal ? LocalWorldEnum::Local : LocalWorldEnum::World;
        platform.time = step.time;
        platform.isFixed = item.isFixed;
        if (item.isFixed) {
            platform.startRotation = rotation;
            const FixedQuaternion turn = FixedQuaternion::Euler(item.axis * step.angle);
            rotation = item.isLocal ? rotation * turn : turn * rotation;
        }
        Initialize(frame, platform, entity);
        if (platform.time == 0 || platform.angle == FixedVector3::Zero)
            LogFault(frame, entity, "a rotation without time, angle or axis never ends");
    }
    item.awake = true;
    item.startDelay += frame.Global().gameTime;
    // A turn that began now would be over when the race begins.
    if (item.startDelay == 0 && item.awakeInProgress) item.startDelay = Fixed::FromRaw(1);
    if (item.startDelay == 0) Restart(frame, item);
}

void ItemRules::Restart(Frame& frame, ItemMutilRotate& item) {
    const auto steps = frame.Heap().TryResolve(item.rotations);
    if (!steps || steps.Count() == 0 || !steps[0].platform.entity) return;
    item.index = 0;
    NextOne(frame, steps[0]);
    item.awake = true;
}

void ItemRules::Pause(ItemMutilRotate& item) {
    item.awake = false;
}

void ItemRules::Update(Frame& frame, ItemMutilRotate& item, EntityRef) {
    if (!item.awake) return;
    if (item.awakeInProgress) {
        const Fight* const fight = frame.TryGetSingleton<Fight>();
        if (!fight || fight->State != EGameplayState::InProgress) return;
    }
    const Fixed now = frame.Global().gameTime;
    if (item.startDelay != 0) {
        if (now < item.startDelay) return;
        item.startDelay = 0;
        return Restart(frame, item);
    }
    const auto steps = frame.Heap().Resolve(item.rotations);
    OneRotate& step = steps[item.index];
    if (step.platform.canRotate || now < step.nowStayTime) return Rotate(frame, step.platform);
    SetEnable(frame, step.platform, false);
    if (item.index + 1 < steps.Count())
        ++item.index;
    else if (item.loop)
        item.index = 0;
    else
        return Pause(item);
    NextOne(frame, steps[item.index]);
}

}  // namespace Simulation

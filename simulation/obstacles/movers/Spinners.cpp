#include "simulation/obstacles/movers/Spinners.h"

#include "platform/lockstep/numbers/FixedMath.h"
#include "simulation/obstacles/ItemRules.h"
#include "simulation/rules/utilities/CustomEase.h"
#include "simulation/rules/utilities/CustomUtilities.h"

namespace Simulation {
namespace {

using Lockstep::EntityRef;
using Lockstep::Fixed;
using Lockstep::FixedQuaternion;
using Lockstep::FixedVector3;
using Lockstep::Transform3D;

// Counts down the start delay of an obstacle that goes by the clock. True while it is still waiting.
bool WaitForStart(const Frame& frame, Fixed& startDelay, Fixed& startTime) {
    if (startDelay <= 0) return false;
    startDelay -= frame.DeltaTime();
    if (startDelay < 0) startTime = frame.Global().gameTime;
    return true;
}

}  // namespace

void ItemRules::Init(Frame& frame, ItemPendulum& item, EntityRef entity) {
    item.awake = HasPlace(frame, entity);
}

void ItemRules::Update(Frame& frame, ItemPendulum& item, EntityRef entity) {
    if (!item.awake) return;
    if (item.startDelay > 0) {
        item.startDelay -= frame.DeltaTime();
        return;
    }
    item.runTime += frame.DeltaTime();
    const Fixed phase = PingPongLine(item.speed * item.runTime);
    const Fixed share = CustomEase::Ease(item.ease, Lockstep::FixedMath::Abs(phase));
    const Fixed angle = (phase > 0 ? item.limit : -item.limit) * share;
    frame.Get<Transform3D>(entity).Rotation = FixedQuaternion::Euler(item.axis * angle);
}

Fixed ItemRules::PingPongLine(Fixed x) noexcept {
    constexpr Fixed QuartersInRadian = Fixed::FromRaw(41721);
    Fixed phase = x * QuartersInRadian % 4;
    if (phase < 0) phase += 4;
    if (phase < 1) return phase;
    return phase < 3 ? 2 - phase : phase - 4;
}

void ItemRules::Init(Frame& frame, ItemRotate& item, EntityRef entity) {
    item.awake = HasPlace(frame, entity);
    if (item.awake) item.startRot = frame.Get<Transform3D>(entity).Rotation;
}

void ItemRules::Update(Frame& frame, ItemRotate& item, EntityRef entity) {
    if (!item.awake || WaitForStart(frame, item.startDelay, item.startTime)) return;
    const Fixed angle = item.speed * (frame.Global().gameTime - item.startTime);
    frame.Get<Transform3D>(entity).Rotation = item.startRot * FixedQuaternion::Euler(item.axis * angle);
}

void ItemRules::Init(Frame& frame, ItemRotAround& item, EntityRef entity) {
    item.awake = HasPlace(frame, entity);
    if (!item.awake) return;
    if (const auto* const centre = frame.TryGet<Transform3D>(item.centerEntity)) {
        item.center = centre->Position;
        item.axis = centre->Up();
        item.deltaRotation = centre->Rotation.Inverse() * frame.Get<Transform3D>(entity).Rotation;
    } else {
        item.awake = false;
        LogFault(frame, entity, "ItemRotAround has no centerEntity");
    }
}

void ItemRules::Update(Frame& frame, ItemRotAround& item, EntityRef entity) {
    if (!item.awake || WaitForStart(frame, item.startDelay, item.startTime)) return;
    // When the centre is gone, its last place counts.
    if (const auto* const centre = frame.TryGet<Transform3D>(item.centerEntity)) {
        item.center = centre->Position;
        item.axis = centre->Up();
    }
    CustomUtilities::RotateAround(frame.Get<Transform3D>(entity), item.center, item.axis,
                                  frame.DeltaTime() * item.speed, false);
}

void ItemRules::Init(Frame& frame, ItemSurround& item, EntityRef entity) {
    if (!HasPlace(frame, entity)) return;
    const auto* const parent = frame.TryGet<Transform3D>(item.parentEntity);
    if (!parent) return LogFault(frame, entity, "ItemSurround has no parentEntity");
    const FixedVector3 offset = frame.Get<Transform3D>(entity).Position - parent->Position;
    item.radius = Lockstep::FixedMath::Sqrt(offset.Z * offset.Z + offset.X * offset.X);
    item.angle = Lockstep::FixedMath::Atan2(offset.X, offset.Z) * 180 / Fixed::Pi;
}

void ItemRules::Update(Frame& frame, ItemSurround& item, EntityRef entity) {
    auto* const transform = frame.TryGet<Transform3D>(entity);
    const auto* const parent = frame.TryGet<Transform3D>(item.parentEntity);
    if (!transform || !parent) return;
    const Fixed bearing = (parent->Rotation.EulerAngles().Y + item.angle) / 180 * Fixed::Pi;
    transform->Position.X = parent->Position.X + item.radius * Lockstep::FixedMath::Sin(bearing);
    transform->Position.Z = parent->Position.Z + item.radius * Lockstep::FixedMath::Cos(bearing);
    transform->Rotation = parent->Rotation;
}

}  // namespace Simulation

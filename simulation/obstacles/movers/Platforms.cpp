#include "simulation/obstacles/movers/Platforms.h"

#include "platform/lockstep/numbers/FixedMath.h"
#include "simulation/rules/utilities/CustomUtilities.h"

namespace Simulation {
namespace {

using Lockstep::EntityRef;
using Lockstep::Fixed;
using Lockstep::FixedQuaternion;
using Lockstep::FixedVector3;
using Lockstep::Transform3D;

constexpr FixedVector3 Down = -FixedVector3::Up;

// Ways and turns run alike: both lead through a vector in their time.

template <class TPlatform>
void StartRun(const Frame& frame, TPlatform& platform, const FixedVector3& whole, Fixed delay) {
    const PlatformConfig* const config = frame.Assets.PlatformConfig(platform.curveConfig);
    platform.lastCurveEvaluation =
        config ? whole * config->curve.Evaluate(config->curve.StartTime()) : FixedVector3::Zero;
    platform.accumulatedTime = 0;
    platform.runTime = frame.Global().gameTime + platform.time + delay;
}

// Returns what this tick adds, and whether the run is over with it.
template <class TPlatform>
std::pair<FixedVector3, bool> AdvanceRun(const Frame& frame, TPlatform& platform, const FixedVector3& whole) {
    const PlatformConfig* const config = frame.Assets.PlatformConfig(platform.curveConfig);
    const Fixed start = config ? config->curve.StartTime() : Fixed::Zero;
    const Fixed length = config ? config->curve.EndTime() - start : Fixed::One;
    Fixed& progress = platform.accumulatedTime;
    progress = Lockstep::FixedMath::Min(progress + frame.DeltaTime() / platform.time, length);
    const FixedVector3 reached = whole * (config ? config->curve.Evaluate(start + progress) : progress);
    const FixedVector3 added = reached - platform.lastCurveEvaluation;
    platform.lastCurveEvaluation = reached;
    return {added, progress == length};
}

// Removes a missing curve at once, since it would be logged in every tick.
void DropMissingCurve(const Frame& frame, AssetRefPlatformConfig& curveConfig) {
    if (!frame.Assets.PlatformConfig(curveConfig)) curveConfig = {};
}

// --- Ways ---

void Reset(Frame& frame, PlatformMove& platform) {
    platform.cd = frame.Global().gameTime + platform.maxCd;
    StartRun(frame, platform, platform.position, platform.maxCd);
}

void FinishMove(Frame& frame, PlatformMove& platform, Transform3D& transform) {
    transform.Position += platform.position - platform.lastCurveEvaluation;
    Reset(frame, platform);
    platform.canMove = false;
}

void Move(Frame& frame, PlatformMove& platform, Transform3D& transform) {
    if (platform.time == 0 || platform.position == FixedVector3::Zero) return;
    if (frame.Global().gameTime >= platform.runTime) return FinishMove(frame, platform, transform);
    const auto [added, isOver] = AdvanceRun(frame, platform, platform.position);
    platform.deltaPosition = added;
    transform.Position += added;
    if (isOver) FinishMove(frame, platform, transform);
}

// --- Cubes ---

void Reset(Frame& frame, PlatformCubeRoll& platform) {
    const Transform3D& transform = frame.Get<Transform3D>(platform.entity);
    platform.RotAxis = FixedVector3::Cross(platform.direct, Down);
    platform.NextRot = transform.Rotation.EulerAngles() + platform.RotAxis * 90;
    platform.NextRot.X = platform.NextRot.X % 360;
    platform.NextRot.Z = platform.NextRot.Z % 360;
    platform.NextPosi = transform.Position + platform.direct * platform.cubeSize;
    platform.cd = platform.maxCd;
    platform.totalRotation = 0;
    platform.RotatePivot = transform.Position + (platform.direct + Down) * platform.cubeSize / 2;
}

void Roll(Frame& frame, PlatformCubeRoll& platform) {
    Transform3D& transform = frame.Get<Transform3D>(platform.entity);
    const Fixed angle = frame.DeltaTime() * platform.cubeSpeed;
    CustomUtilities::RotateAround(transform, platform.RotatePivot, platform.RotAxis, angle, true);
    platform.totalRotation += angle;
    if (platform.totalRotation < 90) return;
    platform.totalRotation = 0;
    transform.Position = platform.NextPosi;
    platform.number -= 1;
    if (platform.number <= 0)
        platform.canMove = false;
    else
        Reset(frame, platform);
}

// --- Turns ---

void Reset(Frame& frame, PlatformRotate& platform) {
    StartRun(frame, platform, platform._angle, 0);
}

void FinishRotate(Frame& frame, PlatformRotate& platform, Transform3D& transform) {
    transform.Rotation =
        FixedQuaternion::Euler(platform._angle - platform.lastCurveEvaluation) * transform.Rotation;
    Reset(frame, platform);
    platform.canRotate = false;
}

}  // namespace

void ItemRules::Initialize(Frame& frame, PlatformMove& platform, EntityRef entity,
                           AssetRefPlatformConfig curveConfig, Fixed time, const FixedVector3& position,
                           Fixed cd, Fixed Rotate_Radius) {
    platform.entity = entity;
    platform.curveConfig = curveConfig;
    DropMissingCurve(frame, platform.curveConfig);
    platform.time = time;
    platform.position = position;
    platform.maxCd = cd;
    platform.Rotate_Radius = Rotate_Radius;
}

void ItemRules::SetEnable(Frame& frame, PlatformMove& platform, bool enable) {
    Reset(frame, platform);
    platform.canMove = enable;
}

void ItemRules::Update(Frame& frame, PlatformMove& platform) {
    if (!platform.canMove) return;
    if (platform.cd != 0) {
        if (frame.Global().gameTime >= platform.cd) platform.cd = 0;
        return;
    }
    Transform3D& transform = frame.Get<Transform3D>(platform.entity);
    Move(frame, platform, transform);
    if (platform.Rotate_Radius == 0 || platform.cd != 0) return;
    constexpr Fixed DegreesInRadian = Fixed::FromRaw(3754943);
    const Fixed angle = platform.deltaPosition.Length() * DegreesInRadian / platform.Rotate_Radius;
    const FixedVector3 axis = FixedVector3::Cross(platform.deltaPosition, Down).Normalized();
    transform.Rotation = FixedQuaternion::Euler(axis * angle) * transform.Rotation;
}

void ItemRules::Initialize(PlatformCubeRoll& platform, EntityRef entity, const FixedVector3& direct,
                           Fixed cubeSize, Fixed cubeSpeed, Fixed cd) {
    platform.entity = entity;
    platform.cubeSize = cubeSize;
    platform.cubeSpeed = cubeSpeed;
    platform.maxCd = cd;
    platform.maxNumber = direct.Length();
    platform.direct = direct.Normalized();
}

void ItemRules::SetEnable(Frame& frame, PlatformCubeRoll& platform, bool enable) {
    platform.number = platform.maxNumber;
    Reset(frame, platform);
    platform.canMove = enable;
}

void ItemRules::Update(Frame& frame, PlatformCubeRoll& platform) {
    if (!platform.canMove) return;
    if (platform.cd == 0)
        Roll(frame, platform);
    else
        platform.cd = Lockstep::FixedMath::Max(platform.cd - frame.DeltaTime(), 0);
}

void ItemRules::Initialize(Frame& frame, PlatformRotate& platform, EntityRef entity) {
    platform.entity = entity;
    platform._angle = platform.angle;
    DropMissingCurve(frame, platform.curveConfig);
}

void ItemRules::SetEnable(Frame& frame, PlatformRotate& platform, bool enable) {
    if (enable && platform.isFixed) frame.Get<Transform3D>(platform.entity).Rotation = platform.startRotation;
    if (enable) Reset(frame, platform);
    platform.canRotate = enable;
}

void ItemRules::Rotate(Frame& frame, PlatformRotate& platform) {
    if (!platform.canRotate || platform.time == 0 || platform._angle == FixedVector3::Zero) return;
    Transform3D& transform = frame.Get<Transform3D>(platform.entity);
    if (frame.Global().gameTime >= platform.runTime) return FinishRotate(frame, platform, transform);
    const auto [added, isOver] = AdvanceRun(frame, platform, platform._angle);
    platform.deltaAngle = added;
    transform.Rotation = (FixedQuaternion::Euler(added) * transform.Rotation).Normalized();
    if (isOver) FinishRotate(frame, platform, transform);
}

}  // namespace Simulation

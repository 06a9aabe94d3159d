#include "simulation/rules/match/TeachRules.h"

#include "platform/lockstep/numbers/FixedMath.h"
#include "platform/lockstep/physics/Collider3D.h"
#include "platform/lockstep/systems/BuiltInSystems.h"
#include "simulation/rules/characters/RoleRules.h"
#include "simulation/rules/utilities/IListExtensions.h"

namespace Simulation {

using Lockstep::EntityRef;
using Lockstep::Fixed;
using Lockstep::FixedQuaternion;
using Lockstep::FixedVector2;
using Lockstep::FixedVector3;

namespace {

// In degrees. How far the player has to look around, to either side.
constexpr Fixed WideLook = 45;
// Seconds from the jump until the world stands still.
constexpr Fixed RushDelay = Fixed::Half;

enum RushState : std::uint8_t { WaitsForJump, Frozen };

// A value of the step that is shown, or 0.
std::int32_t FirstValue(const Frame& frame, const Teach& teach) {
    return IListExtensions::SafeGet(frame.Heap().TryResolve(teach.mainTeachData.values), 0);
}

// Disables the triggers of all areas that are not shown.
void ShowAreas(Frame& frame, const Teach& teach) {
    const auto shown = frame.Heap().TryResolve(teach.mainTeachData.values);
    for (const auto [entity, area] : frame.Walk<TeachArea>())
        if (auto* const collider = frame.TryGet<Lockstep::Collider3D>(entity))
            collider->IsDisabled = !shown || shown.IndexOf(area->ID) < 0;
}

// The camera has to turn towards the opposite of where it looked when the lesson began.
bool HasLookedAround(TeachCameraData& lesson, Fixed yaw) {
    if (!lesson.active) lesson = {.active = true, .targetAngleY = (yaw + 180) % 360};
    const Fixed turn = Lockstep::FixedMath::Abs(yaw - lesson.targetAngleY) % 360;
    return Lockstep::FixedMath::Min(turn, 360 - turn) <= 180 - WideLook;
}

// A stick that points to where the character looks.
FixedVector2 Ahead(const Frame& frame, EntityRef character, Fixed cameraYaw) {
    const FixedVector3 way = FixedQuaternion::AngleAxis(-cameraYaw, FixedVector3::Up) *
                             frame.Get<Lockstep::Transform3D>(character).Forward();
    return {way.X, way.Z};
}

// Between the jump and the rush nothing moves, the character included.
void SetFrozen(Frame& frame, Teach& teach, bool frozen) {
    teach.teachRushData.state = frozen ? Frozen : WaitsForJump;
    if (frozen)
        frame.Disable<Lockstep::PhysicsSystem3D>();
    else
        frame.Enable<Lockstep::PhysicsSystem3D>();
    if (Role* const role = frame.TryGet<Role>(teach.roleEntity))
        RoleRules::Set(*role, RoleRules::UnKcc, frozen);
}

// Begins the rush lesson, or ends it. One that was broken off must not leave the world frozen.
void SetRushLesson(Frame& frame, Teach& teach, bool active) {
    if (teach.teachRushData.state == Frozen) SetFrozen(frame, teach, false);
    teach.teachRushData = {.active = active};
}

void UpdateRush(Frame& frame, Teach& teach, const Role& role, Input& input) {
    TeachRushData& lesson = teach.teachRushData;
    const Fixed now = frame.Global().gameTime;
    if (lesson.state == Frozen) {
        if (!input.Jump.WasPressed()) {
            input.Direction = {};
            return;
        }
        // The character rushes even when the player holds no direction.
        if (input.Direction == FixedVector2())
            input.Direction = Ahead(frame, teach.roleEntity, input.CameraYaw);
        SetFrozen(frame, teach, false);
        if (teach.mainTeachData.teachType != TeachType::Rush) return;
        lesson.active = false;
        TeachRules::NextStep(frame, teach);
    } else if (lesson.timePoint == 0) {
        if (input.Jump.WasPressed() && RoleRules::Is(role, RoleRules::IsGrounded))
            lesson.timePoint = now + RushDelay;
    } else {
        // No second jump. A button that is merely held stays as it is, or the next tick would take it for a
        // new press.
        if (input.Jump.WasPressed()) input.Jump = false;
        if (lesson.timePoint >= now) return;
        lesson.timePoint = 0;
        SetFrozen(frame, teach, true);
    }
}

void ChangeBranchTeachData(Frame& frame, Teach& teach, bool isAdd, const TeachArea& area) {
    const TeachType type = area.teachData.teachType;
    if (type == TeachType::None) return;
    if (type == TeachType::Rush && teach.mainTeachData.teachType != TeachType::Rush)
        SetRushLesson(frame, teach, isAdd);
    const auto steps = frame.Heap().Resolve(teach.branchTeachDatas);
    if (TeachData* const before = steps.Find(area.ID)) before->ClearPointers(frame.Heap());
    steps.Remove(area.ID);
    if (isAdd) {
        TeachData step = area.teachData;
        step.lockTypes = IListExtensions::Copy(frame, step.lockTypes);
        step.values = IListExtensions::Copy(frame, step.values);
        steps.Add(area.ID, step);
    }
    frame.Events.TeachChangeEvent(area.ID, isAdd ? TeachChangeEventType::add : TeachChangeEventType::remove);
}

}  // namespace

void TeachRules::Initialize(Frame& frame, Teach& teach) {
    auto& heap = frame.Heap();
    teach.stepIndex = -1;
    teach.branchTeachDatas = heap.AllocateDictionary<std::int32_t, TeachData>(8);
    const auto steps = heap.TryResolve(teach.steps);
    if (!steps) return;
    for (TeachData& step : steps) {
        if (heap.TryResolve(step.values)) continue;
        step.values = heap.AllocateList<std::int32_t>(8);
        const TeachType type = step.teachType;
        if (type == TeachType::Talk || type == TeachType::Camera || type == TeachType::ShowArea)
            heap.Resolve(step.values).Add(0);
    }
}

void TeachRules::SetRoleEntity(Frame& frame, Teach& teach, EntityRef roleEntity) {
    teach.roleEntity = roleEntity;
    // In a later round, the tutorial is not there yet when the systems begin.
    if (!teach.branchTeachDatas) Initialize(frame, teach);
    frame.Log(Lockstep::LogLevel::Debug, "教学角色：" + roleEntity.ToString());
}

void TeachRules::Start(Frame& frame, Teach& teach) {
    NextStep(frame, teach);
}

void TeachRules::NextStep(Frame& frame, Teach& teach) {
    if (frame.IsPredicted()) return;
    const auto steps = frame.Heap().TryResolve(teach.steps);
    // A step that shows areas is over at once, and the next one begins.
    do {
        const int index = ++teach.stepIndex;
        teach.mainTeachData = IListExtensions::SafeGet(steps, index);
        frame.Events.TeachChangeEvent(0,
                                      index == 0 ? TeachChangeEventType::add : TeachChangeEventType::change);
        if (teach.mainTeachData.teachType == TeachType::Camera) teach.teachCameraData = {};
        if (teach.mainTeachData.teachType == TeachType::Rush) SetRushLesson(frame, teach, true);
        if (teach.mainTeachData.teachType == TeachType::ShowArea) ShowAreas(frame, teach);
    } while (teach.mainTeachData.teachType == TeachType::ShowArea);
}

void TeachRules::Update(Frame& frame, Teach& teach) {
    const Role* const role = frame.TryGet<Role>(teach.roleEntity);
    if (!role && teach.teachRushData.state == Frozen) SetRushLesson(frame, teach, false);
    // A bot has no input here, so steps that need some wait.
    if (frame.IsPredicted() || !role || static_cast<std::uint32_t>(role->PlayerRef) >= Input::MAX_COUNT)
        return;
    Input& input = frame.GetPlayerInput(role->PlayerRef);
    // The press that ends the rush lesson does not count for the next step.
    const TeachType type = teach.mainTeachData.teachType;
    if (teach.teachRushData.active) UpdateRush(frame, teach, *role, input);
    if ((type == TeachType::Jump && input.Jump.WasPressed()) ||
        (type == TeachType::Camera && HasLookedAround(teach.teachCameraData, input.CameraYaw)))
        NextStep(frame, teach);
}

void TeachRules::EnterArea(Frame& frame, Teach& teach, const TeachArea& area) {
    if (frame.IsPredicted()) return;
    ChangeBranchTeachData(frame, teach, true, area);
    if (teach.mainTeachData.teachType == TeachType::EnterArea && area.ID == FirstValue(frame, teach))
        NextStep(frame, teach);
}

void TeachRules::ExitArea(Frame& frame, Teach& teach, const TeachArea& area) {
    if (!frame.IsPredicted()) ChangeBranchTeachData(frame, teach, false, area);
}

}  // namespace Simulation

#include "app/battle/view/EntityComponentTeach.h"

#include <algorithm>

#include "app/battle/runtime/FightBase.h"
#include "app/battle/runtime/InputBase.h"
#include "app/battle/view/FightEffectCtrl.h"
#include "platform/lockstep/entities/BuiltInComponents.h"
#include "platform/lockstep/numbers/Floats.h"
#include "simulation/model/frame/Frame.h"

namespace Fight {

using Engine::Vector3;
using Simulation::TeachLockType;
using Simulation::TeachType;
namespace Space = Engine::Space;

namespace {

// How quickly the line follows the player: the share of the way to him, per second.
constexpr float FollowSpeed = 15;

void AddLocks(const TeachShowData& data, int count) {
    InputBase& input = FightBase::Inst()->Input();
    for (const TeachLockType type : data.lockTypes) {
        switch (type) {
            case TeachLockType::CameraX:
                input.lockCameraX += count;
                break;
            case TeachLockType::CameraY:
                input.lockCameraY += count;
                break;
            case TeachLockType::Joystickt:
                input.lockJoystickt += count;
                break;
            case TeachLockType::Jump:
                input.LockJump += count;
                break;
            case TeachLockType::UI:
                input.lockUI += count;
                break;
            default:
                break;
        }
    }
}

// Where the player of the tutorial is in the predicted frame; the origin without one.
Vector3 LearnerPosition() {
    const Simulation::Frame* const frame = FightBase::PredictedFrame();
    const auto* const teach = frame ? frame->TryGetSingleton<Simulation::Teach>() : nullptr;
    const auto* const place = teach ? frame->TryGet<Lockstep::Transform3D>(teach->roleEntity) : nullptr;
    return place ? ToVector(place->Position) : Vector3();
}

}  // namespace

void EntityComponentTeach::OnCreated() {
    FightBase::Inst()->Teach().TeachChangedAction.Add<&EntityComponentTeach::OnTeachChanged>(this);
    FightEffectCtrl* const effects = FightEffectCtrl::Inst();
    if (!effects) return;
    const auto load = [&](const char* name, Engine::Handle<FightEffect> EntityComponentTeach::*effect) {
        effects->GetCopyEffect(
            {.Path = "character", .Name = name}, Object(),
            [self = Engine::Handle<EntityComponentTeach>(*this), effect](FightEffect& copy) {
                if (!self) return;
                (*self).*effect = copy;
                self->ShowMarkers();
            });
    };
    load("TeachTarget", &EntityComponentTeach::enterArea_TargetEffect_);
    load("TeachLine", &EntityComponentTeach::enterArea_RoleLine_);
}

void EntityComponentTeach::OnTeachChanged(const TeachChangeData& change) {
    if (change.oldData) {
        AddLocks(*change.oldData, -1);
        if (change.oldData->Type == TeachType::EnterArea) Show_EnterArea(false, 0);
    }
    if (change.newData) {
        AddLocks(*change.newData, 1);
        if (change.newData->Type == TeachType::EnterArea) Show_EnterArea(true, change.newData->value);
    }
}

void EntityComponentTeach::Show_EnterArea(bool isShown, int area) {
    showEnterArea_ = isShown;
    if (isShown) enterAreaTargetPos_ = FightBase::Inst()->Teach().AreaPos(area);
    ShowMarkers();
}

void EntityComponentTeach::ShowMarkers() {
    for (const auto& effect : {enterArea_TargetEffect_, enterArea_RoleLine_}) {
        if (!effect) continue;
        if (showEnterArea_)
            effect->Play();
        else
            effect->Stop();
    }
    if (enterArea_TargetEffect_)
        enterArea_TargetEffect_->Object().Transform().SetPosition(enterAreaTargetPos_);
    PointAtTarget(LearnerPosition());
}

void EntityComponentTeach::OnUpdate() {
    if (!showEnterArea_ || !enterArea_RoleLine_) return;
    const auto seconds = static_cast<float>(Object().Home().Loop().FrameSeconds());
    const Vector3 from = enterArea_RoleLine_->Object().Transform().Position();
    PointAtTarget(from + (LearnerPosition() - from) * std::min(seconds * FollowSpeed, 1.0f));
}

void EntityComponentTeach::PointAtTarget(const Vector3& from) {
    if (!enterArea_RoleLine_) return;
    Engine::Transform& line = enterArea_RoleLine_->Object().Transform();
    line.SetPosition(from);
    const Vector3 way = enterAreaTargetPos_ - from;
    if (way.X != 0 || way.Z != 0) line.SetRotation(Space::LookRotation({way.X, 0, way.Z}));
}

}  // namespace Fight

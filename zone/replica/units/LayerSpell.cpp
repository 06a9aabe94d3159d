#include "zone/replica/units/LayerSpell.h"

#include <algorithm>
#include <utility>

#include "base/geometry/VectorHelper.h"
#include "base/geometry/numbers/Trigonometry.h"
#include "framework/core/collections/ArrayList.h"
#include "zone/data/moves/MoveHelper.h"
#include "zone/messages/All.schema.h"
#include "zone/replica/LayerZone.h"
#include "zone/replica/MessageHandlers.h"
#include "zone/replica/space/ObjectSorters.h"

namespace Varnis::Game3D::Slave::Layer {

namespace MoveHelper = Orbel::Data::Helper::MoveHelper;
namespace VectorHelper = Geometry::VectorHelper;

namespace {

// 0 for 0, 1 for 0.5, and 0 again for 1.
float HalfWave(float rate) {
    return static_cast<float>(Trigonometry::Sin(rate * CMath::PI_F));
}

}  // namespace

LayerSpell::LayerSpell(Ref<SpellTemplate> info, const SyncSpellInfo& syn, LayerZone& parent,
                       Ref<AddSpellEvent> add, std::string_view className)
    : LayerZoneObject(syn.ObjectID, parent, className),
      info_(std::move(info)),
      addEvent_(std::move(add)),
      localPos_(syn.pos),
      startPos_(syn.pos),
      distancePos_(syn.pos),
      course_(syn.direction),
      speed_(syn.HasSpeed() ? syn.CurSpeed : info_->MSpeedSEC),
      size_(info_->BodySize),
      distance_(info_->Distance),
      shownDistance_(info_->Distance),
      hits_(info_->HitIntervalMS) {
    position_ = syn.pos;
    direction_ = syn.direction;
    frames_.AddRange(*info_->KeyFrames);
    if (addEvent_) EventSender = addEvent_->sender;
}

void LayerSpell::Disposing() {
    LayerZoneObject::Disposing();
    // Otherwise, spells that launch each other would keep all former ones in memory.
    if (Sender.As<LayerSpell>()) Sender = nullptr;
}

bool LayerSpell::IsMovedByServer() const {
    return Parent().ActorSyncMode() == SyncMode::ForceByServer;
}

void LayerSpell::OnAdded() {
    LayerZoneObject::OnAdded();
    if (!IsMovedByServer()) {
        BindAtStart();
        ForceSyncPos(startPos_);
        direction_ = course_;
    }
    if (Target) {
        Target->PlayEffect(info_->TargetEffect);
    } else if (TargetPos) {
        PlayEffectAt(*TargetPos, info_->TargetEffect);
    }
}

void LayerSpell::BindAtStart() {
    const bool isChain = info_->MType == MotionType::Chain;
    Ref<LayerZoneObject> bound;
    if (info_->MType == MotionType::Binding || info_->MType == MotionType::AOE_Binding || isChain) {
        bound = Sender;
    } else if (info_->MType == MotionType::BindingTarget || info_->MType == MotionType::AOE_BindingTarget) {
        bound = Target;
    }
    if (!bound) return;
    const auto muzzle = [](const auto& from) {
        return Orbel::Data::Helper::Polar3{from.LaunchSpellAngle, from.LaunchSpellRadius,
                                           from.LaunchSpellHeight};
    };
    if (!(isChain && addEvent_ && addEvent_->senderChain)) {
        if (const auto unit = Sender.As<LayerUnit>())
            if (const auto skills = unit->GetAbility<UnitSkillAbility>()) bindingOffset_ = muzzle(*skills);
        if (addEvent_ && addEvent_->launch_data && !addEvent_->launch_data->FromUnitBody)
            bindingOffset_ = muzzle(*addEvent_->launch_data);
    }
    startPos_ = GetBindingPos(*bound);
}

// ---- Messages

void LayerSpell::DoEvent(const Ref<ObjectNotify>& e) {
    static const auto& handlers = *new auto(MessageHandlers<LayerSpell>()
                                                .On<&LayerSpell::DoSpellLockTargetEvent>()
                                                .On<&LayerSpell::DoForceSyncPosEvent>());
    handlers.Call(*this, e);
}

void LayerSpell::DoSpellLockTargetEvent(const Ref<SpellLockTargetEvent>& e) {
    Target = Parent().GetUnit(e->target_obj_id);
    if (Target && info_->MType == MotionType::SeekerSelectTarget && !IsMovedByServer())
        localPos_ = Target->Position();
}

void LayerSpell::SyncPos(const UnitSyncPos& pos) {
    LayerZoneObject::SyncPos(pos);
    if (pos.HasModifer(UnitSyncModifer::Posistion) && IsMovedByServer()) localPos_ = position_;
}

// ---- Frames

void LayerSpell::Update() {
    const std::int32_t intervalMS = Parent().CurrentIntervalMS();
    passTimeMS_ += intervalMS;
    if (!IsMovedByServer()) {
        UpdateMotion(intervalMS);
        UpdateFacing(intervalMS);
        UpdateFloatingZ();
    }
    distancePos_ = localPos_;
    if (IsChained()) distancePos_ = Target->WaistPosition();
    if (info_->IsAOE()) UpdateAOE(intervalMS);
    if (info_->BodyShape == Shape::StripRayTouchEnd) UpdateRayTouchEnd();
    if (IsLine()) UpdateLine();
    if (info_->IsMoveable()) MoveHelper::Accelerate(intervalMS, speed_, info_->MSpeedAdd, info_->MSpeedAcc);
    UpdateKeyFrames(intervalMS);
}

bool LayerSpell::IsChained() const {
    return info_->MType == MotionType::Chain && Sender && Sender->IsEnable() && Target && Target->IsActive();
}

void LayerSpell::UpdateMotion(std::int32_t intervalMS) {
    const float step = MoveHelper::GetDistance(intervalMS, speed_);
    const auto follow = [&](const Ref<LayerZoneObject>& bound) {
        if (bound) return BindTo(*bound);
        // At least half of the distance that is left.
        MoveOnGround(position_, std::max(step, Vector2::Distance(localPos_, position_) / 2));
    };
    switch (info_->MType) {
        case MotionType::Immovability:
        case MotionType::AOE:
            localPos_ = position_;
            break;
        case MotionType::Missile:
        case MotionType::SeekerMissile:
            // A target that has left the zone cannot be hit any more.
            if (Target && Target->IsEnable()) {
                FlyToTarget(step, intervalMS);
                break;
            }
            [[fallthrough]];
        case MotionType::Straight:
            VectorHelper::MovePolar(localPos_, course_, step);
            break;
        case MotionType::Forward:
            VectorHelper::MovePolar(localPos_, direction_, step);
            break;
        case MotionType::Cannon:
            if (TargetPos) MoveOnGround(*TargetPos, step);
            break;
        case MotionType::Binding:
        case MotionType::AOE_Binding:
            follow(Sender);
            break;
        case MotionType::BindingTarget:
        case MotionType::AOE_BindingTarget:
            follow(Target);
            break;
        case MotionType::Chain:
            if (!IsChained()) break;
            BindTo(*Sender);
            FaceTo(Target->Position());
            break;
        case MotionType::SelectTarget:
        case MotionType::SeekerSelectTarget:
        case MotionType::SelectLauncher:
            break;
    }
}

void LayerSpell::FlyToTarget(float step, std::int32_t intervalMS) {
    const Vector3 target = Target->WaistPosition();
    const bool isSeeker = info_->MType == MotionType::SeekerMissile;
    if (isSeeker && info_->SeekingTurningAngleSEC != 0) {
        MoveHelper::MoveToTargetTunning(localPos_, direction_, target, speed_, info_->SeekingTurningAngleSEC,
                                        intervalMS);
        course_ = direction_;
        return;
    }
    if (Vector2(target) != Vector2(localPos_)) course_ = VectorHelper::GetDegree(localPos_, target);
    if (isSeeker || info_->RotateSpeedSEC == 0) FaceTo(target);
    VectorHelper::MoveTo3D(localPos_, target, step);
}

void LayerSpell::UpdateFacing(std::int32_t intervalMS) {
    if (info_->BodyShape == Shape::LineToStart) {
        FaceTo(startPos_);
    } else if (info_->BodyShape == Shape::LineToTarget) {
        if (Target) FaceTo(Target->Position());
    } else if (info_->MType != MotionType::SeekerMissile) {
        direction_ += MoveHelper::GetTurnSpeed(info_->RotateSpeedSEC, intervalMS);
    }
}

void LayerSpell::FaceTo(const Vector2& pos) {
    if (pos != Vector2(localPos_)) direction_ = VectorHelper::GetDegree(localPos_, pos);
}

void LayerSpell::BindTo(const LayerZoneObject& obj) {
    if (info_->IsBindingDirection) direction_ = obj.Direction();
    localPos_ = GetBindingPos(obj);
}

Vector3 LayerSpell::GetBindingPos(const LayerZoneObject& obj) const {
    Vector3 pos = obj.WaistPosition();
    using Anchor = SpellTemplate_VoxelAnchor;
    if (info_->BodyVoxelAnchor == Anchor::Floating) pos.Z = obj.WaistZ();
    if (info_->BodyVoxelAnchor == Anchor::Flooring) pos.Z = obj.Z();
    if (info_->BodyVoxelAnchor == Anchor::Ceiling) pos.Z = obj.TopZ();
    pos.Z += info_->BindingOffsetZ + bindingOffset_.height;
    if (info_->IsBindingOrbit) VectorHelper::MovePolar(pos, direction_, info_->OrbitDistance);
    VectorHelper::MovePolar(pos, obj.Direction() + bindingOffset_.direction, bindingOffset_.distance);
    return pos;
}

void LayerSpell::MoveOnGround(const Vector2& target, float distance) {
    VectorHelper::MoveTo(localPos_.X, localPos_.Y, target.X, target.Y, distance);
}

float LayerSpell::Swing() const {
    if (info_->LifeTimeMS <= 0) return 0;
    const float passed = static_cast<float>(passTimeMS_) / static_cast<float>(info_->LifeTimeMS);
    return HalfWave(std::min(passed, 1.0f));
}

void LayerSpell::UpdateFloatingZ() {
    if (info_->ParabolaHeight == 0 || info_->MType == MotionType::Chain) return;
    std::optional<Vector3> target;
    if (info_->MType == MotionType::Cannon) {
        target = TargetPos;
    } else if (info_->MType == MotionType::Missile || info_->MType == MotionType::SeekerMissile) {
        if (Target) target = Target->WaistPosition();
    } else {
        floatZ_ = info_->ParabolaHeight * Swing();
        return;
    }
    if (!target) return;
    const float whole = Vector2::Distance(startPos_, *target);
    const float rate = whole > 0 ? std::min(Vector2::Distance(startPos_, localPos_) / whole, 1.0f) : 0;
    floatZ_ = (target->Z - startPos_.Z) * rate + info_->ParabolaHeight * HalfWave(rate);
}

void LayerSpell::UpdateAOE(std::int32_t intervalMS) {
    const bool growsLonger = info_->IsShapeDistance() && info_->BodyShape != Shape::WideStrip;
    float& size = growsLonger ? distance_ : size_;
    if (info_->AOEMType == SpellTemplate_AoeMotionType::Sine) {
        size = (growsLonger ? info_->Distance : info_->BodySize) * Swing();
    } else {
        size += MoveHelper::GetDistance(intervalMS, speed_);
    }
    shownDistance_ = distance_;
}

void LayerSpell::UpdateRayTouchEnd() {
    if (!Launcher) return;
    const auto ray = Geometry::VoxelStripe::InitFromRay(localPos_, direction_, info_->RectWide, distance_,
                                                        info_->BodyHeight);
    const Helper::ObjectBodySorterNearest nearer(localPos_, 0);
    LayerUnit* first = nullptr;
    Parent().ForEachNearObjectsRect<LayerUnit>(
        ray.LineP.X, ray.LineP.Y, ray.LineQ.X, ray.LineQ.Y, [&](LayerUnit& unit) {
            if (Parent().IsAttackable(*Launcher, unit, info_->ExpectTarget) &&
                ray.Intersects(unit.VoxelBody()) && (first == nullptr || nearer(&unit, first)))
                first = &unit;
            return false;
        });
    const Vector2 end = first != nullptr ? Vector2(first->Position()) : ray.LineQ;
    distancePos_ = Vector3(end, localPos_.Z);
    shownDistance_ = first != nullptr ? std::min(Vector2::Distance(localPos_, end), distance_) : distance_;
}

bool LayerSpell::IsLine() const {
    return info_->BodyShape == Shape::LineToTarget || info_->BodyShape == Shape::LineToStart;
}

void LayerSpell::UpdateLine() {
    if (info_->BodyShape == Shape::LineToStart) {
        distancePos_ = startPos_;
        shownDistance_ = Vector3::Distance(localPos_, startPos_);
    } else if (Target) {
        distancePos_ = Target->WaistPosition();
        shownDistance_ = Vector3::Distance(localPos_, Target->Position());
    } else {
        shownDistance_ = 0;
        return;
    }
    shownDistance_ = std::min(shownDistance_, distance_);
    FaceTo(distancePos_);
}

void LayerSpell::UpdateKeyFrames(std::int32_t intervalMS) {
    // These spells only hit once, at their end.
    if (info_->MType == MotionType::Missile || info_->MType == MotionType::Cannon ||
        info_->MType == MotionType::SeekerMissile || info_->MType == MotionType::Chain || IsLine())
        return;
    frames_.DoKeyFrames(passTimeMS_, [this](const auto& frame) { PlayEffect(frame->Effect); });
    const bool hits = hits_.Update(intervalMS);
    // The first time is only special at the beginning.
    hits_.SetFirstTimeEnable(false);
    if (hits && !info_->HitOnExplosion && info_->HitIntervalKeyFrame)
        PlayEffect(info_->HitIntervalKeyFrame->Effect);
}

}  // namespace Varnis::Game3D::Slave::Layer

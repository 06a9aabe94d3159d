#include "zone/replica/units/LayerUnit.h"

#include <cmath>
#include <utility>

#include "framework/core/collections/ArrayList.h"
#include "framework/core/components/DataSyncComponentExt.h"
#include "zone/data/ZoneConfig.schema.h"
#include "zone/data/moves/MoveHelper.h"
#include "zone/data/records/StateHelper.h"
#include "zone/messages/All.schema.h"
#include "zone/replica/LayerZone.h"
#include "zone/replica/MessageHandlers.h"
#include "zone/replica/units/ZeroGravityFlyComponent.h"

namespace Varnis::Game3D::Slave::Layer {

namespace MoveHelper = Orbel::Data::Helper::MoveHelper;

void UnitPart::KeepOwner() {
    kept_ = owner_->shared_from_this();
}

// ---- How it comes and goes

LayerUnit::LayerUnit(Ref<UnitInfo> info, Ref<SyncUnitInfo> syn, LayerZone& parent,
                     const Ref<AddUnitEvent>& add, std::string_view className)
    : LayerZoneEntity(syn->ObjectID, parent, className),
      directionChange_(syn->direction),
      info_(std::move(info)),
      syncInfo_(std::move(syn)),
      eventSender_(add != nullptr ? add->sender : nullptr),
      bodySize_(info_->BodySize),
      bodyHitSize_(info_->BodyHitSize),
      pickRange_(info_->PickRange) {
    position_ = syncInfo_->pos;
    direction_ = syncInfo_->direction;
    if (const auto motion = GetAbility<UnitMotionAbility>()) {
        moveSpeedSEC_ = motion->MoveSpeedSEC;
        turnSpeedSEC_ = std::isnan(motion->TurnSpeedSEC) ? CFG().UNIT_TURN_SPEED_SEC : motion->TurnSpeedSEC;
    }
}

LayerUnit::~LayerUnit() = default;

void LayerUnit::OnCreated() {
    localPos_ = Parent().Terrain3D()->CreateUnitPosition(*this);
    SyncBody(*syncInfo_);
    DoSyncFields(syncInfo_->fields);
    ResetSkills();
}

void LayerUnit::OnAdded() {
    LayerZoneEntity::OnAdded();
    StartFly(syncInfo_->speed_z, syncInfo_->fields->currentGravity);
    SyncAuraStatus(syncInfo_->CurrentAuraStatus);
    SyncBuffStatus(syncInfo_->CurrentBuffStatus);
}

void LayerUnit::DoSyncInfo(const SyncUnitInfo& syn) {
    SyncBody(syn);
    DoSyncFields(syn.fields);
    SyncAuraStatus(syn.CurrentAuraStatus);
    SyncBuffStatus(syn.CurrentBuffStatus);
}

void LayerUnit::SyncBody(const SyncUnitInfo& syn) {
    staticBlockable_ = syn.StaticBlockable();
    const UnitType type = info_->UType;
    touchObj_ = type == UnitType::TYPE_BUILDING
                    ? info_->BodySize > 0
                    : syn.IsTouchObj() && type != UnitType::TYPE_PET && type != UnitType::TYPE_TRIGGER;
    touchMap_ = syn.IsTouchMap();
    SetRemoteState(syn.status, syn.sub_status);
    AdoptRemoteState();
    ForceSyncPos(syn.pos);
    SetDirection(syn.direction, false);
}

void LayerUnit::Disposing() {
    LayerZoneEntity::Disposing();
    clearEvents();
    isFallingDown_ = false;
    deadTime_.reset();
    pickEvent_.reset();
    chanting_.reset();
    lastLaunchSkill_ = nullptr;
    skillAction_ = nullptr;
    environmentVars_.Clear();
    ClearSkills();
    buffs_.Clear();
}

void LayerUnit::clearEvents() {
    const auto clear = [](auto&... events) { (events.Clear(), ...); };
    clear(OnActionChanged, OnSubActionChanged, OnHPChanged, OnMPChanged, OnMaxHPChanged, OnMaxMPChanged,
          OnMoneyChanged, OnSpeedChanged, OnVisibleChanged, OnDamage, OnStartPickObject, OnStopPickObject,
          OnScriptCommand, OnEnvironmentVarChanged, OnSkillChanged, OnChantSkill, OnLaunchSkill,
          OnSkillActionChanged, OnSkillActionStart, OnBuffAdded, OnBuffChanged, OnBuffRemoved);
}

// ---- Its numbers

void LayerUnit::DoSyncFields(const Ref<UnitFieldChangedEvent>& e) {
    const UnitFieldChangedEvent& syn = *e;
    const auto take = [&](std::uint32_t mask, auto& field, const auto& value) {
        if ((syn.mask & mask) != 0) field = value;
    };
    const auto takeAndTell = [&](std::uint32_t mask, std::int32_t& field, std::int32_t value, auto& changed) {
        if ((syn.mask & mask) == 0 || field == value) return;
        const std::int32_t old = std::exchange(field, value);
        changed(*this, old, value);
    };
    using Event = UnitFieldChangedEvent;
    takeAndTell(Event::MASK_HP, hp_, syn.currentHP, OnHPChanged);
    takeAndTell(Event::MASK_MP, mp_, syn.currentMP, OnMPChanged);
    takeAndTell(Event::MASK_MAX_HP, maxHP_, syn.maxHP, OnMaxHPChanged);
    takeAndTell(Event::MASK_MAX_MP, maxMP_, syn.maxMP, OnMaxMPChanged);
    take(Event::MASK_SP, sp_, syn.currentSP);
    take(Event::MASK_MAX_SP, maxSP_, syn.maxSP);
    take(Event::MASK_SPEED, moveSpeedSEC_, syn.currentSpeed);
    take(Event::MASK_FCR, fastCastRate_, syn.currentFCR);
    take(Event::MASK_FAR, fastActionRate_, syn.currentFAR);
    take(Event::MASK_FMR, fastMoveRate_, syn.currentFMR);
    if ((syn.mask & (Event::MASK_SPEED | Event::MASK_FCR | Event::MASK_FAR | Event::MASK_FMR)) != 0)
        OnSpeedChanged(*this);
    takeAndTell(Event::MASK_MONEY, money_, syn.currentMoney, OnMoneyChanged);
    take(Event::MASK_LEVEL, level_, syn.level);
    take(Event::MASK_EXP, exp_, syn.exp);
    take(Event::MASK_INVENTORY, inventorySize_, syn.inventorySize);
    take(Event::MASK_DISPLAY_NAME, displayName_, syn.displayName);
    take(Event::MASK_ZONE_SHAPE, zoneShape_, syn.zoneShape);
    if ((syn.mask & Event::MASK_GRAVITY) != 0) localPos_->SetGravity(syn.currentGravity);
    take(Event::MASK_CURRENTTARGET, currentTarget_, syn.currentTarget);
    take(Event::MASK_PICK_RANGE, pickRange_, syn.pickRange);
    const std::int32_t dummies[] = {syn.dummy_0, syn.dummy_1, syn.dummy_2, syn.dummy_3,
                                    syn.dummy_4, syn.dummy_5, syn.dummy_6, syn.dummy_7};
    for (std::size_t i = 0; i < dummies_.size(); ++i) take(Event::MASK_DUMMY_0 << i, dummies_[i], dummies[i]);
}

void LayerUnit::DoSyncUnitVarEvent(const Ref<PlayerSyncEnvironmentVarEvent>& e) {
    environmentVars_.Put(e->Key, e->Value);
    OnEnvironmentVarChanged(*this, e->Key, e->Value);
}

void LayerUnit::DoUnitVisibleChangedEvent(const Ref<UnitVisibleChangedEvent>& e) {
    syncInfo_->VisibleInfo = e->data;
    OnVisibleChanged(*this, e->data);
}

void LayerUnit::DoComponentFieldChangeEvent(const Ref<ComponentFieldChangeEvent>& e) {
    Components::DataSyncComponentExt::SyncComponentFields(Components(), e->ComponentTag, *e->Fields, true,
                                                          true);
}

// ---- Its body

void LayerUnit::SetBodyHitSize(float size) noexcept {
    if (size > 0) bodyHitSize_ = size;
}

void LayerUnit::SetBodySize(float size) noexcept {
    if (size > 0) bodySize_ = size;
}

bool LayerUnit::TouchObj() const {
    return touchObj_ && state_ != UnitActionStatus::Dead && IsActive();
}

bool LayerUnit::IsStaticBlock() const {
    return TouchObj() && staticBlockable_ && IsEnable();
}

// ---- Its place

void LayerUnit::ForceSyncPos(const Vector3& pos) {
    position_ = pos;
    localPos_->SetPos(pos);
}

void LayerUnit::SetDirection(float direction, bool smooth) noexcept {
    directionChange_ = direction;
    if (!smooth) direction_ = direction;
}

void LayerUnit::InternalFaceTo(float direction) {
    SetDirection(direction, info_->UType != UnitType::TYPE_BUILDING);
}

void LayerUnit::Turn(std::int32_t intervalMS) {
    if (IsTurning())
        direction_ = MoveHelper::DirectionChange(direction_, directionChange_, turnSpeedSEC_ * fastMoveRate_,
                                                 intervalMS);
}

void LayerUnit::SyncPos(const UnitSyncPos& pos) {
    if (pos.HasModifer(UnitSyncModifer::LayerUpward)) layerUpward_ = pos.LayerUpward();
    if (pos.HasModifer(UnitSyncModifer::Posistion)) {
        position_ = pos.Position();
        if (IsMovedByServer()) localPos_->SetPos(position_);
    }
    if (pos.HasModifer(UnitSyncModifer::Direction)) {
        directionChange_ = pos.Direction();
        Turn(Parent().CurrentIntervalMS());
    }
    // Most messages have only a place.
    if (pos.HasModifer(UnitSyncModifer::MainState | UnitSyncModifer::SubState)) SyncState(pos);
}

void LayerUnit::UpdatePos(std::int32_t intervalMS) {
    Turn(intervalMS);
    if (IsMovedByServer()) {
        // The jump is only computed to know when the unit lands; the place comes from the server.
        if (!isFallingDown_) return;
        localPos_->Update(intervalMS);
        return localPos_->SetPos(position_);
    }
    localPos_->Update(intervalMS);
    const bool isThere = localPos_->FixPos(position_, intervalMS);
    if (isThere && StateHelper::IsControlMoveable(state_) && !StateHelper::IsControlMoveable(remoteState_))
        AdoptRemoteState();
}

bool LayerUnit::IsMovedByServer() const {
    return Parent().ActorSyncMode() == SyncMode::ForceByServer;
}

bool LayerUnit::IsNeedFixPos() const {
    return Vector3::Distance(localPos_->Position(), position_) >= Parent().MinStep();
}

void LayerUnit::DoForceSyncFaceEvent(const Ref<ObjectForceSyncFaceEvent>& e) {
    SetDirection(e->Direction, false);
}

void LayerUnit::DoForceSyncPosEvent(const Ref<ObjectForceSyncPosEvent>& e) {
    ForceSyncPos(e->Pos);
    SetDirection(e->Direction, false);
}

void LayerUnit::DoUnitForceSyncPosEvent(const Ref<UnitForceSyncPosEvent>& e) {
    ForceSyncPos(e->Position);
    SetDirection(e->Direction, false);
    layerUpward_ = e->LayerUpward;
    SetRemoteState(e->UnitMainState, e->UnitSubState);
    AdoptRemoteState();
}

void LayerUnit::DoForceSyncStateEvent(const Ref<UnitForceSyncStateEvent>& e) {
    SetRemoteState(e->UnitMainState, e->UnitSubState);
    AdoptRemoteState();
}

bool LayerUnit::StartFly(float speedZ, float gravity) {
    if (speedZ == 0) return false;
    localPos_->StartJump(speedZ, gravity > 0 ? gravity : Parent().Gravity());
    isFallingDown_ = true;
    return true;
}

void LayerUnit::DoJump(const Ref<UnitJumpEvent>& e) {
    StartFly(e->ZSpeed, e->ZGravity);
}

Ref<ZeroGravityFlyComponent> LayerUnit::ZeroGravityFly() {
    return HasComponents() ? Components().GetComponentAs<ZeroGravityFlyComponent>(true) : nullptr;
}

bool LayerUnit::IsZeroGravityFly() {
    const auto fly = ZeroGravityFly();
    return fly != nullptr && fly->IsStarted();
}

// ---- What it does

void LayerUnit::SetCurrentMainState(UnitActionStatus state) noexcept {
    if (std::exchange(state_, state) != state) isStateNew_ = true;
}

void LayerUnit::SetCurrentSubState(const Text& subState) {
    if (subState_ == subState) return;
    subState_ = subState;
    isSubStateNew_ = true;
}

void LayerUnit::ForceSyncCurrentState(UnitActionStatus state, const Text& subState) {
    SetCurrentMainState(state);
    SetCurrentSubState(subState);
}

void LayerUnit::PreSetCurrentMainState(UnitActionStatus state, const Ref<ObjectNotify>& cause) {
    SetCurrentMainState(state);
    UpdateState(cause);
}

void LayerUnit::UpdateState(const Ref<ObjectNotify>& cause) {
    if (std::exchange(isStateNew_, false)) OnActionChanged(*this, state_, cause);
    if (std::exchange(isSubStateNew_, false)) OnSubActionChanged(*this, subState_);
}

void LayerUnit::SetRemoteState(std::uint8_t state, const Text& subState) {
    remoteState_ = static_cast<UnitActionStatus>(state);
    remoteSubState_ = subState;
}

void LayerUnit::MergeRemoteState(const UnitSyncPos& pos) {
    if (pos.HasModifer(UnitSyncModifer::MainState))
        remoteState_ = static_cast<UnitActionStatus>(pos.UnitMainState());
    if (pos.HasModifer(UnitSyncModifer::SubState)) remoteSubState_ = pos.UnitSubState();
}

void LayerUnit::SyncCurrentState(const UnitSyncPos& pos) {
    if (pos.HasModifer(UnitSyncModifer::MainState))
        SetCurrentMainState(static_cast<UnitActionStatus>(pos.UnitMainState()));
    SyncCurrentSubState(pos);
}

void LayerUnit::SyncCurrentSubState(const UnitSyncPos& pos) {
    if (pos.HasModifer(UnitSyncModifer::SubState)) SetCurrentSubState(pos.UnitSubState());
}

void LayerUnit::SyncState(const UnitSyncPos& pos) {
    MergeRemoteState(pos);
    // A unit that stands on the server may still have to walk to its place here. UpdatePos changes the state
    // when it has arrived.
    const bool isOnHisWay = !IsMovedByServer() && StateHelper::IsControlMoveable(state_) &&
                            remoteState_ == UnitActionStatus::Idle && IsNeedFixPos();
    if (isOnHisWay) {
        SyncCurrentSubState(pos);
    } else {
        SyncCurrentState(pos);
    }
}

bool LayerUnit::IsTimeLineEnable(int index) const {
    return timeLines_ && timeLines_->timelines && index >= 0 && index < timeLines_->timelines->Count() &&
           (*timeLines_->timelines)[index];
}

void LayerUnit::GetMultiTimeLineStatus(std::vector<bool>& list) const {
    if (timeLines_ && timeLines_->timelines)
        list.insert(list.end(), timeLines_->timelines->begin(), timeLines_->timelines->end());
}

void LayerUnit::DoMultiTimeLine(const Ref<UnitSyncMultiTimeLine>& e) {
    timeLines_ = e;
}

void LayerUnit::DoHit(const Ref<UnitHitEvent>& e) {
    PlayEffect(e->effect());
}

void LayerUnit::DoDamage(const Ref<UnitDamageEvent>& e) {
    if (const auto resource = GetAbility<UnitResourceAbility>()) PlayEffect(resource->DamageEffect);
    PreSetCurrentMainState(UnitActionStatus::Damage, e);
    OnDamage(*this, e);
}

void LayerUnit::DoDead(const Ref<UnitDeadEvent>& e) {
    if (e->DeadTimeMS > 0) deadTime_.emplace(e->DeadTimeMS);
    const auto resource = GetAbility<UnitResourceAbility>();
    if (!resource) return;
    PlayEffect(resource->DeadEffect);
    if (e->Crushed) PlayEffect(resource->CrushEffect);
}

void LayerUnit::DoStartPick(const Ref<UnitStartPickObjectEvent>& pick) {
    pickEvent_.emplace(pick, pick->PickTimeMS);
    PreSetCurrentMainState(UnitActionStatus::Pick, pick);
    if (pickEvent_) OnStartPickObject(*this, *pickEvent_);
}

void LayerUnit::DoStopPick(const Ref<UnitStopPickObjectEvent>& pick) {
    pickEvent_.reset();
    PreSetCurrentMainState(UnitActionStatus::Idle, pick);
    OnStopPickObject(*this, pick);
}

void LayerUnit::DoPlayerScriptCommandEvent(const Ref<PlayerScriptCommandEvent>& e) {
    OnScriptCommand(*this, e->message);
}

// ---- Messages and frames

void LayerUnit::DoEvent(const Ref<ObjectNotify>& e) {
    static const auto& handlers = *new auto(MessageHandlers<LayerUnit>()
                                                .On<&LayerUnit::DoDamage>()
                                                .On<&LayerUnit::DoLaunchSkill>()
                                                .On<&LayerUnit::DoChangeAction>()
                                                .On<&LayerUnit::DoDead>()
                                                .On<&LayerUnit::DoHit>()
                                                .On<&LayerUnit::DoLaunchBuff>()
                                                .On<&LayerUnit::DoStopBuff>()
                                                .On<&LayerUnit::DoSyncBuff>()
                                                .On<&LayerUnit::DoLaunchAura>()
                                                .On<&LayerUnit::DoStopAura>()
                                                .On<&LayerUnit::DoSyncFields>()
                                                .On<&LayerUnit::DoUnitVisibleChangedEvent>()
                                                .On<&LayerUnit::DoStartPick>()
                                                .On<&LayerUnit::DoStopPick>()
                                                .On<&LayerUnit::DoJump>()
                                                .On<&LayerUnit::DoUnitForceSyncPosEvent>()
                                                .On<&LayerUnit::DoForceSyncStateEvent>()
                                                .On<&LayerUnit::DoForceSyncFaceEvent>()
                                                .On<&LayerUnit::DoUnitChantSkillEvent>()
                                                .On<&LayerUnit::DoMultiTimeLine>()
                                                .On<&LayerUnit::DoSkillCDChanged>()
                                                .On<&LayerUnit::DoSkillChanged>()
                                                .On<&LayerUnit::DoSkillAdded>()
                                                .On<&LayerUnit::DoSkillRemoved>()
                                                .On<&LayerUnit::DoPlayerSkillTimeChangedEvent>()
                                                .On<&LayerUnit::DoSyncUnitVarEvent>()
                                                .On<&LayerUnit::DoPlayerSkillStopEvent>()
                                                .On<&LayerUnit::DoPlayerScriptCommandEvent>()
                                                .On<&LayerUnit::DoPlayerSkillActiveChangedEvent>()
                                                .On<&LayerUnit::DoComponentFieldChangeEvent>());
    handlers.Call(*this, e);
}

void LayerUnit::UpdateAI() {
    updateSkillAction(Parent().CurrentIntervalMS());
}

void LayerUnit::Update() {
    const std::int32_t intervalMS = Parent().CurrentIntervalMS();
    // A unit that has just begun to jump is still on the ground.
    if (isFallingDown_ && !IsInAir() && localPos_->SpeedZ() <= 0) isFallingDown_ = false;
    UpdatePos(intervalMS);
    if (deadTime_ && deadTime_->Update(intervalMS)) deadTime_.reset();
    for (const auto& skill : skills_) skill->Update(intervalMS);
    if (chanting_ && chanting_->Update(intervalMS)) chanting_.reset();
    UpdateBuffs(intervalMS);
    // PickEvent stays until the server says that the unit has stopped.
    if (pickEvent_) pickEvent_->Update(intervalMS);
    UpdateState(nullptr);
}

}  // namespace Varnis::Game3D::Slave::Layer

#include "zone/replica/player/LayerPlayer.h"

#include <algorithm>
#include <cmath>

#include "base/geometry/VectorHelper.h"
#include "zone/data/moves/Jump.h"
#include "zone/data/moves/MoveHelper.h"
#include "zone/data/records/StateHelper.h"
#include "zone/messages/UnitEvents.schema.h"
#include "zone/messages/ZoneNotifies.schema.h"
#include "zone/replica/MessageHandlers.h"
#include "zone/replica/player/PreSkillByClient.h"

namespace Varnis::Game3D::Slave::Layer {

namespace MoveHelper = Orbel::Data::Helper::MoveHelper;
using StateHelper::IsControllable;
using enum UnitActionStatus;

namespace {

template <class Event>
UnitActionStatus StatusOf(const Event& e) {
    return static_cast<UnitActionStatus>(e.UnitMainState);
}

// Whether the host tells of the skill as it was begun here. A skill that it uses by itself has another aim,
// and the unit may have got faster or slower in the meantime.
bool IsSame(const UnitLaunchSkillEvent& here, const UnitLaunchSkillEvent& told) {
    const std::optional<Vector3>&place = here.spell_target_pos, &toldPlace = told.spell_target_pos;
    // Without times of its own, the skill has those of its template, as here.
    const bool hasOwnTimes = told.action_time_array != nullptr && told.action_time_array->Count() > 0;
    return here.skill_id == told.skill_id && here.action_index == told.action_index && place == toldPlace &&
           here.target_object_id == told.target_object_id && here.fast_action_rate == told.fast_action_rate &&
           (!hasOwnTimes || std::ranges::equal(*here.action_time_array, *told.action_time_array));
}

}  // namespace

LayerPlayer::LayerPlayer(const Ref<UnitInfo>& unit, Ref<LockActorEvent> info, LayerZone& parent,
                         std::string_view className)
    : LayerUnit(unit, info->UnitData, parent, nullptr, className),
      loginData_(std::move(info)),
      items_(parent.Templates()),
      syncMode_(loginData_->ClientSyncMode) {}

void LayerPlayer::OnCreated() {
    LayerUnit::OnCreated();
    items_.Reset(InventorySize());
    if (!loginData_->CurrentPlayerVars) return;
    for (const auto& variable : *loginData_->CurrentPlayerVars) {
        const auto e = MakeRef<PlayerSyncEnvironmentVarEvent>();
        e->Key = variable->Key;
        e->Value = variable->Value;
        DoSyncUnitVarEvent(e);
    }
}

void LayerPlayer::OnAdded() {
    LayerUnit::OnAdded();
    if (loginData_->Skills) DoEvent(loginData_->Skills);
    SyncSkillStatus(loginData_->CurrentSkillStatus);
    if (loginData_->CurrentItemStatus) items_.SyncItems(*loginData_->CurrentItemStatus);
}

void LayerPlayer::Disposing() {
    agents_.Clear();
    early_.clear();
    LayerUnit::Disposing();
    OnGuardFocusTarget.Clear();
    OnUnitLaunchSkill.Clear();
}

bool LayerPlayer::TouchObj() const {
    return !CFG().PLAYER_NONE_TOUCH && LayerUnit::TouchObj();
}

// ---- Who moves the player

bool LayerPlayer::IsClientControlMove() const {
    return !isGuard_ && Parent().ActorSyncMode() == SyncMode::MoveByClient_PreSkillByClient;
}

bool LayerPlayer::IsCanControlMove() const {
    if (CurrentState() != Skill) return IsControllable(CurrentState());
    return !CurrentSkillAction() || CurrentSkillAction()->Flags().IsControlMoveable;
}

bool LayerPlayer::IsCanControlFaceTo() const {
    if (CurrentState() != Skill) return IsControllable(CurrentState());
    return CurrentSkillAction() && CurrentSkillAction()->Flags().IsControlFaceable;
}

bool LayerPlayer::IsLedByServer() const {
    if (CurrentState() != Skill) return !IsControllable(CurrentState()) && !dash_;
    // Skills of the player are ahead of the server, except for these two kinds of actions, which are not
    // played here.
    const UnitActionData* const action =
        CurrentSkillAction() ? CurrentSkillAction()->CurrentAction().Get() : nullptr;
    return action != nullptr && (action->IsMoveToTarget || action->IsJumpToTarget);
}

// ---- In each frame

void LayerPlayer::UpdateAI() {
    const std::int32_t intervalMS = Parent().CurrentIntervalMS();
    agents_.BeginUpdate(intervalMS);
    // Input that listeners give from now on counts for the next frame.
    const Ref<UnitAxisAction> axis = std::exchange(axis_, nullptr);
    const Ref<UnitUpdatePosAction> newPos = std::exchange(newPos_, nullptr);
    if (!isGuard_ && syncMode_ != Parent().ActorSyncMode()) {
        syncMode_ = Parent().ActorSyncMode();
        const auto mode = NewAction<UnitSetSyncModeAction>();
        mode->Mode = syncMode_;
        SendAction(mode);
    }
    if (IsClientControlMove()) {
        MoveByClient(axis, newPos, intervalMS);
    } else {
        StopDash();
        // On guard, the player's own input is dropped.
        if (axis && !isGuard_) SendAction(axis);
        if (newPos && !isGuard_) SendAction(newPos);
        LayerUnit::UpdateAI();
    }
}

void LayerPlayer::Update() {
    const std::int32_t intervalMS = Parent().CurrentIntervalMS();
    items_.Update(intervalMS);
    agents_.EndUpdate(intervalMS);
    LayerUnit::Update();
}

void LayerPlayer::MoveByClient(const Ref<UnitAxisAction>& axis, const Ref<UnitUpdatePosAction>& newPos,
                               std::int32_t intervalMS) {
    if (axis && axis->distance != 0) {
        Push(axis, intervalMS);
    } else {
        Rest(axis.Get(), newPos.Get(), intervalMS);
    }
    LayerUnit::UpdateAI();
    // A skill that is over here does not hold the player, even if the server still plays it.
    if (CurrentState() == Skill && !CurrentSkillAction()) Stand();
    if (dash_ && dash_->Update(intervalMS)) StopDash();
    if (IsLedByServer() && Vector3::Distance(Position(), RemotePos()) > Parent().AsyncUnitPosModifyMinRange())
        LocalPos().FixPos(RemotePos(), intervalMS);
    TellPlace(newPos ? newPos->subst : nullptr);
}

void LayerPlayer::TellPlace(const Text& subState) {
    // The server knows better when a skill begins and ends.
    const UnitActionStatus state = CurrentState() == Skill ? NA : CurrentState();
    UnitUpdatePosAction pos = PosAction(Position(), Direction(), state);
    pos.subst = subState;
    if (pos.DataEquals(lastSentPos_)) return;
    lastSentPos_ = MakeRef<UnitUpdatePosAction>(std::move(pos));
    SendAction(lastSentPos_);
}

void LayerPlayer::Push(const Ref<UnitAxisAction>& axis, std::int32_t intervalMS) {
    if (const auto skill = CurrentSkillAction().As<PreSkillByClient>()) {
        skill->controlMoveTo(axis.Get());
        // The server needs input that steers a skill or breaks it off.
        if (skill->IsDone() || skill->Flags().IsControlMoveable) SendAction(axis);
        if (!skill->IsDone()) return;
        clearSkillAction();
    }
    if (dash_) return;
    if (IsCanControlMove()) {
        if (!PreAxisZeroGravity(*axis, intervalMS)) PreAxisMove(*axis, intervalMS);
        if (!CurrentSkillAction() && CurrentState() != ClientCustom)
            PreSetCurrentMainState(IsInAir() && !IsZeroGravityFly() ? Jump : Move);
    }
    if (IsCanControlFaceTo()) PreFaceTo(axis->faceto);
}

void LayerPlayer::Rest(const UnitAxisAction* axis, const UnitUpdatePosAction* newPos,
                       std::int32_t intervalMS) {
    if (const auto skill = CurrentSkillAction().As<PreSkillByClient>()) {
        skill->controlMoveTo(axis);
    } else if (axis != nullptr && IsControllable(CurrentState())) {
        PreFaceTo(axis->faceto);
        if (CurrentState() == ClientCustom) return;
        if (PreAxisZeroGravity(*axis, intervalMS)) {
            PreSetCurrentMainState(Move);
        } else {
            Stand();
        }
    } else if (newPos != nullptr) {
        if (IsCanControlFaceTo()) PreFaceTo(newPos->d);
        if (!IsCanControlMove()) return;
        PreSetPos(newPos->pos);
        if (!CurrentSkillAction()) PreSetCurrentMainState(newPos->st);
    } else if (CurrentState() == Jump && !IsFallingDown()) {
        Stand();  // he has let go of the stick in the air, and may have landed
    }
}

void LayerPlayer::Stand() {
    PreSetCurrentMainState(IsInAir() && !IsZeroGravityFly() ? Jump : Idle);
}

void LayerPlayer::UpdatePos(std::int32_t intervalMS) {
    if (IsClientControlMove()) {
        LocalPos().Update(intervalMS);
    } else {
        LayerUnit::UpdatePos(intervalMS);
    }
}

// ---- What the server tells

void LayerPlayer::DoEvent(const Ref<ObjectNotify>& e) {
    static const auto& handlers = *new auto(MessageHandlers<LayerPlayer>()
                                                .On<&LayerPlayer::DoGuard>()
                                                .On<&LayerPlayer::DoFocuseTarget>()
                                                .On<&LayerPlayer::DoSyncItem>()
                                                .On<&LayerPlayer::DoUseItem>());
    if (!handlers.Call(*this, e)) LayerUnit::DoEvent(e);
}

void LayerPlayer::SyncPos(const UnitSyncPos& pos) {
    // The player decides where he looks, unless he is in a state in which he can do nothing.
    UnitSyncPos record = pos;
    record.modifer &= ~static_cast<std::uint8_t>(UnitSyncModifer::Direction);
    const bool isFree = RemoteStatus() == Skill || IsControllable(RemoteStatus());
    if (record.modifer != pos.modifer && !(IsClientControlMove() && isFree)) PreFaceTo(pos.m_Direction);
    const bool isPushed = IsClientControlMove() && IsLedByServer();
    const Vector2 old = RemotePos();
    LayerUnit::SyncPos(record);
    // A player who is thrown about moves by the same distance as on the server, but from his place here.
    const Vector2 push = Vector2(RemotePos()) - old;
    if (const float length = push.Length();
        isPushed && length > 0 && length < Parent().AsyncUnitPosModifyMaxRange())
        MoveImpactInternal(Geometry::VectorHelper::GetDegree(push), length);
}

void LayerPlayer::SyncState(const UnitSyncPos& st) {
    MergeRemoteState(st);
    if (!IsClientControlMove()) return SyncCurrentState(st);
    // The player walks, stands and begins skills as he wants. He may also have broken off a skill that the
    // server still plays.
    const bool isFree = IsControllable(RemoteStatus()) && RemoteStatus() != ClientCustom;
    const bool isOver = RemoteStatus() == Skill && !CurrentSkillAction();
    const bool isAhead = CurrentState() == Skill && !early_.empty();
    if (IsControllable(CurrentState()) ? isFree || isOver : isFree && isAhead) return SyncCurrentSubState(st);
    SyncCurrentState(st);
    StopSkillWithServer();
}

void LayerPlayer::StopSkillWithServer() {
    if (CurrentSkillAction() && RemoteStatus() != Skill) clearSkillAction();
}

void LayerPlayer::DoUnitForceSyncPosEvent(const Ref<UnitForceSyncPosEvent>& e) {
    SendAction(MakeRef<UnitUpdatePosAction>(PosAction(e->Position, e->Direction, StatusOf(*e))));
    LayerUnit::DoUnitForceSyncPosEvent(e);
    StopSkillWithServer();
}

void LayerPlayer::DoForceSyncStateEvent(const Ref<UnitForceSyncStateEvent>& e) {
    SendAction(MakeRef<UnitUpdatePosAction>(PosAction(Position(), Direction(), StatusOf(*e))));
    LayerUnit::DoForceSyncStateEvent(e);
    StopSkillWithServer();
}

void LayerPlayer::DoJump(const Ref<UnitJumpEvent>& e) {
    // The player has already jumped here.
    if (Parent().ActorSyncMode() != SyncMode::MoveByClient_PreSkillByClient) LayerUnit::DoJump(e);
}

void LayerPlayer::DoStopPick(const Ref<UnitStopPickObjectEvent>& pick) {
    SendAction(MakeRef<UnitUpdatePosAction>(PosAction(Position(), Direction(), Idle)));
    SetRemoteState(static_cast<std::uint8_t>(Idle), CurrentSubState());
    LayerUnit::DoStopPick(pick);
}

void LayerPlayer::DoGuard(const Ref<PlayerGuardEvent>& e) {
    if (e->guard()) {
        agents_.Clear();
        DropInput();
    }
    const bool ends = isGuard_ && !e->guard();
    isGuard_ = e->guard();
    // The server may have left the player a little above or below the ground.
    if (ends && IsClientControlMove() && !IsFallingDown() &&
        std::abs(Z() - LocalPos().Upward()) <= Parent().Terrain3D()->StepIntercept())
        PreSetPos({Vector2(Position()), LocalPos().Upward()});
}

void LayerPlayer::DoFocuseTarget(const Ref<PlayerFocuseTargetEvent>& e) {
    const std::uint32_t old = TargetUnitID();
    focusTarget_ = e;
    if (e->targetUnitID != old)
        OnGuardFocusTarget(*this, Parent().GetObject(e->targetUnitID), e->expectTarget);
}

void LayerPlayer::DoSyncItem(const Ref<UnitSyncInventoryItemEvent>& e) {
    items_.SyncItem(e->Index, e->ItemTemplateID, e->Count);
}

void LayerPlayer::DoUseItem(const Ref<UnitUseItemEvent>& e) {
    items_.Use(e->ItemTemplateID);
}

// ---- What the player wants

template <class Action>
Ref<Action> LayerPlayer::NewAction() const {
    auto action = MakeRef<Action>();
    action->object_id = ObjectID();
    return action;
}

void LayerPlayer::SendAction(const Ref<ObjectAction>& act) {
    Parent().SendAction(act);
}

void LayerPlayer::DropInput() {
    axis_ = nullptr;
    newPos_ = nullptr;
}

void LayerPlayer::SendReady() {
    if (!std::exchange(isReady_, true)) SendAction(NewAction<UnitReadyAction>());
}

void LayerPlayer::SetAxis(const Ref<UnitAxisAction>& axis, float angle, float distance, float faceto) {
    newPos_ = nullptr;
    if (isGuard_) return;
    axis->angle = angle;
    axis->distance = distance;
    axis->faceto = faceto;
    axis_ = axis;
}

void LayerPlayer::SendUnitAxisAngle(float angle, float distance, float faceto) {
    SetAxis(NewAction<UnitAxisAction>(), angle, distance, faceto);
}

void LayerPlayer::SendUnit3DAxisAngle(float angle, float distance, float faceto, float zspeed,
                                      float xyspeed) {
    const auto axis = NewAction<UnitAxis3DAction>();
    axis->ZControlSpeed = zspeed;
    axis->XYControlSpeed = xyspeed;
    SetAxis(axis, angle, distance, faceto);
}

UnitUpdatePosAction LayerPlayer::PosAction(const Vector3& pos, float direction, UnitActionStatus st) const {
    UnitUpdatePosAction action;
    action.object_id = ObjectID();
    action.pos = pos;
    action.d = direction;
    action.st = st;
    return action;
}

bool LayerPlayer::SendUpdatePos(const Vector3& pos, float direction, UnitActionStatus st, const Text& subst) {
    axis_ = nullptr;
    if (!IsClientControlMove()) return false;
    newPos_ = MakeRef<UnitUpdatePosAction>(PosAction(pos, direction, st));
    newPos_->subst = subst;
    return true;
}

void LayerPlayer::SendUnitStopMove() {
    DropInput();
    SendAction(NewAction<UnitStopMoveAction>());
}

void LayerPlayer::SendJump(float direction, float moveSpeed, float zspeed, float gravity) {
    const auto motion = GetAbility<UnitMotionAbility>();
    const auto jump = Orbel::Data::Helper::Jump::Of(motion.Get(), CurrentState(), IsInAir(), zspeed, gravity,
                                                    Parent().Gravity());
    if (!jump) return;
    const bool isMovedHere = Parent().ActorSyncMode() == SyncMode::MoveByClient_PreSkillByClient;
    // The server may not know yet that the player has landed.
    if (isMovedHere) TellPlace(nullptr);
    const auto wish = NewAction<UnitJumpAction>();
    wish->Direction = direction;
    wish->MoveSpeed = moveSpeed;
    wish->ZSpeed = zspeed;
    wish->Gravity = gravity;
    SendAction(wish);
    if (isMovedHere) StartFly(jump->ZSpeed, jump->Gravity);
}

void LayerPlayer::SendUnitFaceTo(float direction) {
    const auto face = NewAction<UnitFaceToAction>();
    face->Direction = direction;
    SendAction(face);
}

void LayerPlayer::SendUnitFaceTo(float wx, float wy) {
    SendUnitFaceTo(Geometry::VectorHelper::GetDegree(Position(), Vector2(wx, wy)));
}

void LayerPlayer::SendCustomAction(const Text& custom_substate) {
    const auto custom = NewAction<UnitClientCustomMoveAction>();
    custom->SubState = custom_substate;
    SendAction(custom);
}

void LayerPlayer::SendSetSubState(const Text& substate) {
    const auto state = NewAction<UnitSetSubStateAction>();
    state->UnitSubState = substate;
    SendAction(state);
}

void LayerPlayer::SendUnitGuard(bool automatic, const Text& reason) {
    DropInput();
    isGuard_ = automatic;
    const auto guard = NewAction<UnitGuardAction>();
    guard->set_guard(automatic);
    guard->reason = reason;
    SendAction(guard);
}

void LayerPlayer::SendUnitAttackMoveTo(const Vector3& target, bool attack) {
    const auto move = NewAction<UnitAttackToAction>();
    move->targetX = target.X;
    move->targetY = target.Y;
    move->targetZ = target.Z;
    move->attack = attack;
    SendAction(move);
}

void LayerPlayer::SendUnitFocuseTarget(std::uint32_t targetID) {
    const auto focus = NewAction<UnitFocuseTargetAction>();
    focus->targetUnitID = targetID;
    SendAction(focus);
}

void LayerPlayer::SendUnitFolloweTarget(std::uint32_t targetID, bool attack, float minD, float maxD,
                                        float tpD, std::int32_t slot) {
    const auto follow = NewAction<UnitFollowTargetAction>();
    follow->targetUnitID = targetID;
    follow->autoAttack = attack;
    follow->minDistance = minD;
    follow->maxDistance = maxD;
    follow->tpDistance = tpD;
    follow->slotIndex = slot;
    isGuard_ = targetID != 0;
    SendAction(follow);
}

void LayerPlayer::SendUnitUseItem(std::int32_t index, std::int32_t count) {
    const auto use = NewAction<UnitUseItemAction>();
    use->Index = index;
    use->Count = count;
    SendAction(use);
}

const PlayerItems::ItemSlot* LayerPlayer::SendUnitUseItemByIndex(std::int32_t itemIndex) {
    const PlayerItems::ItemSlot* const slot = items_.GetItem(itemIndex);
    if (slot != nullptr) SendUnitUseItem(itemIndex);
    return slot;
}

void LayerPlayer::SendUnitPickObject(std::uint32_t pickableID) {
    DropInput();
    const auto pick = NewAction<UnitPickObjectAction>();
    pick->PickableObjectID = pickableID;
    SendAction(pick);
}

void LayerPlayer::SendUnitStopPick(const Text& reason) {
    DropInput();
    const auto stop = NewAction<UnitStopPickObjectAction>();
    stop->reason = reason;
    SendAction(stop);
}

void LayerPlayer::SendCancelBuff(std::int32_t buffID) {
    if (!GetBuff(buffID)) return;
    const auto cancel = NewAction<UnitCancelBuffAction>();
    cancel->BuffID = buffID;
    SendAction(cancel);
}

// ---- Turns

void LayerPlayer::PreFaceTo(const Vector2& target) {
    const Vector2 way = target - Vector2(Position());
    if (way != Vector2()) PreFaceTo(Geometry::VectorHelper::GetDegree(way));
}

void LayerPlayer::PreTurnTo(const Vector2& target, float turnSpeedSEC, std::int32_t intervalMS) {
    PreFaceTo(MoveHelper::DirectionChange(Position(), Direction(), target, turnSpeedSEC, intervalMS));
}

// ---- Skills

void LayerPlayer::SendUnitLaunchSkill(const Ref<UnitLaunchSkillRequest>& launch, LaunchCallback callback) {
    OnUnitLaunchSkill(*this, launch);
    const Ref<SkillState> skill = GetSkillState(launch->SkillID);
    if (!skill) {
        DropInput();
        if (callback) callback(nullptr);
        return;
    }
    // The next action to be played. If another skill is being played, this is its next action.
    const auto current = CurrentSkillAction().As<PreSkillByClient>();
    const auto& actions = *(current ? current->SkillData() : *skill->Data()).ActionQueue;
    const int next = current ? current->CurrentActionIndex() + 1 : 0;
    const bool isMoveable = next < actions.Count() && actions[next]->IsControlMoveable;
    const std::weak_ptr<LayerZoneObject> self = weak_from_this();
    const Ref<UnitLaunchSkillEvent> early = PreLaunch(*launch, skill);
    const auto end = [=, callback = std::move(callback)](const Ref<UnitLaunchSkillResponse>& answer) {
        if (early && !self.expired() && (!answer || !answer->IsLaunched)) TakeBackLaunch(early);
        if (callback) callback(answer);
    };
    SendActorRequest<UnitLaunchSkillResponse>(launch, end, 15000);
    if (!isMoveable) DropInput();
}

Ref<UnitLaunchSkillEvent> LayerPlayer::PreLaunch(const UnitLaunchSkillRequest& launch,
                                                 const Ref<SkillState>& skill) {
    const bool isFree = CurrentSkillAction() ? CurrentSkillAction()->Flags().IsCancelableBySkill
                                             : IsControllable(CurrentState());
    const SkillTemplate& data = *skill->Data();
    if (!IsClientControlMove() || !isFree || !skill->TryLaunch() || data.ChantTimeMS > 0 ||
        data.ActionQueue->Count() == 0)
        return nullptr;
    const std::uint32_t target =
        launch.TargetObjID == 0 && launch.IsAutoFocusNearTarget() ? CurrentTarget() : launch.TargetObjID;
    const auto event = MakeRef<UnitLaunchSkillEvent>(ObjectID(), data, skill->NextAction(), data.CoolDownMS,
                                                     false, launch.SpellTargetPos, FastActionRate(), target);
    const EarlyLaunch early{event, skill, skill->PassTimeMS()};
    LayerUnit::DoLaunchSkill(event);
    // A listener may have disposed of the zone.
    if (IsDisposed()) return nullptr;
    early_.push_back(early);
    return event;
}

bool LayerPlayer::IsAhead(const Ref<SkillState>& skill) const {
    return std::ranges::find(early_, skill, &EarlyLaunch::skill) != early_.end();
}

void LayerPlayer::TakeBackLaunch(const Ref<UnitLaunchSkillEvent>& launch) {
    const auto found = std::ranges::find(early_, launch, &EarlyLaunch::launch);
    if (found == early_.end()) return;
    const EarlyLaunch early = *found;
    early_.erase(found);
    if (!IsAhead(early.skill)) early.skill->SetPassTime(early.passTimeMS);
    if (!CurrentSkillAction() || CurrentSkillAction()->LaunchEvent() != launch) return;
    clearSkillAction();
    Stand();
}

void LayerPlayer::DoLaunchSkill(const Ref<UnitLaunchSkillEvent>& me) {
    // So that a later message with only a new place does not end the skill.
    SetRemoteState(static_cast<std::uint8_t>(Skill), CurrentSubState());
    if (early_.empty() || !IsSame(*early_.front().launch, *me)) {
        early_.clear();
        return LayerUnit::DoLaunchSkill(me);
    }
    // The skill is already played here, or is over.
    const Ref<SkillState> skill = early_.front().skill;
    early_.erase(early_.begin());
    if (IsAhead(skill)) return;
    const std::int32_t passTimeMS = skill->PassTimeMS();
    skill->Launch(*me);
    skill->SetPassTime(passTimeMS);
}

void LayerPlayer::DoPlayerSkillStopEvent(const Ref<PlayerSkillStopEvent>& e) {
    const Ref<SkillState> skill = GetSkillState(e->SkillID);
    // The player may have begun this skill again in the meantime, or another one.
    if (IsAhead(skill)) return;
    if (!CurrentSkillAction() || CurrentSkillAction()->State() == skill)
        return LayerUnit::DoPlayerSkillStopEvent(e);
    if (skill) skill->PlayerStop();
}

void LayerPlayer::SendUnitLaunchSkill(std::int32_t skillID, std::uint32_t targetObjectID) {
    const auto launch = NewAction<UnitLaunchSkillRequest>();
    launch->SkillID = skillID;
    launch->TargetObjID = targetObjectID;
    launch->SetIsAutoFocusNearTarget(IsSkillAutoFocusTarget);
    SendUnitLaunchSkill(launch);
}

void LayerPlayer::SendUnitLaunchSkill(std::int32_t skillID, std::optional<Vector3> spellTargetPos) {
    const auto launch = NewAction<UnitLaunchSkillRequest>();
    launch->SkillID = skillID;
    launch->SpellTargetPos = spellTargetPos;
    launch->SetIsAutoFocusNearTarget(IsSkillAutoFocusTarget);
    SendUnitLaunchSkill(launch);
}

Ref<SkillState> LayerPlayer::SendUnitLaunchSkillByIndex(std::int32_t skillIndex,
                                                        const LayerZoneObject& target) {
    const Ref<SkillState> skill = GetSkillStateByIndex(skillIndex);
    if (skill) SendUnitLaunchSkill(skill->Data()->ID, target.ObjectID());
    return skill;
}

Ref<SkillState> LayerPlayer::SendUnitLaunchSkillByIndex(std::int32_t skillIndex,
                                                        std::optional<Vector3> spellTargetPos) {
    const Ref<SkillState> skill = GetSkillStateByIndex(skillIndex);
    if (skill) SendUnitLaunchSkill(skill->Data()->ID, spellTargetPos);
    return skill;
}

Ref<UnitSkillAction> LayerPlayer::CreateSkillAction(const Ref<SkillState>& skill) {
    if (!IsClientControlMove()) return LayerUnit::CreateSkillAction(skill);
    return MakeRef<PreSkillByClient>(*this, skill);
}

SkillDash& LayerPlayer::PreSkillMove(const Ref<StartMove>& move) {
    dash_ = std::make_unique<SkillDash>(*this, move);
    return *dash_;
}

LayerUnit* LayerPlayer::PreGetSkillAttackableFirstTarget(const SkillTemplate& skill,
                                                         bool& directionChange) const {
    std::vector<LayerUnit*> units;
    Parent().GetSkillAttackableUnits(*this, skill, units);
    const float half = skill.AttackAngle() / 2;
    const Geometry::VoxelFan fan(Position(), GetSkillAttackRange(skill), BodyHeight(), Direction() - half,
                                 Direction() + half);
    directionChange = false;
    Helper::Nearest<LayerUnit> nearest(Position());
    for (LayerUnit* const unit : units) {
        if (unit->VoxelHitBody().Intersects(fan)) return unit;
        nearest(*unit);
    }
    directionChange = !units.empty();
    return nearest.Get();
}

}  // namespace Varnis::Game3D::Slave::Layer

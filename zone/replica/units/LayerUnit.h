#pragma once

#include <array>
#include <memory>
#include <optional>
#include <string_view>
#include <vector>

#include "framework/core/collections/HashMap.h"
#include "framework/core/time/TimeExpire.h"
#include "zone/data/UnitTemplates.schema.h"
#include "zone/messages/PlayerNotifies.schema.h"
#include "zone/messages/UnitEvents.schema.h"
#include "zone/replica/LayerObject.h"
#include "zone/replica/terrain/ILayerZoneTerrain.h"
#include "zone/replica/units/BuffState.h"
#include "zone/replica/units/SkillState.h"
#include "zone/replica/units/UnitSkillAction.h"

namespace Orbel::Data::Message {
struct AddUnitEvent;
}

namespace Varnis::Game3D::Slave::Layer {

class ZeroGravityFlyComponent;

// An aura as the server has described it last. Its time does not pass here.
struct AuraState {
    Ref<AuraTemplate> Data;
    std::int32_t TotalTimeMS = 0;
    std::int32_t PassTimeMS = 0;
    float Range = 0;
};

// A unit that the server runs: a player, a monster, a building and so on.
//
// A unit has two places. RemotePos is its place on the server. Position is where it is shown; it follows at
// the speed of the unit, except in SyncMode::ForceByServer. The server also says what the unit does, but a
// unit that is still on its way to its place is shown walking until it arrives.
//
// All rates are 0 until the server has sent them. Without a move rate a unit jumps from place to place, and
// without a cast rate its skills do not cool down.
class LayerUnit : public LayerZoneEntity {
    // Fields that are read for each message with places and in each frame. They are side by side, before the
    // events, to be fast.
    float directionChange_;
    float layerUpward_ = 0;
    UnitActionStatus state_ = UnitActionStatus::NA;
    UnitActionStatus remoteState_ = UnitActionStatus::NA;
    bool isStateNew_ = true, isSubStateNew_ = true;
    bool isFallingDown_ = false;
    float moveSpeedSEC_ = 0;
    float turnSpeedSEC_ = 0;
    float fastMoveRate_ = 0;
    std::unique_ptr<ILayerUnitPosition> localPos_;

public:
    // `add` may be null.
    LayerUnit(Ref<UnitInfo> info, Ref<SyncUnitInfo> syn, LayerZone& parent, const Ref<AddUnitEvent>& add,
              std::string_view className = "LayerUnit");
    ~LayerUnit() override;

    const UnitInfo& Info() const { return *info_; }
    // The first ability of the class Ability, or null.
    template <class Ability>
    Ref<Ability> GetAbility() const {
        return info_->Abilities->GetComponentAs<Ability>(true);
    }
    // What the server has sent when the unit came.
    const SyncUnitInfo& SyncInfo() const { return *syncInfo_; }

    std::int32_t TemplateID() const override { return info_->ID; }
    const Text& TemplateName() const { return info_->Name; }
    std::string_view Name() const override { return syncInfo_->Name; }
    std::string_view DisplayName() const override { return displayName_; }
    const Text& Alias() const { return syncInfo_->Alias; }
    // Null if the unit is no player.
    const Text& PlayerUUID() const { return syncInfo_->PlayerUUID; }
    // The sender of the message that added the unit. May be null.
    const Ref<Object>& EventSender() const noexcept { return eventSender_; }
    void SetEventSender(Ref<Object> sender) noexcept { eventSender_ = std::move(sender); }
    // The side on which the unit fights.
    std::uint8_t Force() const { return syncInfo_->Force; }

    // ---- Its numbers

    std::int32_t HP() const noexcept { return hp_; }
    std::int32_t MP() const noexcept { return mp_; }
    std::int32_t SP() const noexcept { return sp_; }
    std::int32_t MaxHP() const noexcept { return maxHP_; }
    std::int32_t MaxMP() const noexcept { return maxMP_; }
    std::int32_t MaxSP() const noexcept { return maxSP_; }
    float HPAmount() const noexcept { return static_cast<float>(hp_) / static_cast<float>(maxHP_); }
    float MPAmount() const noexcept { return static_cast<float>(mp_) / static_cast<float>(maxMP_); }
    float SPAmount() const noexcept { return static_cast<float>(sp_) / static_cast<float>(maxSP_); }
    std::int32_t Level() const noexcept { return level_; }
    std::int64_t Exp() const noexcept { return exp_; }
    std::int32_t Money() const noexcept { return money_; }
    std::int32_t InventorySize() const noexcept { return inventorySize_; }
    // A number for free use by a game.
    std::int32_t Dummy(int index) const { return dummies_.at(index); }
    void SetDummy(int index, std::int32_t value) { dummies_.at(index) = value; }

    // The speed per second, including the rate.
    float MoveSpeedSEC() const noexcept { return moveSpeedSEC_ * fastMoveRate_; }
    float FastMoveRate() const noexcept { return fastMoveRate_; }
    float FastCastRate() const noexcept { return fastCastRate_; }
    float FastActionRate() const noexcept { return fastActionRate_; }
    float TurnSpeedSEC() const noexcept { return turnSpeedSEC_; }
    void SetTurnSpeedSEC(float speed) noexcept { turnSpeedSEC_ = speed; }

    // The unit that this one attacks. 0 if there is none.
    std::uint32_t CurrentTarget() const noexcept { return currentTarget_; }
    void SetCurrentTarget(std::uint32_t target) noexcept { currentTarget_ = target; }
    // The height of the ground below the unit on the server.
    float LayerUpward() const noexcept { return layerUpward_; }
    void SetLayerUpward(float upward) noexcept { layerUpward_ = upward; }

    Value GetEnvironmentVar(const Text& key) const { return environmentVars_.Get(key); }
    const HashMap<Text, Value>& EnvironmentVars() const noexcept { return environmentVars_; }

    // ---- Its body

    float BodyBlockSize() const override { return bodySize_; }
    float BodyHitSize() const noexcept { return bodyHitSize_; }
    float BodyHeight() const override { return info_->BodyHeight; }
    float PickRange() const noexcept { return pickRange_; }
    // The body that attacks have to touch.
    Geometry::VoxelCylinder VoxelHitBody() const { return {Position(), bodyHitSize_, BodyHeight()}; }
    // Both ignore a size of 0.
    void SetBodyHitSize(float size) noexcept;
    void SetBodySize(float size) noexcept;

    bool IsActive() const noexcept { return hp_ > 0; }
    bool TouchObj() const override;
    bool TouchMap() const override { return touchMap_; }
    bool IsStaticBlock() const override;
    const IZoneShape* ZoneShape() const override { return zoneShape_.Get(); }

    // ---- Its place, which is known from OnCreated on

    Vector3 Position() const override { return localPos_->Position(); }
    Vector3 RemotePos() const noexcept { return position_; }
    // The direction on the server. Direction() turns towards it.
    float ServerDirection() const noexcept { return directionChange_; }
    bool IsTurning() const noexcept { return directionChange_ != direction_; }
    bool IsInAir() const { return localPos_->IsInAir(); }
    ILayerUnitPosition& LocalPos() const noexcept { return *localPos_; }
    // Sets both places, that on the server and that where the unit is shown.
    void ForceSyncPos(const Vector3& pos) override;
    // A building turns at once, any other unit step by step.
    void InternalFaceTo(float direction) override;
    void SetDirection(float direction, bool smooth) noexcept;

    // Whether the unit has jumped or was thrown up, and has not landed yet.
    bool IsFallingDown() const noexcept { return isFallingDown_; }
    void EndFallingDown() noexcept { isFallingDown_ = false; }
    // Null if the unit has no such component.
    Ref<ZeroGravityFlyComponent> ZeroGravityFly();
    bool IsZeroGravityFly();

    // ---- What it does

    UnitActionStatus CurrentState() const noexcept { return state_; }
    // The state on the server, which may be ahead of this one.
    UnitActionStatus RemoteStatus() const noexcept { return remoteState_; }
    const Text& CurrentSubState() const noexcept { return subState_; }

    // The share of the time after death that has passed, 0..1. 0 if the unit has not died, or leaves at once.
    float GetDeadTimeCD() const noexcept { return deadTime_ ? deadTime_->Amount() : 0; }
    // What the unit is picking up. Null if it is not picking up anything.
    using PickTime = TimeExpire<Ref<UnitStartPickObjectEvent>>;
    const PickTime* PickEvent() const noexcept { return pickEvent_ ? &*pickEvent_ : nullptr; }

    // States that buffs give the unit.
    bool IsNoneBlock() const { return IsTimeLineEnable(0); }
    bool IsStun() const { return IsTimeLineEnable(1); }
    bool IsVisible() const { return !IsTimeLineEnable(2); }
    bool IsInvincible() const { return IsTimeLineEnable(3); }
    bool IsSilent() const { return IsTimeLineEnable(4); }
    // These states by number, and others that a game adds.
    bool IsTimeLineEnable(int index) const;
    // Appends all of them to the list.
    void GetMultiTimeLineStatus(std::vector<bool>& list) const;

    // ---- Skills, in the order in which the unit got them

    const std::vector<Ref<SkillState>>& Skills() const noexcept { return skills_; }
    // Null if the unit does not have the skill.
    Ref<SkillState> GetSkillState(std::int32_t skillID) const;
    Ref<SkillState> GetSkillStateByIndex(std::int32_t skillIndex) const;
    // The normal attack. 0 if there is none.
    std::int32_t BaseSkillID() const noexcept { return baseSkillID_; }
    void SetBaseSkillID(std::int32_t skillID) noexcept { baseSkillID_ = skillID; }
    float GetSkillAttackRange(const SkillTemplate& skill) const;
    // The skill that is being played. Null if there is none.
    const Ref<UnitSkillAction>& CurrentSkillAction() const noexcept { return skillAction_; }

    // The skill that the unit is preparing. Null if there is none.
    using ChantTime = TimeExpire<Ref<SkillTemplate>>;
    const ChantTime* ChantingSkill() const noexcept { return chanting_ ? &*chanting_ : nullptr; }

    // ---- Buffs and auras

    const BuffMap& Buffs() const noexcept { return buffs_; }
    // Null if there is none. The sender 0 finds the first buff with this id.
    Ref<BuffState> GetBuff(std::int32_t buffID, std::uint32_t senderID = 0) const {
        return buffs_.Get(buffID, senderID);
    }
    // By the ids of their templates.
    const HashMap<std::int32_t, AuraState>& Auras() const noexcept { return auras_; }

    // ---- Events

    // With the new state, and the message that has caused it or null.
    Event<LayerUnit&, UnitActionStatus, const Ref<ObjectNotify>&> OnActionChanged;
    Event<LayerUnit&, const Text&> OnSubActionChanged;
    // With the old and the new value.
    Event<LayerUnit&, std::int32_t, std::int32_t> OnHPChanged, OnMPChanged, OnMaxHPChanged, OnMaxMPChanged,
        OnMoneyChanged;
    // The server has sent a speed or a rate.
    Event<LayerUnit&> OnSpeedChanged;
    Event<LayerUnit&, const Ref<IUnitVisibleData>&> OnVisibleChanged;
    Event<LayerUnit&, const Ref<UnitDamageEvent>&> OnDamage;
    Event<LayerUnit&, const PickTime&> OnStartPickObject;
    Event<LayerUnit&, const Ref<UnitStopPickObjectEvent>&> OnStopPickObject;
    Event<LayerUnit&, const Text& /* message */> OnScriptCommand;
    Event<LayerUnit&, const Text& /* key */, const Value&> OnEnvironmentVarChanged;
    // The unit has other skills, or other skills may be used.
    Event<LayerUnit&> OnSkillChanged;
    Event<LayerUnit&, const Ref<SkillState>&, const Ref<UnitChantSkillEvent>&> OnChantSkill;
    Event<LayerUnit&, const Ref<SkillState>&, const Ref<UnitLaunchSkillEvent>&> OnLaunchSkill;
    // The first is raised when the server has changed the action, the second when an action has begun here.
    Event<LayerUnit&, const Ref<SkillState>&, std::uint8_t> OnSkillActionChanged;
    Event<LayerUnit&, UnitSkillAction&> OnSkillActionStart;
    Event<LayerUnit&, const Ref<BuffState>&> OnBuffAdded, OnBuffChanged, OnBuffRemoved;
    void clearEvents();

    // ---- What the zone calls

    void OnCreated() override;
    void OnAdded() override;
    // The server repeats everything that it knows of the unit.
    virtual void DoSyncInfo(const SyncUnitInfo& syn);
    void DoEvent(const Ref<ObjectNotify>& e) override;
    void SyncPos(const UnitSyncPos& pos) override;
    void UpdateAI() override;
    void Update() override;

    // ---- For the parts of the unit

    void invokeSkillActionStart(UnitSkillAction& action) { OnSkillActionStart(*this, action); }

protected:
    void Disposing() override;

    // ---- States. A change raises its event once, in the next UpdateState.

    void ForceSyncCurrentState(UnitActionStatus state, const Text& subState);
    // Raises the event at once.
    void PreSetCurrentMainState(UnitActionStatus state, const Ref<ObjectNotify>& cause = nullptr);
    void SetCurrentMainState(UnitActionStatus state) noexcept;
    void SetCurrentSubState(const Text& subState);
    void UpdateState(const Ref<ObjectNotify>& cause);
    // Take over the states that the message contains.
    void SyncCurrentState(const UnitSyncPos& pos);
    void SyncCurrentSubState(const UnitSyncPos& pos);
    // The state on the server. AdoptRemoteState makes it the state here, too.
    void MergeRemoteState(const UnitSyncPos& pos);
    void SetRemoteState(std::uint8_t state, const Text& subState);
    void AdoptRemoteState() { ForceSyncCurrentState(remoteState_, remoteSubState_); }

    // ---- Places

    virtual void SyncState(const UnitSyncPos& pos);
    virtual void UpdatePos(std::int32_t intervalMS);
    // Whether the unit is shown at another place than on the server.
    bool IsNeedFixPos() const;
    // False for a speed of 0, which does nothing. A gravity of 0 stands for the gravity of the zone.
    bool StartFly(float speedZ, float gravity);

    // ---- Messages

    virtual void DoSyncFields(const Ref<UnitFieldChangedEvent>& e);
    void DoForceSyncFaceEvent(const Ref<ObjectForceSyncFaceEvent>& e) override;
    void DoForceSyncPosEvent(const Ref<ObjectForceSyncPosEvent>& e) override;
    virtual void DoUnitForceSyncPosEvent(const Ref<UnitForceSyncPosEvent>& e);
    virtual void DoForceSyncStateEvent(const Ref<UnitForceSyncStateEvent>& e);
    virtual void DoSyncUnitVarEvent(const Ref<PlayerSyncEnvironmentVarEvent>& e);
    virtual void DoPlayerScriptCommandEvent(const Ref<PlayerScriptCommandEvent>& e);
    virtual void DoUnitVisibleChangedEvent(const Ref<UnitVisibleChangedEvent>& e);
    virtual void DoComponentFieldChangeEvent(const Ref<ComponentFieldChangeEvent>& e);
    virtual void DoMultiTimeLine(const Ref<UnitSyncMultiTimeLine>& e);
    virtual void DoHit(const Ref<UnitHitEvent>& e);
    virtual void DoDamage(const Ref<UnitDamageEvent>& e);
    virtual void DoDead(const Ref<UnitDeadEvent>& e);
    virtual void DoJump(const Ref<UnitJumpEvent>& e);
    virtual void DoStartPick(const Ref<UnitStartPickObjectEvent>& pick);
    virtual void DoStopPick(const Ref<UnitStopPickObjectEvent>& pick);

    virtual void DoSkillChanged(const Ref<PlayerSkillChangedEvent>& e);
    virtual void DoSkillAdded(const Ref<PlayerSkillAddedEvent>& e);
    virtual void DoSkillRemoved(const Ref<PlayerSkillRemovedEvent>& e);
    virtual void DoPlayerSkillActiveChangedEvent(const Ref<PlayerSkillActiveChangedEvent>& e);
    virtual void DoSkillCDChanged(const Ref<PlayerCDEvent>& e);
    virtual void DoPlayerSkillTimeChangedEvent(const Ref<PlayerSkillTimeChangedEvent>& e);
    virtual void DoPlayerSkillStopEvent(const Ref<PlayerSkillStopEvent>& e);
    virtual void DoUnitChantSkillEvent(const Ref<UnitChantSkillEvent>& e);
    virtual void DoLaunchSkill(const Ref<UnitLaunchSkillEvent>& me);
    virtual void DoChangeAction(const Ref<UnitSkillActionChangeEvent>& e);

    virtual void DoLaunchBuff(const Ref<UnitLaunchBuffEvent>& e);
    virtual void DoStopBuff(const Ref<UnitStopBuffEvent>& e);
    virtual void DoSyncBuff(const Ref<UnitSyncBuffEvent>& e);
    virtual void DoLaunchAura(const Ref<UnitLaunchAuraEvent>& e);
    virtual void DoStopAura(const Ref<UnitStopAuraEvent>& e);

    // ---- Skills

    // Sets the skills of the template. A unit without a UnitSkillAbility keeps its skills.
    virtual void ResetSkills();
    void InitSkills(const Ref<SkillTemplate>& baseSkill, const ArrayList<Ref<SkillTemplate>>& skills);
    void SyncSkillStatus(const Ref<ArrayND<ClientStruct_UnitSkillStatus, 1>>& skills);
    virtual Ref<UnitSkillAction> CreateSkillAction(const Ref<SkillState>& skill);
    virtual void updateSkillAction(std::int32_t intervalMS);
    void clearSkillAction();

    // ---- Buffs

    void SyncBuffStatus(const Ref<ArrayND<ClientStruct_UnitBuffStatus, 1>>& buffs);
    void SyncAuraStatus(const Ref<ArrayND<ClientStruct_UnitAuraStatus, 1>>& auras);

private:
    // The common part of the first message about the unit and of later ones.
    void SyncBody(const SyncUnitInfo& syn);
    void Turn(std::int32_t intervalMS);
    bool IsMovedByServer() const;

    // Adds a skill at the end. A skill with the same id is removed.
    const Ref<SkillState>& PutSkill(const Ref<SkillTemplate>& skill);
    bool TakeSkill(std::int32_t skillID);
    void ClearSkills();
    void TryAddBuff(const ClientStruct_UnitBuffStatus& buff);
    void TryAddAura(const ClientStruct_UnitAuraStatus& aura);
    void UpdateBuffs(std::int32_t intervalMS);

    const Ref<UnitInfo> info_;
    const Ref<SyncUnitInfo> syncInfo_;
    Ref<Object> eventSender_;
    Text displayName_;

    std::int32_t hp_ = 0, mp_ = 0, sp_ = 0;
    std::int32_t maxHP_ = 0, maxMP_ = 0, maxSP_ = 0;
    std::int64_t exp_ = 0;
    std::int32_t level_ = 0;
    std::int32_t money_ = 0;
    std::int32_t inventorySize_ = 0;
    std::array<std::int32_t, 8> dummies_{};
    float fastCastRate_ = 0, fastActionRate_ = 0;
    float bodySize_, bodyHitSize_, pickRange_;
    Ref<IZoneShape> zoneShape_;
    std::uint32_t currentTarget_ = 0;
    bool touchObj_ = false, touchMap_ = false, staticBlockable_ = false;
    HashMap<Text, Value> environmentVars_;

    Text subState_, remoteSubState_;
    std::optional<TimeExpire<>> deadTime_;
    std::optional<PickTime> pickEvent_;
    Ref<UnitSyncMultiTimeLine> timeLines_;

    std::vector<Ref<SkillState>> skills_;
    std::int32_t baseSkillID_ = 0;
    Ref<SkillState> lastLaunchSkill_;
    Ref<UnitSkillAction> skillAction_;
    std::optional<ChantTime> chanting_;

    BuffMap buffs_;
    HashMap<std::int32_t, AuraState> auras_;
};

}  // namespace Varnis::Game3D::Slave::Layer

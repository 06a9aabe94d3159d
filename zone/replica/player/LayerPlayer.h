#pragma once

#include <functional>
#include <optional>
#include <utility>
#include <vector>

#include "zone/messages/PlayerNotifies.schema.h"
#include "zone/messages/UnitActions.schema.h"
#include "zone/replica/LayerZone.h"
#include "zone/replica/player/MoveBlockResult.h"
#include "zone/replica/player/PlayerAgents.h"
#include "zone/replica/player/PlayerItems.h"
#include "zone/replica/player/SkillDash.h"
#include "zone/replica/units/LayerUnit.h"

namespace Varnis::Game3D::Slave::Layer {

// The unit that this client controls.
//
// In SyncMode::MoveByClient_PreSkillByClient the player moves here first: a step, a turn or a jump shows in
// the frame of its input, and the server is told the result. A skill that the player can use also begins at
// once, and is taken back if the server refuses it. While the player is stunned or thrown about, only the
// server moves him, and it may move him back at any time. In guard mode, and in SyncMode::ForceByServer, the
// server does everything, as with all other units.
//
//     player.SendUnitAxisAngle(angle, 1, angle);    // in each frame in which the stick is pushed
//     player.SendUnitAxisAngle(angle, 0, angle);    // once, to stand still
class LayerPlayer : public LayerUnit {
public:
    LayerPlayer(const Ref<UnitInfo>& unit, Ref<LockActorEvent> info, LayerZone& parent,
                std::string_view className = "LayerPlayer");

    // The message with which the server has added the player.
    const Ref<LockActorEvent>& LoginData() const noexcept { return loginData_; }
    // Whether the server decides what the player does. Then he has no agents.
    bool IsGuard() const noexcept { return isGuard_; }
    // Whether the player is moved here first.
    bool IsClientControlMove() const;
    // Whether the present state lets the player walk, and turn.
    virtual bool IsCanControlMove() const;
    virtual bool IsCanControlFaceTo() const;

    PlayerAgents& Agents() noexcept { return agents_; }
    const PlayerItems& Items() const noexcept { return items_; }
    // The unit that the server makes the player look at in guard mode. 0 if there is none.
    std::uint32_t TargetUnitID() const { return focusTarget_ ? focusTarget_->targetUnitID : 0; }
    // What the server has told of it last. May be null.
    const Ref<PlayerFocuseTargetEvent>& LastFocusTarget() const noexcept { return focusTarget_; }

    // Sent with each skill. If true, a skill without a target is aimed at CurrentTarget.
    bool IsSkillAutoFocusTarget = false;

    // The player looks at another object in guard mode. Null if that object is not here.
    Event<LayerPlayer&, const Ref<LayerZoneObject>&, CastTarget> OnGuardFocusTarget;
    // The player wants to use a skill.
    Event<LayerPlayer&, const Ref<UnitLaunchSkillRequest>&> OnUnitLaunchSkill;

    // ---- What the player wants

    void SendAction(const Ref<ObjectAction>& act);
    // The handler gets null if no answer came in time, or one of another class.
    template <class TRsp>
    void SendActorRequest(const Ref<ActorRequest>& req, std::function<void(const Ref<TRsp>&)> handler,
                          std::int32_t timeOutMS) {
        if (!handler) return Parent().SendRequest(req, nullptr, timeOutMS);
        const auto answer = [handler = std::move(handler)](const LayerZone::Request& request) {
            handler(request.ResponseMessage().template As<TRsp>());
        };
        Parent().SendRequest(req, answer, timeOutMS);
    }

    // Tells the server that the player sees the zone. Only the first call has an effect.
    void SendReady();

    // The direction of the stick, how far it is pushed, and the direction in which the player is to look.
    // Both functions count for the next frame only; with a distance of 0 the player stands still. The second
    // one is for players that can fly.
    void SendUnitAxisAngle(float angle, float distance, float faceto);
    void SendUnit3DAxisAngle(float angle, float distance, float faceto, float zspeed, float xyspeed);
    // For a game that moves the player itself. False if the player cannot be moved from here.
    bool SendUpdatePos(const Vector3& pos, float direction, UnitActionStatus st, const Text& subst);
    void SendUnitStopMove();
    // Jumps if the player stands on the ground, as high as he can. `zspeed` and `gravity` may only make the
    // jump lower.
    void SendJump(float direction, float moveSpeed, float zspeed = NAN, float gravity = NAN);
    void SendUnitFaceTo(float direction);
    void SendUnitFaceTo(float wx, float wy);
    void SendCustomAction(const Text& custom_substate);
    void SendSetSubState(const Text& substate);

    // ---- Skills. The callback gets null if the player does not have the skill, and if no answer came.

    using LaunchCallback = std::function<void(const Ref<UnitLaunchSkillResponse>&)>;

    void SendUnitLaunchSkill(const Ref<UnitLaunchSkillRequest>& launch, LaunchCallback callback = nullptr);
    // Aims at a unit, or at a place.
    void SendUnitLaunchSkill(std::int32_t skillID, std::uint32_t targetObjectID);
    void SendUnitLaunchSkill(std::int32_t skillID, std::optional<Vector3> spellTargetPos = {});
    void SendUnitLaunchNormalAttack(std::optional<Vector3> spellTargetPos = {}) {
        SendUnitLaunchSkill(BaseSkillID(), spellTargetPos);
    }
    // Use the skill at this index of Skills(), and return it. Null, and nothing is sent, if there is none.
    Ref<SkillState> SendUnitLaunchSkillByIndex(std::int32_t skillIndex, const LayerZoneObject& target);
    Ref<SkillState> SendUnitLaunchSkillByIndex(std::int32_t skillIndex,
                                               std::optional<Vector3> spellTargetPos = {});
    // The first unit in the fan of the skill. If there is none, the nearest unit within its range, and
    // `directionChange` tells that the player has to turn. Null if there is no such unit.
    virtual LayerUnit* PreGetSkillAttackableFirstTarget(const SkillTemplate& skill,
                                                        bool& directionChange) const;

    // ---- Things and other units

    void SendUnitGuard(bool automatic, const Text& reason = nullptr);
    void SendUnitAttackMoveTo(const Vector3& target, bool attack);
    void SendUnitFocuseTarget(std::uint32_t targetID);
    // Turns guard mode on if the target is not 0, and off otherwise.
    void SendUnitFolloweTarget(std::uint32_t targetID, bool attack, float minD, float maxD, float tpD,
                               std::int32_t slot);
    void SendUnitUseItem(std::int32_t index, std::int32_t count = 1);
    // Uses one item of this slot, and returns the slot. Null, and nothing is sent, if there is none.
    const PlayerItems::ItemSlot* SendUnitUseItemByIndex(std::int32_t itemIndex);
    void SendUnitPickObject(std::uint32_t pickableID);
    void SendUnitStopPick(const Text& reason);
    // Does nothing if the player does not have this buff.
    void SendCancelBuff(std::int32_t buffID);

    // ---- Moves that show at once

    void PreFaceTo(float direction) { SetDirection(direction, false); }
    // Does nothing if `target` is the player's own place.
    void PreFaceTo(const Vector2& target);
    void PreTurn(float add) { PreFaceTo(Direction() + add); }
    void PreTurnTo(const Vector2& target, float turnSpeedSEC, std::int32_t intervalMS);
    // Ignores obstacles.
    virtual void PreSetPos(const Vector3& pos) { LocalPos().SetPos(pos); }

    // Moves the player by one step. He slides along walls and around units; only an obstacle straight ahead
    // stops him.
    virtual Helper::MoveBlockResult PreBlockMove(const Vector2& offset);
    // Moves towards a place, but not beyond it.
    virtual Helper::MoveBlockResult PreMoveTo(const Vector2& target, float speedSEC, std::int32_t intervalMS);
    virtual Helper::MoveBlockResult PreMoveTo(float angle, float speedSEC, std::int32_t intervalMS);
    // Ignores other units.
    virtual Helper::MoveBlockResult PreJumpTo(float angle, float speedSEC, std::int32_t intervalMS);
    // Pushes the player towards a place. He stops a little before it.
    virtual Helper::MoveResult PreMoveImpactTo(const Vector2& target, float speedSEC,
                                               std::int32_t intervalMS);
    virtual Helper::MoveResult MoveImpactInternal(float angle, float distance);
    // Moves the player out of units that overlap him. False if there are none.
    virtual bool PreElasticOtherObjects();

    // Begins a dash and ends the former one. The dash also ends with the action of the skill.
    virtual SkillDash& PreSkillMove(const Ref<StartMove>& move);
    using LayerUnit::StartFly;
    // Null if there is no dash.
    SkillDash* CurrentDash() const noexcept { return dash_.get(); }
    void StopDash() noexcept { dash_ = nullptr; }

    // ---- What the zone calls

    bool TouchObj() const override;
    void OnCreated() override;
    void OnAdded() override;
    void DoEvent(const Ref<ObjectNotify>& e) override;
    void SyncPos(const UnitSyncPos& pos) override;
    void UpdateAI() override;
    void Update() override;

protected:
    void Disposing() override;

    virtual void PreAxisMove(const UnitAxisAction& axis, std::int32_t intervalMS);
    // False if the player does not fly.
    virtual bool PreAxisZeroGravity(const UnitAxisAction& axis, std::int32_t intervalMS);
    virtual void PreElasticOtherObject(const LayerUnit& other);
    // Moves the player to the border of something that his step from `from` has run into. False if there is
    // no way past it.
    virtual bool TryMoveToObjectBorder(const Helper::ILayerZoneEntity& touched, const Vector3& from,
                                       const Vector2& offset);

    void SyncState(const UnitSyncPos& st) override;
    void UpdatePos(std::int32_t intervalMS) override;
    void DoUnitForceSyncPosEvent(const Ref<UnitForceSyncPosEvent>& e) override;
    void DoForceSyncStateEvent(const Ref<UnitForceSyncStateEvent>& e) override;
    void DoJump(const Ref<UnitJumpEvent>& e) override;
    void DoStopPick(const Ref<UnitStopPickObjectEvent>& pick) override;
    void DoLaunchSkill(const Ref<UnitLaunchSkillEvent>& me) override;
    void DoPlayerSkillStopEvent(const Ref<PlayerSkillStopEvent>& e) override;
    Ref<UnitSkillAction> CreateSkillAction(const Ref<SkillState>& skill) override;

private:
    ILayerPlayerPosition& PlayerPos() const { return static_cast<ILayerPlayerPosition&>(LocalPos()); }
    template <class Action>
    Ref<Action> NewAction() const;
    void SetAxis(const Ref<UnitAxisAction>& axis, float angle, float distance, float faceto);
    void DropInput();

    // Each does a part of a step. False if the step ends there.
    bool StepOverGround(const Vector2& offset, Helper::MoveBlockResult& result);
    bool StepAroundUnits(const Vector3& from, const Vector2& offset, Helper::MoveBlockResult& result);
    template <class Find>
    bool SlidePast(const Vector3& from, const Vector2& offset, Helper::MoveBlockResult& result, Find find);

    // `axis` and `newPos` are the player's input for this frame; both may be null.
    void MoveByClient(const Ref<UnitAxisAction>& axis, const Ref<UnitUpdatePosAction>& newPos,
                      std::int32_t intervalMS);
    // With the stick pushed, and without.
    void Push(const Ref<UnitAxisAction>& axis, std::int32_t intervalMS);
    void Rest(const UnitAxisAction* axis, const UnitUpdatePosAction* newPos, std::int32_t intervalMS);
    // Sets the state to standing or, in the air, to jumping.
    void Stand();
    // Tells the server the player's place, unless it is the same as last time.
    void TellPlace(const Text& subState);
    // Whether only the server moves the player at the moment, although he is normally moved here.
    bool IsLedByServer() const;
    UnitUpdatePosAction PosAction(const Vector3& pos, float direction, UnitActionStatus st) const;
    // Begins a skill before the server does. Null if the skill has to wait for the server.
    Ref<UnitLaunchSkillEvent> PreLaunch(const UnitLaunchSkillRequest& launch, const Ref<SkillState>& skill);
    void TakeBackLaunch(const Ref<UnitLaunchSkillEvent>& launch);
    // Whether the skill was used here, but not yet on the server.
    bool IsAhead(const Ref<SkillState>& skill) const;
    // Ends the skill here if the server no longer plays one.
    void StopSkillWithServer();

    void DoGuard(const Ref<PlayerGuardEvent>& e);
    void DoFocuseTarget(const Ref<PlayerFocuseTargetEvent>& e);
    void DoSyncItem(const Ref<UnitSyncInventoryItemEvent>& e);
    void DoUseItem(const Ref<UnitUseItemEvent>& e);

    const Ref<LockActorEvent> loginData_;
    PlayerAgents agents_{*this};
    PlayerItems items_;
    Ref<PlayerFocuseTargetEvent> focusTarget_;
    bool isGuard_ = false;
    bool isReady_ = false;
    // The mode that the server has been told.
    SyncMode syncMode_;

    // The input for the next frame. At most one of the two is set.
    Ref<UnitAxisAction> axis_;
    Ref<UnitUpdatePosAction> newPos_;
    Ref<UnitUpdatePosAction> lastSentPos_;
    std::unique_ptr<SkillDash> dash_;
    // Skills that were used here but not yet on the server, and how far they had cooled down before.
    struct EarlyLaunch {
        Ref<UnitLaunchSkillEvent> launch;
        Ref<SkillState> skill;
        std::int32_t passTimeMS;
    };
    std::vector<EarlyLaunch> early_;
};

}  // namespace Varnis::Game3D::Slave::Layer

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
// In SyncMode::MoveByClient_PreSkillByClient it moves here first: a step, a turn and a jump show in the frame
// of their input, and the server hears where that led. A skill that he can use begins at once, too, and is
// taken back when the server refuses it. Whoever is stunned or thrown about is moved by the server alone,
// which may also put the player back at any time. In guard mode, and in SyncMode::ForceByServer, the server
// does everything, as with all other units.
//
//     player.SendUnitAxisAngle(angle, 1, angle);    // in each frame in which the stick is pushed
//     player.SendUnitAxisAngle(angle, 0, angle);    // once, to stand still
class LayerPlayer : public LayerUnit {
public:
    LayerPlayer(const Ref<UnitInfo>& unit, Ref<LockActorEvent> info, LayerZone& parent);

    // What the server told of the player when he came.
    const Ref<LockActorEvent>& LoginData() const noexcept { return loginData_; }
    // The server decides what he does; his agents are gone.
    bool IsGuard() const noexcept { return isGuard_; }
    // The player is moved here first.
    bool IsClientControlMove() const;
    // What he is doing lets him walk, and turn.
    virtual bool IsCanControlMove() const;
    virtual bool IsCanControlFaceTo() const;

    PlayerAgents& Agents() noexcept { return agents_; }
    const PlayerItems& Items() const noexcept { return items_; }
    // Whom the server has him look at in guard mode; 0 for nobody.
    std::uint32_t TargetUnitID() const { return focusTarget_ ? focusTarget_->targetUnitID : 0; }

    // Goes with each skill: it looks for a target by itself.
    bool IsSkillAutoFocusTarget = false;

    // He looks at somebody else. Null for nobody who is here.
    Event<LayerPlayer&, const Ref<LayerZoneObject>&, CastTarget> OnGuardFocusTarget;
    // He wants to use a skill.
    Event<LayerPlayer&, const Ref<UnitLaunchSkillRequest>&> OnUnitLaunchSkill;

    // ---- What the player wants

    void SendAction(const Ref<ObjectAction>& act);
    // The handler gets null when no answer came in time, or one of another class.
    template <class TRsp>
    void SendActorRequest(const Ref<ActorRequest>& req, std::function<void(const Ref<TRsp>&)> handler,
                          std::int32_t timeOutMS) {
        if (!handler) return Parent().SendRequest(req, nullptr, timeOutMS);
        const auto answer = [handler = std::move(handler)](const LayerZone::Request& request) {
            handler(request.ResponseMessage().template As<TRsp>());
        };
        Parent().SendRequest(req, answer, timeOutMS);
    }

    // He sees the zone. Only the first call counts.
    void SendReady();

    // Where the stick points, and where he is to look. It counts for the next frame; a distance of 0 stands
    // still. The second form flies, for those who can.
    void SendUnitAxisAngle(float angle, float distance, float faceto);
    void SendUnit3DAxisAngle(float angle, float distance, float faceto, float zspeed, float xyspeed);
    // Or the game moves him itself. False when he cannot be moved from here.
    bool SendUpdatePos(const Vector3& pos, float direction, UnitActionStatus st, const Text& subst);
    void SendUnitStopMove();
    // From the ground, as high as he can, unless the last two say less.
    void SendJump(float direction, float moveSpeed, float zspeed = NAN, float gravity = NAN);
    void SendUnitFaceTo(float direction);
    void SendUnitFaceTo(float wx, float wy);
    void SendCustomAction(const Text& custom_substate);
    void SendSetSubState(const Text& substate);

    // ---- Skills. The callback gets null for a skill that he does not have, and when no answer came.

    using LaunchCallback = std::function<void(const Ref<UnitLaunchSkillResponse>&)>;

    void SendUnitLaunchSkill(const Ref<UnitLaunchSkillRequest>& launch, LaunchCallback callback = nullptr);
    // At somebody, or at a place.
    void SendUnitLaunchSkill(std::int32_t skillID, std::uint32_t targetObjectID);
    void SendUnitLaunchSkill(std::int32_t skillID, std::optional<Vector3> spellTargetPos = {});
    void SendUnitLaunchNormalAttack(std::optional<Vector3> spellTargetPos = {}) {
        SendUnitLaunchSkill(BaseSkillID(), spellTargetPos);
    }
    // Whom a skill would hit first: the first one in its fan. Otherwise the nearest that it reaches, and then
    // he has to turn. Null for nobody.
    virtual LayerUnit* PreGetSkillAttackableFirstTarget(const SkillTemplate& skill,
                                                        bool& directionChange) const;

    // ---- Things and other units

    void SendUnitGuard(bool automatic, const Text& reason = nullptr);
    void SendUnitAttackMoveTo(const Vector3& target, bool attack);
    void SendUnitFocuseTarget(std::uint32_t targetID);
    // In guard mode, for a target that is not 0.
    void SendUnitFolloweTarget(std::uint32_t targetID, bool attack, float minD, float maxD, float tpD,
                               std::int32_t slot);
    void SendUnitUseItem(std::int32_t index, std::int32_t count = 1);
    void SendUnitPickObject(std::uint32_t pickableID);
    void SendUnitStopPick(const Text& reason);
    // Only one that he has.
    void SendCancelBuff(std::int32_t buffID);

    // ---- Moves that show at once

    void PreFaceTo(float direction) { SetDirection(direction, false); }
    // His own place changes nothing.
    void PreFaceTo(const Vector2& target);
    void PreTurnTo(const Vector2& target, float turnSpeedSEC, std::int32_t intervalMS);
    // Whatever is in the way.
    virtual void PreSetPos(const Vector3& pos) { LocalPos().SetPos(pos); }

    // Steps. He slides along walls and around others; only what is straight ahead stops him.
    virtual Helper::MoveBlockResult PreBlockMove(const Vector2& offset);
    // Towards a place, and not beyond it.
    virtual Helper::MoveBlockResult PreMoveTo(const Vector2& target, float speedSEC, std::int32_t intervalMS);
    virtual Helper::MoveBlockResult PreMoveTo(float angle, float speedSEC, std::int32_t intervalMS);
    // Over others.
    virtual Helper::MoveBlockResult PreJumpTo(float angle, float speedSEC, std::int32_t intervalMS);
    // Pushed towards a place, which he never quite reaches.
    virtual Helper::MoveResult PreMoveImpactTo(const Vector2& target, float speedSEC,
                                               std::int32_t intervalMS);
    virtual Helper::MoveResult MoveImpactInternal(float angle, float distance);
    // Out of the units in which he stands. False when there are none.
    virtual bool PreElasticOtherObjects();

    // Begins a dash, which takes the place of the one before. The end of an action ends it, too.
    virtual SkillDash& PreSkillMove(const Ref<StartMove>& move);
    using LayerUnit::StartFly;
    // Null when there is none.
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
    // False for who does not fly.
    virtual bool PreAxisZeroGravity(const UnitAxisAction& axis, std::int32_t intervalMS);
    virtual void PreElasticOtherObject(const LayerUnit& other);
    // Puts him beside something that his step from there has run into. False when there is no way past it.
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

    // A part of a step each. False when it ends there.
    bool StepOverGround(const Vector2& offset, Helper::MoveBlockResult& result);
    bool StepAroundUnits(const Vector3& from, const Vector2& offset, Helper::MoveBlockResult& result);
    template <class Find>
    bool SlidePast(const Vector3& from, const Vector2& offset, Helper::MoveBlockResult& result, Find find);

    // With what he wants in this frame; both may be null.
    void MoveByClient(const Ref<UnitAxisAction>& axis, const Ref<UnitUpdatePosAction>& newPos,
                      std::int32_t intervalMS);
    // With the stick, and without.
    void Push(const Ref<UnitAxisAction>& axis, std::int32_t intervalMS);
    void Rest(const UnitAxisAction* axis, const UnitUpdatePosAction* newPos, std::int32_t intervalMS);
    // Does nothing more, but fall.
    void Stand();
    // When it is news for the server.
    void TellPlace(const Text& subState);
    // He is moved by the server for now, although he moves here otherwise.
    bool IsLedByServer() const;
    UnitUpdatePosAction PosAction(const Vector3& pos, float direction, UnitActionStatus st) const;
    // Begins a skill before the server does. Null when he has to wait for it.
    Ref<UnitLaunchSkillEvent> PreLaunch(const UnitLaunchSkillRequest& launch, const Ref<SkillState>& skill);
    void TakeBackLaunch(const Ref<UnitLaunchSkillEvent>& launch);
    // He has used it, and the server does not know yet.
    bool IsAhead(const Ref<SkillState>& skill) const;
    // The server no longer plays a skill.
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
    // What the server knows of.
    SyncMode syncMode_;

    // For the next frame: at most one of the two.
    Ref<UnitAxisAction> axis_;
    Ref<UnitUpdatePosAction> newPos_;
    Ref<UnitUpdatePosAction> lastSentPos_;
    std::unique_ptr<SkillDash> dash_;
    // Skills that he has used here and not yet on the server, and how long they had cooled down before.
    struct EarlyLaunch {
        Ref<UnitLaunchSkillEvent> launch;
        Ref<SkillState> skill;
        std::int32_t passTimeMS;
    };
    std::vector<EarlyLaunch> early_;
};

}  // namespace Varnis::Game3D::Slave::Layer

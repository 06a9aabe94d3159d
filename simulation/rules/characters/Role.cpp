#include "platform/lockstep/physics/Physics3D.h"
#include "simulation/model/Bots.schema.h"
#include "simulation/model/frame/ObstacleHooks.h"
#include "simulation/rules/characters/CharacterParts.h"
#include "simulation/rules/characters/RoleRules.h"
#include "simulation/rules/match/GTaskRules.h"

namespace Simulation {

void RoleRules::Initialize(Frame& frame, Lockstep::EntityRef entity, Role& role) {
    role.EntityRef = entity;
    role.PlayerRef = NoPlayer;
    role.queryHits = frame.Heap().AllocateList<Lockstep::Hit3D>(8);
    role.lastQueryHits = frame.Heap().AllocateList<Lockstep::Hit3D>(8);
    const RoleShapeConfig& shapes = ConfigOf(frame, role).shapeConfig;
    role.roleShapeData = {.bodyHitDown = shapes.bodyHitDown,
                          .bodyNormal = shapes.bodyNormal,
                          .kccHitDown = shapes.kccHitDown,
                          .kccNormal = shapes.kccNormal};
    MKcc& controller = ControllerOf(frame, role);
    KccRules::Init(frame, controller, controller._config);
    Set(role, IsInit, true);
}

void RoleRules::SetBodyShape(Frame& frame, Role& role, bool isNormal) {
    frame.Get<Lockstep::Collider3D>(role.EntityRef).Shape =
        isNormal ? role.roleShapeData.bodyNormal : role.roleShapeData.bodyHitDown;
}

void RoleRules::Spawn(Frame& frame, Role& role) {
    SetBodyShape(frame, role, true);
    SetEnable(frame, role, true);
    InitializeTask(frame, role);
}

void RoleRules::SetEnable(Frame& frame, Role& role, bool state) {
    if (Is(role, IsEnable) == state) return;
    Set(role, IsEnable, state);
    BodyOf(frame, role).IsActive = state;
    frame.Get<Lockstep::Collider3D>(role.EntityRef).IsDisabled = !state;
}

void RoleRules::UpdateFirst(Frame& frame, Role& role) {
    if (Is(role, IsInit)) ResetMove(frame, role);
}

void RoleRules::Update(Frame& frame, Role& role) {
    if (Is(role, IsDied) && IsActive(role)) return UpdateDie(frame, role);
    if (!Is(role, IsEnable)) return;
    SetIsGround(frame, role, -1);
    UpdateHit(frame, role);
    UpdateRotate(frame, role);
    UpdateAnimat(frame, role);
    frame.Obstacles.Ground.Walk(frame, role);
    UpdateRush(frame, role);
    frame.Obstacles.Ground.Hold(frame, role);
    UpdateGroundVelocity(frame, role);
    UpdateRotation(frame, role);
    UpdateMoveToTarget(frame, role);
    UpdateSkill(frame, role);
}

const RuntimePlayer* RoleRules::GetRuntimeConfig(const Frame& frame, const Role& role) {
    if (role.PlayerType == EPlayerType::Player) return frame.GetPlayerData(role.PlayerRef);
    const Bot* const bot = role.PlayerType == EPlayerType::AI ? frame.TryGet<Bot>(role.EntityRef) : nullptr;
    if (!bot) return nullptr;
    const std::vector<RuntimePlayer>& players = frame.RuntimeConfig().AIPlayers;
    const auto found = std::ranges::find(players, bot->AiIndex, &RuntimePlayer::UserID);
    return found == players.end() ? nullptr : &*found;
}

bool RoleRules::IsConnected(const Frame& frame, const Role& role) {
    const auto flags = static_cast<unsigned>(frame.PlayerInputFlags(role.PlayerRef));
    return !(flags & static_cast<unsigned>(Lockstep::InputFlags::NotPresent));
}

bool RoleRules::UnKccCollider(const Role& role) {
    return role.roleAnimatState == RoleAnimatState::Pipeline || Is(role, UnKcc);
}

void RoleRules::SetRotation(Frame& frame, Role& role, const Lockstep::FixedQuaternion& rotation) {
    TransformOf(frame, role).Rotation = rotation;
}

}  // namespace Simulation

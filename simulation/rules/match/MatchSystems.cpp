#include "simulation/rules/match/MatchSystems.h"

#include "platform/lockstep/systems/BuiltInSystems.h"
#include "simulation/model/Bots.schema.h"
#include "simulation/rules/match/FightRules.h"
#include "simulation/rules/match/GTaskRules.h"
#include "simulation/rules/match/TeachRules.h"

namespace Simulation {

using Lockstep::EntityRef;
using Lockstep::FrameBase;

// --- The match ---

void FightSystem::OnInit(FrameBase& frame) {
    FightRules::Initialize(frame.GetOrAddSingleton<Fight>());
}

void FightSystem::Update(FrameBase& base) {
    Frame& frame = static_cast<Frame&>(base);
    FightRules::Update(frame, frame.GetOrAddSingleton<Fight>());
    // A map may have brought the Fight, and taken it along at the end of the round.
    frame.GetOrAddSingleton<Fight>();
}

void FightSystem::OnPlayerDataSet(FrameBase& base, int number) {
    if (base.IsPredicted()) return;
    Frame& frame = static_cast<Frame&>(base);
    FightRules::OnPlayerConnected(frame, frame.fight());
    const RuntimePlayer* const player = frame.GetPlayerData(number);
    if (!player) return;
    const EntityRef entity = FightRules::SpawnPlayer(frame, frame.fight(), *player,
                                                     static_cast<EPlayerType>(player->PlayerType), number);
    if (!entity || frame.RuntimeConfig().isNormal) return;
    // In a test, bots play all characters, but the first one still counts as a player.
    const int index = FightRules::CountPlayers(frame) - 2;
    if (index >= 0) frame.Get<Role>(entity).PlayerType = EPlayerType::AI;
    frame.Add<Bot>(entity, {.AiIndex = index});
}

// --- The tutorial ---

void TeachSystem::OnInit(FrameBase& frame) {
    if (Teach* const teach = frame.TryGetSingleton<Teach>())
        TeachRules::Initialize(static_cast<Frame&>(frame), *teach);
    else
        frame.Disable<TeachSystem>();
}

void TeachSystem::Update(FrameBase& frame) {
    if (Teach* const teach = frame.TryGetSingleton<Teach>())
        TeachRules::Update(static_cast<Frame&>(frame), *teach);
    else
        // The tutorial has gone with its map, perhaps while it kept the world still.
        frame.Enable<Lockstep::PhysicsSystem3D>();
}

void TeachSystem::RoleSpawnCallback(Frame& frame, EntityRef roleEntity) {
    Teach* const teach = frame.TryGetSingleton<Teach>();
    if (teach && !teach->roleEntity && frame.Has<Role>(roleEntity))
        TeachRules::SetRoleEntity(frame, *teach, roleEntity);
}

void TeachSystem::GameStart2Inprogress(Frame& frame) {
    if (Teach* const teach = frame.TryGetSingleton<Teach>()) TeachRules::Start(frame, *teach);
}

namespace {

// Calls `rule` when the character of the tutorial has touched one of its areas.
void Touch(FrameBase& frame, const Lockstep::Trigger3D& trigger,
           void (*rule)(Frame&, Teach&, const TeachArea&)) {
    Teach* const teach = frame.TryGetSingleton<Teach>();
    const TeachArea* const area = frame.TryGet<TeachArea>(trigger.Trigger);
    if (teach && area && teach->roleEntity == trigger.Entity) rule(static_cast<Frame&>(frame), *teach, *area);
}

}  // namespace

void TeachSystem::OnTriggerEnter3D(FrameBase& frame, Lockstep::Trigger3D trigger) {
    Touch(frame, trigger, &TeachRules::EnterArea);
}

void TeachSystem::OnTriggerExit3D(FrameBase& frame, Lockstep::Trigger3D trigger) {
    Touch(frame, trigger, &TeachRules::ExitArea);
}

// --- The task ---

void GTaskSystem::OnInit(FrameBase& frame) {
    if (static_cast<Frame&>(frame).RuntimeConfig().GameMode == GameMode::PersonalChallenge)
        frame.GetOrAddSingleton<GMainTask>();
    else
        frame.Disable<GTaskSystem>();
}

void GTaskSystem::Update(FrameBase& frame) {
    if (GMainTask* const task = frame.TryGetSingleton<GMainTask>())
        GMainTaskRules::Update(static_cast<Frame&>(frame), *task);
}

void GTaskSystem::RoleSpawnCallback(Frame& frame, EntityRef roleEntity) {
    GMainTask* const task = frame.TryGetSingleton<GMainTask>();
    if (task && !task->roleEntity && frame.Has<Role>(roleEntity))
        GMainTaskRules::SetRoleEntity(frame, *task, roleEntity);
}

}  // namespace Simulation

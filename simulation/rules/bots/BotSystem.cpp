#include "simulation/rules/bots/BotSystem.h"

#include "platform/lockstep/physics/Physics3D.h"
#include "simulation/model/BehaviourTrees.schema.h"
#include "simulation/model/frame/ObstacleHooks.h"
#include "simulation/model/systems/ObjectLayer.h"
#include "simulation/rules/bots/BotRules.h"

namespace Simulation {

using Lockstep::EntityRef;

namespace {

// In metres and seconds. A bot that comes no further than this for so long asks for its way once more.
constexpr Lockstep::Fixed Progress = 1, Patience = 3;

void SetBotAI(Frame& frame, EntityRef character, const BotAI& botAI) {
    Blackboard* const blackboard = frame.TryGet<Blackboard>(character);
    if (!blackboard) return;
    const Lockstep::BlackboardValues values(frame.Heap(), blackboard->Entries);
    values.Set("MoveTimeFloat", botAI.MoveTimeFloat);
    values.Set("JumpTimeFloat", botAI.JumpTimeFloat);
    values.Set("RushTimeFloat", botAI.RushTimeFloat);
}

// A waypoint can be a character, too. As a bot, it stops when another character touches it.
void Stop(Frame& frame, EntityRef waypoint) {
    Bot* const bot = frame.TryGet<Bot>(waypoint);
    if (!bot) return;
    bot->BotInput.Jump = false;
    bot->BotInput.Rush = false;
    bot->BotInput.Direction = {};
}

void EnterWaypoint(Frame& frame, EntityRef character, EntityRef waypoint, BotPaths& paths) {
    frame.Get<Bot>(character).waypoint = waypoint;
    BotRules::SetBotPath(frame, character, paths);
}

// Who has climbed over a closed door shows everybody a way that is none. A bot that stands before the door
// takes that back.
void ForgetClosedDoor(Frame& frame, const Lockstep::FixedVector3& place, const Bot& bot,
                      const BotPaths& paths) {
    const Lockstep::FixedVector3 head = place + Lockstep::FixedVector3::Up;
    const auto door =
        frame.Physics().CastLine(head, {bot.NextPos.X, head.Y, bot.NextPos.Z}, ObjectLayerMask::KccCollider);
    const auto ways = frame.Heap().TryResolve(paths.Paths);
    if (!door || door->IsStatic() || !ways) return;
    BotPaths* behind = nullptr;
    Lockstep::Fixed nearest = Lockstep::Fixed::MaxValue;
    for (const PathInfo& path : ways) {
        const auto* const next = frame.TryGet<Lockstep::Transform3D>(path.NextEntity);
        if (!next) continue;
        const Lockstep::Fixed distance = (next->Position - door->Point).Length();
        if (distance < nearest) nearest = distance, behind = frame.TryGet<BotPaths>(path.NextEntity);
    }
    if (behind) behind->IsPathTrigger = false;
}

// Helps on who was pushed off his way, or runs against a door that does not open.
void LeadOn(Frame& frame, EntityRef character, Bot& bot) {
    const Lockstep::FixedVector3 place = frame.Get<Lockstep::Transform3D>(character).Position;
    const Lockstep::Fixed now = frame.Global().gameTime;
    const bool hasComeOn = (place - bot.stand).Length() > Progress;
    if (!hasComeOn && now - bot.standTime < Patience) return;
    bot.standTime = now;
    if (hasComeOn) {
        bot.stand = place;
        return;
    }
    if (BotPaths* const paths = frame.TryGet<BotPaths>(bot.waypoint)) {
        if (paths->IsWaitTrigger) ForgetClosedDoor(frame, place, bot, *paths);
        BotRules::SetBotPath(frame, character, *paths);
    }
    bot.DelayMove = 0;  // it has waited long enough
    frame.Obstacles.Ground.LeadBot(frame, frame.Get<Role>(character));
}

}  // namespace

void BotSystem::Update(Lockstep::FrameBase& frame) {
    auto& battle = static_cast<Frame&>(frame);
    if (battle.RuntimeConfig().isNormal &&
        battle.GetOrAddSingleton<Fight>().State != EGameplayState::InProgress)
        return;
    for (const auto [entity, bot] : battle.Walk<Bot>())
        if (!battle.IsCulled(entity))
            battle.Guard([&, character = entity, &bot = *bot] {
                LeadOn(battle, character, bot);
                BotRules::Update(battle, character);
            });
}

void BotSystem::CharacterTriggerEnterCallback(Frame& frame, EntityRef character, Lockstep::Hit3D hit) {
    Stop(frame, hit.Entity);
    if (!frame.Has<Role>(character)) return;
    if (BotPaths* const paths = frame.TryGet<BotPaths>(hit.Entity)) {
        paths->IsPathTrigger = true;
        if (paths->IsTriggerDead) paths->IsDeadPoint = true;
        if (paths->TriggerEnter && frame.Has<Bot>(character))
            EnterWaypoint(frame, character, hit.Entity, *paths);
    }
    if (const BotAI* const botAI = frame.TryGet<BotAI>(hit.Entity)) SetBotAI(frame, character, *botAI);
}

void BotSystem::CharacterTriggerExitCallback(Frame& frame, EntityRef character, Lockstep::Hit3D hit) {
    Stop(frame, hit.Entity);
    BotPaths* const paths = frame.TryGet<BotPaths>(hit.Entity);
    if (paths && paths->TriggerExit && frame.Has<Bot>(character))
        EnterWaypoint(frame, character, hit.Entity, *paths);
    if (const BotAI* const botAI = frame.TryGet<BotAI>(hit.Entity)) SetBotAI(frame, character, *botAI);
}

}  // namespace Simulation

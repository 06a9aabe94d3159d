#include "simulation/rules/bots/BotRules.h"

#include "simulation/model/Obstacles.schema.h"
#include "simulation/rules/characters/RoleRules.h"

namespace Simulation {

using Lockstep::EntityRef;
using Lockstep::Fixed;
using Lockstep::FixedVector2;
using Lockstep::FixedVector3;

namespace {

// In metres. A bot that is nearer than this has arrived.
constexpr Fixed ArrivalDistance = Fixed::FromRaw(3274);
// In seconds. After that, a bot that has arrived looks again whether it is still there.
constexpr Fixed RestTime = 1;

// True when `time` has passed. Until then, it counts on.
bool IsOver(Fixed& waited, Fixed time, Fixed deltaTime) {
    if (waited >= time) return true;
    waited += deltaTime;
    return false;
}

void Walk(Frame& frame, EntityRef entity, Bot& bot) {
    FixedVector2& direction = bot.BotInput.Direction;
    if (const auto* const refuge = frame.TryGet<Lockstep::Transform3D>(bot.refuge)) {
        const FixedVector2 way = BotRules::WayTo(frame, entity, refuge->Position);
        direction = way.Length() <= ArrivalDistance ? FixedVector2() : way.Normalized();
        return;
    }
    if (!bot.NeedMove) {
        direction = {};
        bot.curArriveTime = bot.maxArriveTime = 0;
        return;
    }
    if (!IsOver(bot.curArriveTime, bot.maxArriveTime, frame.DeltaTime())) return;
    direction = {};
    if (!IsOver(bot.CurDelayMove, bot.DelayMove, frame.DeltaTime())) return;
    const FixedVector2 way = BotRules::WayTo(frame, entity, bot.NextPos);
    const bool hasArrived = way.Length() <= ArrivalDistance;
    if (!hasArrived) direction = way.Normalized();
    bot.curArriveTime = 0;
    bot.maxArriveTime = hasArrived ? RestTime : 0;
}

void SetBotInput(Frame& frame, EntityRef entity, Bot& bot) {
    const Fixed deltaTime = frame.DeltaTime();
    if (bot.curReactTime < bot.maxReactTime) {
        // For bots with a preciseTriggerLevel, waypoints count this up: it is a number of waypoints, not a
        // time.
        if (bot.preciseTriggerLevel == 0) bot.curReactTime += deltaTime;
        bot.BotInput.Direction = {};
        return;
    }
    Walk(frame, entity, bot);
    // Jumps and rushes of a bot need no button: the character does them at once. Like a player, it has to
    // wait for the race.
    auto& role = frame.Get<Role>(entity);
    const bool isFree = !frame.RuntimeConfig().isNormal || RoleRules::IsActive(role);
    auto& controller = frame.Get<MKcc>(entity);
    if (bot.NeedJump) {
        bot.BotInput.Jump = false;
        if (IsOver(bot.CurDelayJump, bot.DelayJump, deltaTime) && isFree &&
            RoleRules::Is(role, RoleRules::IsGrounded)) {
            bot.NeedJump = false;
            RoleRules::Jump(frame, role, controller);
        }
    }
    if (bot.NeedRush) {
        bot.BotInput.Rush = false;
        if (IsOver(bot.CurDelayRush, bot.DelayRush, deltaTime) && isFree) {
            bot.NeedRush = false;
            RoleRules::Rush(frame, role, controller);
        }
    }
}

}  // namespace

Input& BotRules::GetBotInput(Frame& frame, EntityRef entity) {
    auto& bot = frame.Get<Bot>(entity);
    const bool isItsTurn = frame.RoleContext.Entity() == entity;
    if (isItsTurn && frame.RoleContext.HasBotInput) return bot.BotInput;
    frame.RoleContext.HasBotInput = isItsTurn;
    if (frame.RuntimeConfig().LevelType == LevelType::Oppose && frame.HasSingleton<ItemIceBallControl>())
        IconBallAiInput(frame, entity, bot);
    else
        SetBotInput(frame, entity, bot);
    return bot.BotInput;
}

}  // namespace Simulation

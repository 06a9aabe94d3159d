#pragma once

#include "simulation/model/Bots.schema.h"
#include "simulation/model/frame/Frame.h"

// Bots: characters that no person plays. Waypoints lead them along a course. In ball games they pick a ball
// and drive it to the goal of their team.
namespace Simulation::BotRules {

// What the character of this bot does, in place of a player's input. The first call in the character's turn
// decides, and may let the character jump or rush at once; later ones give the same input again.
Input& GetBotInput(Frame& frame, Lockstep::EntityRef entity);

// --- Waypoints (Waypoints.cpp) ---

// Gives the bot its next way from this waypoint.
void SetBotPath(Frame& frame, Lockstep::EntityRef entity, BotPaths& botPaths);
// Sets the jump, the rush and the delays of a way. NextPos tells where it leads.
void SetWay(Bot& bot, const PathInfo& info);
// Draws one of the ways that begin at a waypoint, by their weights.
PathInfo RandomPath(Frame& frame, Lockstep::EntityRef entity, BotPaths& botPaths);
// A vector as seen from above: X and Z.
constexpr Lockstep::FixedVector2 OnMap(const Lockstep::FixedVector3& vector) noexcept {
    return {vector.X, vector.Z};
}
// The way from the bot's character to a place, as seen from above.
Lockstep::FixedVector2 WayTo(const Frame& frame, Lockstep::EntityRef entity,
                             const Lockstep::FixedVector3& place);

// --- Ball games (BallGame.cpp) ---

// A targetPos with this value means that the bot has nowhere to go.
inline constexpr Lockstep::FixedVector3 DefaultVector3{1000, 1000, 1000};

void IconBallAiInput(Frame& frame, Lockstep::EntityRef entity, Bot& bot);
// Gives the bot its part in the game, once its character has a team.
void SetAiRole(Frame& frame, Lockstep::EntityRef entity, Bot& bot);
void FindBall(Frame& frame, Lockstep::EntityRef entity, Bot& bot);
// Sets targetPos to a place behind the ball, as seen from the goal.
void FindTargetPosition(Frame& frame, Lockstep::EntityRef entity, Bot& bot);
void ChangeState(const Frame& frame, InputState state, Bot& bot);
void SetInputByState(Frame& frame, Lockstep::EntityRef entity, Bot& bot);

// An area is the collider of an entity, a sphere or a box, seen from above. Its rotation does not count.
bool IsInArea(const Frame& frame, const Lockstep::FixedVector3& position, Lockstep::EntityRef areaEntity);
Lockstep::FixedVector3 GetRandomPosInArea(Frame& frame, Lockstep::EntityRef areaEntity);

// --- Behaviour trees (BotTree.cpp) ---

// Runs a tick of the bot's behaviour tree, if it has one.
void Update(Frame& frame, Lockstep::EntityRef entity);

}  // namespace Simulation::BotRules

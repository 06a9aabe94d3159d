#pragma once

#include "simulation/model/Bots.schema.h"
#include "simulation/model/frame/Frame.h"

// Characters that nobody plays. Waypoints lead them along a course; in ball games they pick a ball and drive
// it to the goal of their team.
namespace Simulation::BotRules {

// What the character of this bot does, in place of a player's input. The first call in the character's turn
// decides, and may let the character jump or rush at once; later ones give the same input again.
Input& GetBotInput(Frame& frame, Lockstep::EntityRef entity);

// --- Waypoints (Waypoints.cpp) ---

// Gives the bot its next way from this waypoint.
void SetBotPath(Frame& frame, Lockstep::EntityRef entity, BotPaths& botPaths);
// Lets it begin such a way; where to, NextPos tells.
void SetWay(Bot& bot, const PathInfo& info);
// One of the ways by chance, as their weights tell.
PathInfo RandomPath(Frame& frame, Lockstep::EntityRef entity, BotPaths& botPaths);
// As the map shows it: X and Z.
constexpr Lockstep::FixedVector2 OnMap(const Lockstep::FixedVector3& vector) noexcept {
    return {vector.X, vector.Z};
}
// From its character to a place, on the map.
Lockstep::FixedVector2 WayTo(const Frame& frame, Lockstep::EntityRef entity,
                             const Lockstep::FixedVector3& place);

// --- Ball games (BallGame.cpp) ---

// For targetPos: the bot has nowhere to go.
inline constexpr Lockstep::FixedVector3 DefaultVector3{1000, 1000, 1000};

void IconBallAiInput(Frame& frame, Lockstep::EntityRef entity, Bot& bot);
// Its part in the team, once the character has one.
void SetAiRole(Frame& frame, Lockstep::EntityRef entity, Bot& bot);
void FindBall(Frame& frame, Lockstep::EntityRef entity, Bot& bot);
// Behind its ball, as seen from the goal.
void FindTargetPosition(Frame& frame, Lockstep::EntityRef entity, Bot& bot);
void ChangeState(const Frame& frame, InputState state, Bot& bot);
void SetInputByState(Frame& frame, Lockstep::EntityRef entity, Bot& bot);

// An area is the collider of an entity, a sphere or a box, seen from above. Its rotation does not count.
bool IsInArea(const Frame& frame, const Lockstep::FixedVector3& position, Lockstep::EntityRef areaEntity);
Lockstep::FixedVector3 GetRandomPosInArea(Frame& frame, Lockstep::EntityRef areaEntity);

// --- Its behaviour tree (BotTree.cpp) ---

// A tick of it, if the bot has one.
void Update(Frame& frame, Lockstep::EntityRef entity);

}  // namespace Simulation::BotRules

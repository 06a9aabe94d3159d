#pragma once

#include "simulation/model/frame/Frame.h"

// Characters that nobody plays. Waypoints lead them along a course; in ball games they pick a ball and drive
// it to the goal of their team.
namespace Simulation::BotRules {

// What the character of this bot does, in place of a player's input. The first call for a character in a tick
// decides, and may let the character jump or rush at once; the others give the same input again.
Input& GetBotInput(Frame& frame, Lockstep::EntityRef entity);
// A tick of its behaviour tree, if it has one.
void Update(Frame& frame, Lockstep::EntityRef entity);

// --- Waypoints (Waypoints.cpp) ---

// Gives the bot its next way from this waypoint.
void SetBotPath(Frame& frame, Lockstep::EntityRef entity, BotPaths& botPaths);
// One of the ways by chance, as their weights tell.
PathInfo RandomPath(Frame& frame, Lockstep::EntityRef entity, BotPaths& botPaths);

// --- Ball games (BallGame.cpp) ---

// For targetPos: the bot has nowhere to go.
inline constexpr Lockstep::FixedVector3 DefaultVector3{1000, 1000, 1000};

void IconBallAiInput(Frame& frame, Lockstep::EntityRef entity, Bot& bot);

}  // namespace Simulation::BotRules

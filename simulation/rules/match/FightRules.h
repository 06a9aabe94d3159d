#pragma once

#include "simulation/model/frame/Frame.h"

// The match: its states, who takes part and where, who finishes, and in which order. `fight` must be the one
// in the frame.
namespace Simulation::FightRules {

// --- States ---

// Seconds for which a round is shown after its end, before everything on the course goes.
inline constexpr Lockstep::Fixed FinishedTime = 4;
// Seconds for which a ball game without a winner goes on until the next goal. Then the place of the balls
// decides.
inline constexpr Lockstep::Fixed NextGoalTime = 30;

void Initialize(Fight& fight);
// A tick of the match.
void Update(Frame& frame, Fight& fight);
// With `force`, a state begins anew even when the match is in it already.
void SetState(Frame& frame, Fight& fight, EGameplayState state, bool force = false);
// The first player who comes opens the round.
void OnPlayerConnected(Frame& frame, Fight& fight);

// --- Places to start from (StartPoints.cpp) ---

// What the map tells about its course. Empty when it tells nothing.
const MapSetting& GetMapSetting(const Frame& frame);
// Null unless the round has a level set.
const LevelConfig* GetLevelConfig(const Frame& frame);
void InitLevelConfig(Frame& frame, Fight& fight);
void InitStartGrounpDatas(Frame& frame, Fight& fight);
// Returns the index in startPointsAll of a free start point in a group. When none is free, characters share
// one; -1 when there is none at all. In place of a group's index, -1 stands for the group with the most free
// points, and -2 for the first group that has any. Fixed seats of the level set are given away before all
// others.
int FindStartPoint(Frame& frame, Fight& fight, int grounpIndex);

// Creates the character of a participant; none for one who may not take part. `playerRef` is the number by
// which its input and its events go. For participants of RuntimeConfig::AIPlayers it is their user id.
Lockstep::EntityRef SpawnPlayer(Frame& frame, Fight& fight, const RuntimePlayer& player,
                                EPlayerType playerType, int playerRef);
void FillInAi(Frame& frame, Fight& fight);
// How many characters take part.
int CountPlayers(const Frame& frame);

// --- Results (Ranking.cpp) ---

void InitEndGrounpDatas(Frame& frame, Fight& fight);
// Does nothing for a character that has finished, nor for one whose race has not begun.
void PlayerFinish(Frame& frame, Fight& fight, Lockstep::EntityRef roleEntity, FinishType finishType);
// Each of these counts in rounds of its own type only: a character reached a finish area, died, or has this
// score now.
void CheckPlayerFinish_Speed(Frame& frame, Fight& fight, Lockstep::EntityRef roleEntity);
void CheckPlayerFinish_Eliminate(Frame& frame, Fight& fight, Lockstep::EntityRef roleEntity);
void CheckPlayerFinish_Integral(Frame& frame, Fight& fight, Lockstep::EntityRef roleEntity, int score);
// A ball came into the goal `name`, whose last digit is the number of its team. `entity` shot it.
void AddIceBallScore(Frame& frame, Fight& fight, int score, std::string_view name,
                     Lockstep::EntityRef entity);
// Whether all who are left pass a round in which a fall is the end, also when they fall in this tick. Who has
// left the match before the round does not count, and somebody has to fall.
bool IsDecided(const Frame& frame, const Fight& fight);
// Ends a draw with a point for one of two teams: the one in whose half fewer balls lie, and if that is even,
// any.
void DecideDraw(Frame& frame, Fight& fight);
// Everybody who is still on the course finishes.
void FinishRace(Frame& frame, Fight& fight);
// Ranks the characters while the race goes on.
void UpdateLevel(Frame& frame, Fight& fight);

// The number of the team that leads, from 1 as in Role::_teamIndex.
int GetWinTeamIndex(const Frame& frame, const Fight& fight);
// The score that ends a round of points for a character.
int GetTargetScore(const Frame& frame);

}  // namespace Simulation::FightRules

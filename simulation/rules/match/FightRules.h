#pragma once

#include "simulation/model/frame/Frame.h"

// The match: its states, who takes part and where, who finishes, and in which order. `fight` is always that
// of the frame.
namespace Simulation::FightRules {

// --- States ---

// How long a round is shown after its end, before everything on the course goes.
inline constexpr Lockstep::Fixed FinishedTime = 4;

void Initialize(Fight& fight);
// A tick of the match.
void Update(Frame& frame, Fight& fight);
// With `force`, the state that it is in already begins once more.
void SetState(Frame& frame, Fight& fight, EGameplayState state, bool force = false);
// The first one who comes opens the round.
void OnPlayerConnected(Frame& frame, Fight& fight);

// --- Places to start from (StartPoints.cpp) ---

// How the map describes its course. Empty when it does not.
const MapSetting& GetMapSetting(const Frame& frame);
// Null unless the round has a level set.
const LevelConfig* GetLevelConfig(const Frame& frame);
void InitLevelConfig(Frame& frame, Fight& fight);
void InitStartGrounpDatas(Frame& frame, Fight& fight);
// Takes a free point of a group, by its index: an index in startPointsAll, or -1. Of all groups, -1 means the
// one with the most free points and -2 the first one that has any.
int FindStartPoint(Frame& frame, Fight& fight, int grounpIndex);

// The character of somebody who may take part, or none. `playerRef` is what its input and its events go by;
// for participants of RuntimeConfig::AIPlayers it is their user id.
Lockstep::EntityRef SpawnPlayer(Frame& frame, Fight& fight, const RuntimePlayer& player,
                                EPlayerType playerType, int playerRef);
void FillInAi(Frame& frame, Fight& fight);
// The characters that take part.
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
// Everybody who is still on the course finishes.
void FinishRace(Frame& frame, Fight& fight);
// Ranks the characters while the race goes on.
void UpdateLevel(Frame& frame, Fight& fight);

// From 1, as Role::_teamIndex.
int GetWinTeamIndex(const Frame& frame, const Fight& fight);
// The score that ends a round of points for a character.
int GetTargetScore(const Frame& frame);

}  // namespace Simulation::FightRules

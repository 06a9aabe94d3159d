#pragma once

#include "simulation/model/frame/Frame.h"

// The task of a personal challenge. `task` must be the one in the frame.
namespace Simulation::GMainTaskRules {

void SetRoleEntity(Frame& frame, GMainTask& task, Lockstep::EntityRef roleEntity);
// Ends the round as soon as the task is done, or can no longer be.
void Update(Frame& frame, GMainTask& task);
TaskResult CheckMainTask(const Frame& frame, const GMainTask& task);

}  // namespace Simulation::GMainTaskRules

// What each character did in this round, for tasks and for the view.
namespace Simulation::RoleRules {

// Called once a round. For a character without a task and without isStatistics, only rank, score and result
// count.
void InitializeTask(Frame& frame, Role& role);

void TaskRaceTime(Frame& frame, Role& role);  // when the character has finished
void TaskRoleDie(Frame& frame, Role& role);
void TaskHitDownCount(Frame& frame, Role& role);
void TaskRank(Frame& frame, Role& role, int rank);
void TaskUseItem(Frame& frame, Role& role, GTaskItemType itemType);
void TaskGoodsChange(Frame& frame, Role& role, int goodsId, int count);
// In a round of points, this can finish the race for the character.
void TaskScoreChange(Frame& frame, Role& role, int count);
void TaskResult(Frame& frame, Role& role, bool isWin);

}  // namespace Simulation::RoleRules

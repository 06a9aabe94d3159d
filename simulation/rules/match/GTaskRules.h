#pragma once

#include "simulation/model/frame/Frame.h"

// What somebody has to do in a personal challenge. `task` is always that of the frame.
namespace Simulation::GMainTaskRules {

void SetRoleEntity(Frame& frame, GMainTask& task, Lockstep::EntityRef roleEntity);
// Ends the round as soon as the task is done, or can no longer be.
void Update(Frame& frame, GMainTask& task);
TaskResult CheckMainTask(const Frame& frame, const GMainTask& task);

}  // namespace Simulation::GMainTaskRules

// What each character did in this round, for tasks and for the view.
namespace Simulation::RoleRules {

// Once a round. Whoever has no task and wants no statistics counts only rank, score and result.
void InitializeTask(Frame& frame, Role& role);

void TaskRaceTime(Frame& frame, Role& role);  // it finished
void TaskRoleDie(Frame& frame, Role& role);
void TaskHitDownCount(Frame& frame, Role& role);
void TaskRank(Frame& frame, Role& role, int rank);
void TaskUseItem(Frame& frame, Role& role, GTaskItemType itemType);
void TaskGoodsChange(Frame& frame, Role& role, int goodsId, int count);
// May finish a round of points.
void TaskScoreChange(Frame& frame, Role& role, int count);
void TaskResult(Frame& frame, Role& role, bool isWin);

}  // namespace Simulation::RoleRules

#pragma once

#include <cstdint>
#include <functional>
#include <optional>
#include <string>
#include <vector>

#include "app/core/figures/CommonRoleModel.h"
#include "app/ui/UIDefine.h"
#include "framework/core/threading/Task.h"
#include "framework/uikit/nodes/Component.h"
#include "protocol/messages/task/Tasks.schema.h"
#include "tables/sheets/GameDataManager.h"

// The player's tasks and their progress, as the server last sent them to the TaskModule. All windows with
// tasks use these functions.
namespace Quen::OwnTasks {

using Row = Varnis::Ref<Kavra::Data::Rows::QuenTask>;

// The protocol calls a reward that waits "Claimed", and one that was taken "Completed".
constexpr auto kReady = Kavra::Data::Info::TaskStatus::Claimed;
constexpr auto kTaken = Kavra::Data::Info::TaskStatus::Completed;

// The tasks in the design table that fulfil the condition: first those whose reward waits, then those in
// progress, and at last those that are done.
std::vector<Row> Where(const std::function<bool(const Kavra::Data::Rows::QuenTask&)>& condition);

// TaskStatus::None when the server has not sent the task.
Kavra::Data::Info::TaskStatus StatusOf(std::int32_t task);
std::int64_t ProgressOf(std::int32_t task);
std::int64_t GoalOf(const Kavra::Data::Rows::QuenTask& row);
// "3/5"
std::string ProgressText(const Kavra::Data::Rows::QuenTask& row);

// The window in which the player can work on the task. Empty for a task without one.
std::optional<UITag> PlaceFor(const Kavra::Data::Rows::QuenTask& row);

// Opens the window where one works on a task.
void GoTo(UITag place);

// Fills the list "rewards" of the component that shows the task.
void ShowRewards(const Kavra::Data::Rows::QuenTask& row, const Kui::Component& view);

// Takes the rewards that wait. Returns false when there are none, which the player is told. Also returns
// false when the server refuses, after all tasks were asked for again.
Varnis::Task<bool> Take(std::vector<Row> rows);

// Lets the player's figure celebrate a reward.
void Cheer(const CommonRoleModel& figure);

}  // namespace Quen::OwnTasks

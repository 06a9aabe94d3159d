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

// What the player has to do, and how far he is, as the server last told the TaskModule. All windows with
// tasks show and take them in this way.
namespace Quen::OwnTasks {

using Row = Varnis::Ref<Kavra::Data::Rows::QuenTask>;

// The protocol's names for these two are odd.
constexpr auto kReady = Kavra::Data::Info::TaskStatus::Claimed;
constexpr auto kTaken = Kavra::Data::Info::TaskStatus::Completed;

// Those of the sheet for which the condition holds: first what waits to be taken, then what goes on, and at
// the end what was taken.
std::vector<Row> Where(const std::function<bool(const Kavra::Data::Rows::QuenTask&)>& condition);

// None for a task that has not begun.
Kavra::Data::Info::TaskStatus StatusOf(std::int32_t task);
std::int64_t ProgressOf(std::int32_t task);
std::int64_t GoalOf(const Kavra::Data::Rows::QuenTask& row);
// "3/5"
std::string ProgressText(const Kavra::Data::Rows::QuenTask& row);

// Where one can do it. No tag for what happens by itself, or in a window that players do not get to.
std::optional<UITag> PlaceFor(const Kavra::Data::Rows::QuenTask& row);

// In the list "rewards" of whatever shows the task.
void ShowRewards(const Kavra::Data::Rows::QuenTask& row, const Kui::Component& view);

// Takes those that are ready. False when there is none, or when the server does not give it; then all is as
// the server says it is.
Varnis::Task<bool> Take(std::vector<Row> rows);

// The player is glad about a reward.
void Cheer(const CommonRoleModel& figure);

}  // namespace Quen::OwnTasks

#pragma once

#include <cstdint>
#include <vector>

#include "client/modules/ActivityModule.h"
#include "framework/core/threading/Task.h"
#include "protocol/messages/task/Tasks.schema.h"
#include "tables/sheets/GameDataManager.h"

// Gifts of activities that last several days, as the server last sent them to the ActivityModule.
namespace Quen::DailyGifts {

// Ids of the activities in the design tables.
constexpr std::int32_t kSevenDays = 101;
constexpr std::int32_t kFirstWeek = 102;
constexpr std::int32_t kEveryWeek = Kavra::Client::Modules::ActivityModule::WeekSign;

// False when the activity is over, or when all of its gifts have been taken.
bool IsOpen(std::int32_t activity);

struct Day {
    std::int32_t Number;  // counts from 1
    Varnis::Ref<Kavra::Data::Rows::QuenTask> Task;
    Varnis::Ref<Kavra::Data::Rows::Item> Gift;
};
// The days of an activity with their tasks and gifts. Days without a gift are left out, and logged.
std::vector<Day> DaysOf(std::int32_t activity);

// TaskStatus::None when the server has not sent the task.
Kavra::Data::Info::TaskStatus StatusOf(std::int32_t task);

// Takes the gift of a task. If the server refuses, returns false, and asks for all activities again.
Varnis::Task<bool> Take(std::int32_t activity, std::int32_t task);

}  // namespace Quen::DailyGifts

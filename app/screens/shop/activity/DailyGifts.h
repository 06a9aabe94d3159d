#pragma once

#include <cstdint>
#include <vector>

#include "client/modules/ActivityModule.h"
#include "framework/core/threading/Task.h"
#include "protocol/messages/task/Tasks.schema.h"
#include "tables/sheets/GameDataManager.h"

// What activities give day by day, as the server last told the ActivityModule.
namespace Quen::DailyGifts {

// Their ids in the tables.
constexpr std::int32_t kSevenDays = 101;
constexpr std::int32_t kFirstWeek = 102;
constexpr std::int32_t kEveryWeek = Kavra::Client::Modules::ActivityModule::WeekSign;

// Neither over nor complete.
bool IsOpen(std::int32_t activity);

struct Day {
    std::int32_t Number;  // from 1
    Varnis::Ref<Kavra::Data::Rows::QuenTask> Task;
    Varnis::Ref<Kavra::Data::Rows::Item> Gift;
};
// Those with a main task and its gift. Others are left out, with a line in the log.
std::vector<Day> DaysOf(std::int32_t activity);

// None for a task that has not begun.
Kavra::Data::Info::TaskStatus StatusOf(std::int32_t task);

// Takes the gift of a task. False when the server does not give it; then all is as it says.
Varnis::Task<bool> Take(std::int32_t activity, std::int32_t task);

}  // namespace Quen::DailyGifts

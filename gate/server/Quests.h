#pragma once

#include <cstdint>
#include <initializer_list>
#include <span>
#include <vector>

#include "framework/core/collections/ArrayND.h"
#include "gate/server/Goods.h"
#include "protocol/messages/task/Tasks.schema.h"
#include "tables/sheets/TaskRows.schema.h"

// The tasks of players: how far they are, and what they bring. The sheet Task tells what each of them counts.
// Some look at what somebody has or is, as his level; all others add up what he does. Each change is news
// (TasksChanged), once for all that happens together.
namespace Gate::Server::Quests {

using Kavra::Data::Info::ConditonType;
using Kavra::Data::Info::TaskInfo;
using Kavra::Data::Info::TaskStatus;

// The protocol's names for these two are odd.
constexpr TaskStatus kReady = TaskStatus::Claimed;
constexpr TaskStatus kTaken = TaskStatus::Completed;

// Something that a player did. The value is what the sheet narrows it by.
struct Deed {
    ConditonType What;
    std::int64_t Count = 1;
    std::int32_t Value = 0;
};

// Adds up what was done, and looks again at all that he has. Nothing for who is not in the game; it is made
// up for when he comes.
void Note(Player& player, std::initializer_list<Deed> deeds = {});
// Once a day for who is in the game, and nothing when called again: the day counts, and the tasks of the day
// and the week begin anew.
void BeginDay(Player& player);
// From the start, also when it was done before. The day on which a task begins counts for it.
void Begin(Player& player, std::span<const std::int32_t> tasks);

// Null as long as he has not got it.
Ref<TaskInfo> Find(const Player& player, std::int32_t task);
// Gives the rewards of tasks that are ready. 200, or why nothing was given.
std::int32_t Claim(Player& player, std::span<const std::int32_t> tasks, Kavra::Data::ItemSourceEnum source);

}  // namespace Gate::Server::Quests

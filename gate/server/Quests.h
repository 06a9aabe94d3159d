#pragma once

#include <cstdint>
#include <initializer_list>
#include <span>
#include <vector>

#include "framework/core/collections/ArrayND.h"
#include "gate/server/Goods.h"
#include "protocol/messages/task/Tasks.schema.h"
#include "tables/sheets/TaskRows.schema.h"

// The tasks of players: how far they are, and what they bring. The sheet Task tells what each task counts.
// Some look at what the player has or is, as his level; all others add up what he does. Changes raise
// TasksChanged, once for all that change together.
namespace Gate::Server::Quests {

using Kavra::Data::Info::ConditonType;
using Kavra::Data::Info::TaskInfo;
using Kavra::Data::Info::TaskStatus;
using Kavra::Data::Info::TaskType;

// The protocol has odd names: a task that is ready is "Claimed", and one whose reward was taken is
// "Completed".
constexpr TaskStatus kReady = TaskStatus::Claimed;
constexpr TaskStatus kTaken = TaskStatus::Completed;

// Something that a player did. Some tasks only count deeds with a certain value.
struct Deed {
    ConditonType What;
    std::int64_t Count = 1;
    std::int32_t Value = 0;
};

// Adds deeds to the tasks that count them, and looks again at what the player has and is. Does nothing for a
// player who is not in the game.
void Note(Player& player, std::initializer_list<Deed> deeds = {});
// Begins the day for a player in the game: the day counts as a login, and the tasks of the day and of the
// week begin anew. Does nothing when it is called again on the same day.
void BeginDay(Player& player);
// Starts tasks from the beginning, even when they were done before. For a task that counts days, today
// counts.
void Begin(Player& player, std::span<const std::int32_t> tasks);

bool IsOfClub(TaskType type);
// Tasks of clubs are for members.
bool IsFor(const Player& player, TaskType type);
// Null when the player does not have this task.
Ref<TaskInfo> Find(const Player& player, std::int32_t task);
// Gives the rewards of tasks that are ready. 200, or the code for why nothing was given.
std::int32_t Claim(Player& player, std::span<const std::int32_t> tasks, Kavra::Data::ItemSourceEnum source);
// The rewards of those tasks that are ready, which are taken with that. For tasks that begin anew, or that
// the player loses.
Goods TakeLeft(Player& player, std::span<const std::int32_t> tasks);
// Sends what a player has earned, and has not taken in time. Does nothing without goods.
void SendLeft(Player& player, const Goods& left);

}  // namespace Gate::Server::Quests

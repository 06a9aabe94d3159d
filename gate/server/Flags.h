#pragma once

#include <cstdint>
#include <string_view>

#include "gate/server/Player.h"

// Numbers that a role keeps under a key. Keys that begin with "d" last a day, those with "w" a week, and all
// others for ever.
namespace Gate::Server::Flags {

// 0 for a key that was never set.
std::int32_t Get(const Player& player, std::string_view key);
// What a key that lasts a week held in the week of this moment, in seconds since 1970. Known for the player's
// last week before this one.
std::int32_t GetInWeekOf(const Player& player, std::string_view key, std::int64_t moment);
// Raises FlagChanged, even when the value stays the same. A key of the sheet RedPointFlag is also pushed to
// the client, which shows or hides its badge.
void Set(Player& player, std::string_view key, std::int32_t value);
inline void Add(Player& player, std::string_view key, std::int32_t more) {
    Set(player, key, Get(player, key) + more);
}

}  // namespace Gate::Server::Flags

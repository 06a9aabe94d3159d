#pragma once

#include <cstdint>
#include <string_view>

#include "gate/server/Player.h"

// Numbers that a role keeps under a key. Those that begin with "d" last a day, with "w" a week, all others
// for ever.
namespace Gate::Server::Flags {

// 0 for one that was never set.
std::int32_t Get(const Player& player, std::string_view key);
// News, also when it stays the same (FlagChanged). A key of the sheet RedPointFlag is pushed, so that its
// badge shows or goes.
void Set(Player& player, std::string_view key, std::int32_t value);
inline void Add(Player& player, std::string_view key, std::int32_t more) {
    Set(player, key, Get(player, key) + more);
}

}  // namespace Gate::Server::Flags

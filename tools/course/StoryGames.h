#pragma once

#include "platform/lockstep/assets/AssetDatabase.h"

namespace Tools::Course {

inline constexpr int StoryRounds = 50;  // for which its promises are made

// Plays a place of the story as the game does, by the design tables that are loaded: a player who knows the
// way among 31 bots. Says which stars he earned in how many games; `saysAll` adds what he reaches, for those
// who set the conditions. Gives whether its promises hold.
bool PlayStory(const Lockstep::AssetDatabase& assets, int place, int games, bool saysAll);

}  // namespace Tools::Course

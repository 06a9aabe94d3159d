#pragma once

#include "platform/lockstep/assets/AssetDatabase.h"

namespace Tools::Course {

inline constexpr int StoryRounds = 50;  // for which its promises are made

// Plays a place of the story as the game does, by the design tables that are loaded: a player who knows the
// way among 31 bots, and then SlowHands among them. Says which stars the player earned in how many games, and
// how often the newcomer won; `saysAll` adds what they reach, for those who set the conditions. Gives whether
// its promises hold.
bool PlayStory(const Lockstep::AssetDatabase& assets, int place, int games, bool saysAll);

}  // namespace Tools::Course

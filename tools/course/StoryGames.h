#pragma once

#include "platform/lockstep/assets/AssetDatabase.h"

namespace Tools::Course {

inline constexpr int StoryRounds = 50;  // the number of games for which the promises are made

// Plays a place of the story as the game does, by the loaded design tables: `games` times with a player who
// knows the way among 31 bots, and as often with SlowHands. Prints how often the player earned each star and
// how often the newcomer won. `saysAll` also prints what both reach, which helps to choose the conditions of
// stars. Returns whether the promises for this place hold.
bool PlayStory(const Lockstep::AssetDatabase& assets, int place, int games, bool saysAll);

}  // namespace Tools::Course

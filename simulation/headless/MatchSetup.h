#pragma once

#include <array>
#include <string_view>
#include <vector>

#include "simulation/rules/match/RoundSetup.h"

// Courses for matches that are played without a lobby.
namespace Simulation {

// A map of data/battle that is made for a whole round.
struct Course {
    std::string_view Map;  // as FindBattleAsset knows it
    LevelType Type;
    int MaxTime;          // in seconds
    int TargetScore = 0;  // points with which a player passes; 0 for the usual number
};

inline constexpr std::array Courses = {
    Course{"Map/MillRace/MillRace", LevelType::Speed, 120},
    Course{"Map/IceRink/IceRink", LevelType::Oppose, 60},
    Course{"Map/FruitMarket/FruitMarket", LevelType::Eliminate, 120},
    Course{"Map/OrchardIsle/OrchardIsle", LevelType::Integral, 120},
};

// Chooses three courses of different types. The same seed always gives the same choice.
std::vector<Course> ChooseCourses(int seed);

}  // namespace Simulation

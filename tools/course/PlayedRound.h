#pragma once

#include <array>
#include <map>
#include <set>
#include <string>
#include <vector>

#include "simulation/headless/MatchSetup.h"
#include "simulation/model/assets/Map.h"
#include "tools/course/SlowHands.h"

namespace Tools::Course {

// Names places after the piece of the course or, on a map without pieces, after the ground there.
class Places {
public:
    explicit Places(const Simulation::Map& map);
    std::string NameAt(const Lockstep::FixedVector3& position) const;
    // The width in metres of the ground at a place, across the direction in which somebody runs.
    float WidthAt(const Lockstep::FixedVector3& position, bool isAlongX) const;

private:
    struct Ground {
        std::string Name;
        Lockstep::FixedVector3 Centre, Half;
    };
    std::vector<Ground> grounds_;
};

// The number of runners, and how many of them pass.
struct Field {
    int Runners = 32, Passing = 16;

    bool IsFinal() const { return Passing == 1; }
    friend auto operator<=>(const Field&, const Field&) = default;
};

// A line across the way. There is one every four metres.
struct Line {
    std::string Place;
    bool IsAlongX = false;  // whether runners cross it along X, not along Z
    int Number = 0;

    friend auto operator<=>(const Line&, const Line&) = default;
};

struct PlayedRound {
    struct Fall {
        std::string Place;
        bool IsNewcomer = false;
        float Cost = 0;  // seconds until the runner was as far again; 0 if that never happened
    };

    float Seconds = 0;  // the length of the round
    bool WasTimeUp = false;
    int Goals = 0;  // of both teams
    bool HasFirstTeamWon = false;
    std::vector<float> Arrivals;  // in seconds
    int LeadChanges = 0;
    bool HasEarlyWinner = false;  // whether the one who led at half-time won
    std::array<bool, People> Passed{};
    std::array<float, People> Arrived{};  // in seconds; 0 if the person did not arrive
    bool HasPlayerWon = false;
    std::array<std::map<std::string, float>, People> Spent;  // seconds at each place
    std::vector<Fall> Falls;
    std::map<std::string, int> Knocks;      // how often somebody was knocked down, by place
    std::vector<std::string> Stops;         // the places where a bot stood for 5 s
    std::vector<std::string> Flights;       // the places from which somebody was in the air for 10 s
    bool HasLostBall = false;               // one has left the ground
    std::vector<std::pair<int, int>> Rows;  // for each runner: the row of the start, the place in the end
    std::map<std::pair<Line, int>, int> Strips;  // bots in each 2 m of a line across a wide way
    std::map<std::string, std::set<int>> Ways;   // the bots that came through each waypoint
    std::vector<float> Crowds;                   // for each second: the share of all bots in the fullest 4 m
};

// The player and the newcomer run together, and the idler with them where the last ones standing pass; there,
// those who do not look at the fruit play rounds of their own. In a final each person does: the result is the
// player's, with what the others have Passed. In a ball game the middling one plays, in half of all rounds
// with a friend like him.
PlayedRound PlayRound(const Lockstep::AssetDatabase& assets, const Simulation::Course& course,
                      const Places& places, const Field& field, int seed);

// Whether the first to arrive is one who never steers.
bool IsWonBlindly(const Lockstep::AssetDatabase& assets, const Simulation::Course& course,
                  const Places& places, const Field& field, int seed);

// A quarter of all runners are people who jump all the time.
PlayedRound PlayAmongJumpers(const Lockstep::AssetDatabase& assets, const Simulation::Course& course,
                             const Places& places, const Field& field, int seed);

// The length in seconds of a round in which all runners know the way and make no mistakes.
float PlayAmongMasters(const Lockstep::AssetDatabase& assets, const Simulation::Course& course,
                       const Field& field);

}  // namespace Tools::Course

#pragma once

#include <array>
#include <map>
#include <set>
#include <string>
#include <vector>

#include "simulation/headless/CoursePlayer.h"
#include "simulation/headless/MatchSetup.h"
#include "simulation/model/assets/Map.h"

namespace Tools::Course {

// Two people run among the bots: who knows the way, and SlowHands.
enum Person { Player, Newcomer, People };

// Names places by what stands there: the piece, or the ground of a map that has none.
class Places {
public:
    explicit Places(const Simulation::Map& map);
    std::string NameAt(const Lockstep::FixedVector3& position) const;
    // How wide the ground is on which somebody runs along X or along Z.
    float WidthAt(const Lockstep::FixedVector3& position, bool isAlongX) const;

private:
    struct Ground {
        std::string Name;
        Lockstep::FixedVector3 Centre, Half;
    };
    std::vector<Ground> grounds_;
};

// How many run, and how many of them pass.
struct Field {
    int Runners = 32, Passing = 16;
};

// Every few metres one lies across the way.
struct Line {
    std::string Place;
    bool IsAlongX = false;  // who crosses it
    int Number = 0;

    friend auto operator<=>(const Line&, const Line&) = default;
};

struct PlayedRound {
    struct Fall {
        std::string Place;
        bool IsNewcomer = false;
        float Cost = 0;  // seconds until somebody was as far again; 0 if he never was
    };

    float Seconds = 0;  // until it was over
    bool WasTimeUp = false;
    float Overtime = 0;           // seconds beyond its time, which a ball game takes while nobody leads
    int Goals = 0;                // of both teams
    std::vector<float> Arrivals;  // in seconds
    int LeadChanges = 0;
    bool HasEarlyWinner = false;  // who led at half-time won
    std::array<bool, People> Passed{};
    std::array<float, People> Arrived{};  // in seconds; 0 for who didn't
    bool HasPlayerWon = false;
    std::array<std::map<std::string, float>, People> Spent;  // seconds at each place
    std::vector<Fall> Falls;
    std::map<std::string, int> Knocks;           // where somebody was knocked down, how often
    std::vector<std::string> Stops;              // where somebody stood for 5 s
    std::vector<std::pair<int, int>> Rows;       // of each runner: the row from which he started, his place
    std::map<std::pair<Line, int>, int> Strips;  // bots in each 2 m of a line across a wide way
    std::map<std::string, std::set<int>> Ways;   // who came through a waypoint
    std::vector<float> Crowds;                   // each second, of all bots the part in the fullest 4 m
};

// Where only one passes, the player and the newcomer each play a round of their own; all but the newcomer's
// result is of the player's.
PlayedRound PlayRound(const Lockstep::AssetDatabase& assets, const Simulation::Course& course,
                      const Places& places, const Field& field, int seed);

// How many seconds a round takes when all are people who know the way and never err.
float PlayAmongMasters(const Lockstep::AssetDatabase& assets, const Simulation::Course& course,
                       const Field& field);

}  // namespace Tools::Course

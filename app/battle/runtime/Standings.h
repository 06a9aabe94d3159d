#pragma once

#include <string>
#include <vector>

#include "simulation/model/frame/Frame.h"
#include "simulation/rules/characters/RoleRules.h"

namespace Fight {

class WatchedCourse;

// The players of the match that a course shows, with their places and scores. Without a match, each answer is
// 0, -1, false or empty.
//
//     if (const FightController* const course = FightBase::FightCtrl())
//         ShowPlace(course->Standings.GetPlayerRank(userId));
//
// `userId` tells which player. `playerRef` is his number among the runners of this match.
class Standings {
public:
    explicit Standings(const WatchedCourse& course) : course_(course) {}

    int ShowRandNum() const;  // how many players have passed this round
    int CountLeft() const;    // how many players are not out
    int GetPlayerRank(int userId) const;
    bool IsPassPlayer(int userId) const;
    // Numbers of the players who still run, in the order in which they were first seen.
    const std::vector<int>& RefreshNoPassPlayerRef();
    std::string GetName(int playerRef) const;
    int GetPlayerRefByUserId(int userId) const;  // -1 for nobody

    // ---- Teams

    std::vector<Simulation::TeamScoreData> GetTeamScores() const;
    // Team of the watched player, from 1; 0 where there are none, and -1 for somebody who does not run.
    int GetTeamIndex() const;
    int GetTeamIndex(int userId) const;
    bool IsTeammate(int userId) const;

    // The first role in `frame` for which `condition` holds, or null. `frame` may be null.
    template <class Condition>
    static const Simulation::Role* FindRole(const Simulation::Frame* frame, const Condition& condition) {
        if (frame)
            for (const auto [entity, role] : frame->Walk<Simulation::Role>())
                if (Simulation::RoleRules::TakesPart(*role) && condition(*role)) return role;
        return nullptr;
    }

private:
    const WatchedCourse& course_;
    std::vector<int> noPassPlayerRef_;
};

}  // namespace Fight

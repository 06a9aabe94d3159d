#pragma once

#include <string>
#include <vector>

#include "simulation/model/frame/Frame.h"
#include "simulation/rules/characters/RoleRules.h"

namespace Fight {

class WatchedCourse;

// Who takes part in the match that a course shows, and how he stands. Without a match, each answer is 0, -1,
// false, or nothing.
//
//     if (const FightController* const course = FightBase::FightCtrl())
//         ShowPlace(course->Standings.GetPlayerRank(userId));
//
// Players are meant by their number in the match (playerRef) or by their user id (uuid).
class Standings {
public:
    explicit Standings(const WatchedCourse& course) : course_(course) {}

    int ShowRandNum() const;  // how many have passed
    int GetPlayerRank(int uuid) const;
    bool IsPassPlayer(int uuid) const;
    // Those who still run, in the order in which they were seen first.
    const std::vector<int>& RefreshNoPassPlayerRef();
    std::string GetName(int playerRef) const;
    int GetPlayerRefByUserId(int userId) const;  // -1 for nobody

    // ---- Teams

    std::vector<Simulation::TeamScoreData> GetTeamScores() const;
    // Of the watched player.
    int GetTeamIndex() const;
    bool IsTeammate(int uuid) const;

    // The first one in `frame` for whom `condition` holds, or null. `frame` may be null.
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

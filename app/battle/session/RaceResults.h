#pragma once

#include <vector>

#include "platform/lockstep/numbers/Fixed.h"
#include "simulation/model/ViewEvents.schema.h"

namespace Quen {

// How the player fares in a match with others, and who passes from round to round. The game server hears of
// each of his rounds.
//
//     const RaceResults& results = MatchManager::Instance().Results;
//     if (results.IsSuccess(userId)) ShowPlace(results.rank);
class RaceResults {
public:
    // ---- Of the player's last round that was reported

    bool isSuccess = false;
    int rank = 0;

    // ---- Of everybody, by user id

    // As they were at the end of the last round.
    std::vector<int> passPlayerIds;
    // Those who have passed by now.
    std::vector<int> GetPassPlayer() const;
    bool IsSuccess(int playId) const;
    // What the player has collected in this round, alone or with others.
    int GetIntegralScore() const;

    // ---- What the battle tells

    void OnCourseLoaded() { statistics_ = {}; }
    void OnRaceStarted() { isNewRace_ = true; }
    void OnMatchDataNotice(const Simulation::EventMatchDataNotice& notice);
    void OnMultiResult(Lockstep::Fixed walkDistance, bool isPassed);
    // The first one of the last round.
    void RefreshChampion();

private:
    void SendGameAccounts(bool isPassed);

    // Of the player, in this round.
    struct Statistics {
        int JumpCount = 0;
        int SwoopCount = 0;
        int ShoveCount = 0;
        int ForwardDistance = 0;
        int SpeedReborn = 0;
        int SpeedDown = 0;
        int TeamRaceScore = 0;
    };
    Statistics statistics_;
    bool isNewRace_ = true;  // nothing was reported of it yet
};

}  // namespace Quen

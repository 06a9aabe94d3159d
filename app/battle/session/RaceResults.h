#pragma once

#include <deque>
#include <vector>

#include "framework/core/threading/Stay.h"
#include "platform/lockstep/numbers/Fixed.h"
#include "protocol/messages/race/Seasons.schema.h"
#include "simulation/model/ViewEvents.schema.h"
#include "simulation/model/frame/Frame.h"

namespace Quen {

// The results of the player in a match with others, and who passes from round to round. Each result is
// reported to the game server; after a lost connection, as soon as the client is back.
//
//     const RaceResults& results = MatchManager::Instance().Results;
//     if (results.IsSuccess(userId)) ShowPlace(results.rank);
class RaceResults {
public:
    // ---- Of the player's last round that was reported

    bool isSuccess = false;
    int rank = 0;

    // ---- Of everybody, by user id

    // The players who had passed when the last round ended.
    std::vector<int> passPlayerIds;
    // The players who have passed the present round so far.
    std::vector<int> GetPassPlayer() const;
    bool IsSuccess(int playId) const;
    // The score of the watched player in this round, alone or with others.
    int GetIntegralScore() const;

    // ---- What the battle tells

    void OnRaceStarted() { isNewRace_ = true; }
    void OnMatchDataNotice(const Simulation::EventMatchDataNotice& notice);
    void OnMultiResult(Lockstep::Fixed walkDistance, bool isPassed);
    // Finds the first three players of the match. Does nothing before the last round.
    void RefreshChampion();

    // Call it when a run has begun. After a return to the match, it adds the results that this client has
    // missed.
    void OnGameStarted(const Simulation::Frame& frame);

    // ---- What the game server has not heard

    void SendReports();
    // Drops reports that were not sent.
    void ForgetReports();

private:
    // `isWin` tells whether the player goes on to the next round.
    void AddReport(int round, bool isPassed, bool isWin);

    // What the player has done since his last result. It is kept when he returns to the match.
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
    bool isNewRace_ = true;  // no result of the present race was added yet
    int nextRound_ = 0;      // the first round without a result

    struct Report {
        Varnis::Ref<Kavra::Data::Proto::SeasonRaceItem> Result;
        Statistics Done;
        bool IsPassed = false;
        bool IsNewRace = false;
    };
    // True when the game server has the report.
    static Varnis::Task<bool> Send(Report report);
    Varnis::Task<> SendInTurn();

    std::deque<Report> reports_;
    Varnis::Stay sending_;
};

}  // namespace Quen

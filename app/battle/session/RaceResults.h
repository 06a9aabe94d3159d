#pragma once

#include <deque>
#include <memory>
#include <vector>

#include "framework/core/threading/Task.h"
#include "platform/lockstep/numbers/Fixed.h"
#include "protocol/messages/race/Seasons.schema.h"
#include "simulation/model/ViewEvents.schema.h"
#include "simulation/model/frame/Frame.h"

namespace Quen {

// How the player fares in a match with others, and who passes from round to round. The game server hears of
// each of his rounds, also when he was cut off at its end: then as soon as he is back.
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

    void OnRaceStarted() { isNewRace_ = true; }
    void OnMatchDataNotice(const Simulation::EventMatchDataNotice& notice);
    void OnMultiResult(Lockstep::Fixed walkDistance, bool isPassed);
    // The first one of the last round.
    void RefreshChampion();

    // Of a run that has begun. Whoever comes back late may have missed what became of him.
    void OnGameStarted(const Simulation::Frame& frame);

    // ---- What the game server has not heard

    void SendReports() { static_cast<void>(SendInTurn()); }
    // Those of a match that is over for him.
    void ForgetReports();

private:
    // Of a round, and whether he goes on.
    void AddReport(int round, bool isPassed, bool isWin);
    Varnis::Task<> SendInTurn();

    // Of the player, since his last result. Whoever comes back goes on with them.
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
    int nextRound_ = 0;      // without a result

    struct Report {
        Varnis::Ref<Kavra::Data::Proto::SeasonRaceItem> Result;
        Statistics Done;
        bool IsPassed = false;
        bool IsNewRace = false;
    };
    std::deque<Report> reports_;
    // Whoever waits for an answer belongs to the match of then.
    std::shared_ptr<const void> sending_;
};

}  // namespace Quen

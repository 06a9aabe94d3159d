#pragma once

#include <vector>

#include "app/battle/session/StoryReports.h"
#include "base/events/Event.h"
#include "framework/core/threading/Task.h"
#include "simulation/model/frame/Frame.h"

namespace Quen {

// Which game somebody plays alone.
enum class MatchState { TimeSingle = 0, StorySingle = 1, Match = 2 };

// What is special about a game that somebody plays alone, against the clock, in the story or to learn: what
// he has to do in it, his time, and the window at its end.
//
//     MatchManager::Instance().StartStory(102);
class SoloGame {
public:
    // ---- The story

    int StoryPointId = 0;
    // The conditions that the player has met so far. OnStoryGameCondCompleted tells of new ones.
    std::vector<int> StoryCompletedCondList;
    StoryReports Reports;

    // ---- By MatchManager, in this order

    // Writes into `config` what is played.
    void Begin(MatchState state, Simulation::RuntimeConfig& config);
    void OnRaceStarted();
    // The player has his result. Outside of the story it tells the game server, and comes back when that has
    // answered; its time is the one that counts.
    Varnis::Task<> LocalComplete(Lockstep::Fixed walkDistance);
    // Whether the end is shown at once, by a window of its own, in place of the result of a round.
    static bool HasOwnEnd();
    // Behind the battle.
    void ShowEnd() const;
    // That nobody has to teach him any more. Once more when the connection was lost meanwhile.
    static Varnis::Task<> TellFirstSteps();
    // Also of a game that was given up.
    void End() { storyTask_ = nullptr; }

private:
    void OnTaskLocal();
    Varnis::Ref<StoryModeArgs> StoryResult(std::int32_t map, bool isTimeUp) const;

    Varnis::Subscription storyTask_;
    Varnis::Ref<StoryModeArgs> storyResult_;
    double raceBegan_ = 0;  // in seconds of real time
};

}  // namespace Quen

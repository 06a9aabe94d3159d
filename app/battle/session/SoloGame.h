#pragma once

#include <vector>

#include "app/battle/session/StoryReports.h"
#include "base/events/Event.h"
#include "framework/core/threading/Task.h"
#include "simulation/model/frame/Frame.h"

namespace Quen {

// The kind of a game that is played alone.
enum class MatchState { TimeSingle = 0, StorySingle = 1, Match = 2 };

// What is special about games that are played alone, against the clock, in the story or as a tutorial: the
// task, the time, and the window at the end.
//
//     MatchManager::Instance().StartStory(102);
class SoloGame {
public:
    // ---- The story

    int StoryPointId = 0;
    // Ids of the conditions that the player has met so far. OnStoryGameCondCompleted tells that they have
    // changed.
    std::vector<int> StoryCompletedCondList;
    StoryReports Reports;

    // ---- A race against the clock

    // Whether the game server has timed the present one, or the last one. Otherwise it does not count.
    bool IsTimed = false;
    // Tells the game server that one begins.
    Varnis::Task<> BeginTrial(std::int32_t map);
    // Whether the last one took too long, by the time that counts. That can be so although the player has
    // reached the finish.
    static bool IsLate();

    // ---- For MatchManager, which calls them in this order

    // Writes the mode of the game and its target score into `config`.
    void Begin(MatchState state, Simulation::RuntimeConfig& config);
    void OnRaceStarted();
    // Call it when the player has his result. Outside of the story, the task reports the time to the game
    // server and waits for its answer; the time in that answer is the one that counts.
    Varnis::Task<> LocalComplete(Lockstep::Fixed walkDistance);
    // Whether a window of its own shows the end at once, in place of the result of a round.
    static bool HasOwnEnd();
    // Call it when the battle is over.
    void ShowEnd() const;
    // Tells the server that the player has finished the tutorial. MatchManager repeats it after a lost
    // connection.
    static Varnis::Task<> TellFirstSteps();
    // Call it at the end of each game, also of one that was given up.
    void End() { storyTask_ = nullptr; }

private:
    void OnTaskLocal();
    Varnis::Ref<StoryModeArgs> StoryResult(std::int32_t map, bool isTimeUp) const;

    Varnis::Subscription storyTask_;
    Varnis::Ref<StoryModeArgs> storyResult_;
    double raceBegan_ = 0;  // in seconds of real time
};

}  // namespace Quen

#pragma once

#include <chrono>
#include <optional>

#include "app/battle/session/MatchManager.h"
#include "app/core/ClientFollower.h"
#include "app/game/LocalResults.h"
#include "app/screens/hud/HUDType.h"
#include "framework/rooms/server/LocalRooms.h"
#include "simulation/headless/CoursePlayer.h"
#include "tools/pictures/ClientScreen.h"

namespace Pictures {

// The row of a course of data/battle/Map. std::invalid_argument, with what there is instead, when there is
// none.
int FindCourse(std::string_view map);

// Somebody who plays battles, in rooms inside this process. His client must be in the hub.
class PlayedMatch : public Varnis::ListenerOwner {
public:
    explicit PlayedMatch(ClientScreen& client);
    ~PlayedMatch();

    // Among bots, on any course that the server draws, or always on the one of that row.
    void BeginMatch(int map = 0);
    void BeginAlone(int map, Kavra::Data::Info::GameMode mode, Quen::MatchState state);
    // What he does in place of running along the course.
    std::optional<Simulation::Input> Does;

    // A frame of the client.
    static constexpr float FrameSeconds = 0.033f;
    void Pass();
    // What the display shows now, and for how many seconds.
    Quen::HUDType Shows() const noexcept { return shows_; }
    float Since() const noexcept { return since_; }
    // Or until it shows something else after that. TimeoutException when that does not come within five
    // minutes of the match.
    void PlayUntil(Quen::HUDType shows, float since);
    void PlayFor(float seconds);

    // Back to the hub.
    void Leave();

private:
    void OnRoom();
    void OnCalled();
    void PollInput(Lockstep::InputPoll& poll);
    void TurnCamera();

    ClientScreen& client_;
    Varnis::Rooms::LocalRooms rooms_;
    Quen::LocalResults results_{client_.Server()};
    Simulation::CoursePlayer player_;
    Quen::ClientFollower events_;
    int map_ = 0;
    bool isCalled_ = false;
    Quen::HUDType shows_{};
    float since_ = 0;
};

}  // namespace Pictures

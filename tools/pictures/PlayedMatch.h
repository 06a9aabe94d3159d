#pragma once

#include <chrono>
#include <optional>

#include "app/battle/session/MatchManager.h"
#include "app/core/ClientFollower.h"
#include "app/game/JudgedRooms.h"
#include "app/screens/hud/HUDType.h"
#include "framework/rooms/server/LocalRooms.h"
#include "simulation/headless/CoursePlayer.h"
#include "tools/pictures/ClientScreen.h"

namespace Pictures {

// The row of a course in data/battle/Map. Raises std::invalid_argument with a list of all courses if there is
// no such course.
int FindCourse(std::string_view map);

// Plays battles with a client, in rooms inside this process. The client must show the hub.
class PlayedMatch : public Varnis::ListenerOwner {
public:
    explicit PlayedMatch(ClientScreen& client);
    ~PlayedMatch();

    // A match among bots. `map` is the row of its course; with 0 the server chooses one.
    void BeginMatch(int map = 0);
    void BeginAlone(int map, Kavra::Data::Info::GameMode mode, Quen::MatchState state);
    // The input of the player. Without a value, the player runs along the course.
    std::optional<Simulation::Input> Does;

    // Pass runs one frame of the client.
    static constexpr float FrameSeconds = 0.033f;
    void Pass();
    // What the display shows now, and for how many seconds.
    Quen::HUDType Shows() const noexcept { return shows_; }
    float Since() const noexcept { return since_; }
    // Plays until the display has shown this for `since` seconds, or has shown it and then something else.
    // Raises a TimeoutException after five minutes of the match.
    void PlayUntil(Quen::HUDType shows, float since);
    void PlayFor(float seconds);

    // Returns to the hub.
    void Leave();

private:
    void OnRoom();
    void OnCalled();
    void PollInput(Lockstep::InputPoll& poll);
    void TurnCamera();

    ClientScreen& client_;
    Varnis::Rooms::LocalRooms rooms_{Quen::JudgedRooms([this]() -> auto& { return client_.Server(); })};
    Simulation::CoursePlayer player_;
    Quen::ClientFollower events_;
    int map_ = 0;
    bool isCalled_ = false;
    Quen::HUDType shows_{};
    float since_ = 0;
};

}  // namespace Pictures

#pragma once

#include <chrono>
#include <functional>
#include <string>

#include "app/core/ClientFollower.h"
#include "app/game/Game.h"
#include "platform/lockstep/run/Callbacks.h"
#include "simulation/headless/CoursePlayer.h"

namespace Quen {

// The whole client without a screen, which plays by itself: it logs in, looks for a match, and runs through
// it to its end.
//
//     Game game({.Lobby = {.Folder = "build/lobby"}});
//     MatchClient client(game, "ann");
//     while (!client.IsOver()) client.Step(std::chrono::milliseconds(16));
class MatchClient : public Varnis::ListenerOwner {
public:
    // Starts the game.
    MatchClient(Game& game, std::string account);

    // Runs one frame.
    void Step(std::chrono::nanoseconds frameTime);

    // Whether the player has reached the lobby.
    bool IsAtHome() const noexcept { return isAtHome_; }
    // Looks for a match in the next frame in which the player is in the lobby.
    void LookForMatch() noexcept { wantsMatch_ = true; }
    // Whether the match is over for this player.
    bool IsOver() const noexcept { return isOver_; }
    // Null outside of battles.
    const Simulation::Frame* VerifiedFrame() const;
    // How often the player confirms what a window asks.
    double SecondsBetweenAnswers = 1;

private:
    Varnis::Task<> LogIn();
    Varnis::Task<> EnterQueue();
    void AnswerQuestions();

    void OnExitBattle() { hasLeft_ = true; }
    void SeeWhetherItIsOver();
    void OnGameStarted(Lockstep::Game& game);
    void OnGameDestroyed(Lockstep::Game&) { game_ = nullptr; }
    void Play(Lockstep::InputPoll& poll);

    const std::string account_;
    double answersAt_ = 0;
    bool isLoggingIn_ = false;
    bool isAtHome_ = false;
    bool wantsMatch_ = false;
    bool hasLeft_ = false;  // the player is out of the battle; after a lost connection he may return
    double secondsOutside_ = 0;
    bool isOver_ = false;
    const Lockstep::Game* game_ = nullptr;
    Simulation::CoursePlayer player_;
    Varnis::Subscription steers_;
    ClientFollower client_;
};

}  // namespace Quen

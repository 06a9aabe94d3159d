#pragma once

#include <functional>
#include <map>
#include <string>

#include "platform/lockstep/systems/SystemBase.h"
#include "simulation/model/frame/Frame.h"

namespace Simulation {

// A system with work between two rounds. In each round after the first, OnInit is called again.
class RoundSystem : public Lockstep::SystemBase {
public:
    // Called while everything is still on the course.
    virtual void EndRound(Frame&) {}
};

// Begins a new match.
class GameSystem : public Lockstep::SystemBase {
public:
    void OnInit(Lockstep::FrameBase& frame) override;
};

// Executes the commands that players send, each for the player's character.
class CommandSystem : public Lockstep::SystemBase {
public:
    void Update(Lockstep::FrameBase& frame) override;
};

// Calls listeners by name, for action scripts. The listeners are no part of the frame.
class NotifySystem : public Lockstep::SystemBase {
public:
    using Listener = std::function<void(Frame& frame, Lockstep::EntityRef entity)>;

    // Replaces an earlier listener of this name.
    void AddListen(const std::string& name, Listener listener) { listeners_[name] = std::move(listener); }
    void DoListen(Frame& frame, Lockstep::EntityRef entity, const std::string& name) const;

private:
    std::map<std::string, Listener> listeners_;
};

}  // namespace Simulation

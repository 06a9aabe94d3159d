#pragma once

#include <functional>
#include <map>
#include <string>

#include "platform/lockstep/systems/BuiltInSystems.h"
#include "simulation/model/frame/Frame.h"

namespace Simulation {

// Begins a new match.
class GameSystem : public Lockstep::SystemBase {
public:
    void OnInit(Lockstep::FrameBase& frame) override;
};

// Executes what players want done once, each for the player's character.
class CommandSystem : public Lockstep::SystemBase {
public:
    void Update(Lockstep::FrameBase& frame) override;
};

// Calls listeners by name, for action scripts. They are no part of the frame.
class NotifySystem : public Lockstep::SystemBase {
public:
    using Listener = std::function<void(Frame& frame, Lockstep::EntityRef entity)>;

    // Takes the place of an earlier one with this name.
    void AddListen(const std::string& name, Listener listener) { listeners_[name] = std::move(listener); }
    void DoListen(Frame& frame, Lockstep::EntityRef entity, const std::string& name) const;

private:
    std::map<std::string, Listener> listeners_;
};

// Places in the list for rules that are still to come.
class FightSystem : public Lockstep::SystemBase {};
class TeachSystem : public Lockstep::SystemBase {};
class GTaskSystem : public Lockstep::SystemBase {};
class FirstSystem : public Lockstep::SystemBase {};
class ItemSystem : public Lockstep::SystemBase {};
class RoleSystem : public Lockstep::SystemBase {};
class BotSystem : public Lockstep::SystemBase {};
class ActionSystem : public Lockstep::SystemBase {};
class LastSystem : public Lockstep::SystemBase {};

namespace SystemSetup {

// The systems of a battle, in the order in which they run and hear signals. Also sets up ObjectLayer.
std::vector<std::unique_ptr<Lockstep::SystemBase>> CreateSystems(
    const RuntimeConfig& gameConfig, const Lockstep::SimulationConfig& simulationConfig);

}  // namespace SystemSetup
}  // namespace Simulation

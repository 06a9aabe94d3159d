#pragma once

#include "simulation/model/FrameTables.schema.h"
#include "simulation/model/frame/FrameAssets.h"
#include "simulation/model/frame/FrameSignals.h"
#include "simulation/model/frame/Globals.h"
#include "simulation/model/frame/RoleContext.h"
#include "simulation/model/frame/RuntimeConfig.h"

namespace Simulation {

struct ObstacleHooks;

// The state of a battle after one tick.
class Frame : public Lockstep::FrameBase {
public:
    Frame(const Lockstep::FrameContext& context, const Lockstep::RuntimeConfigBase& config);

    // Registers all components, once in a process. The first frame does it, too.
    static void InitStatic();

    FrameSignals Signals;
    FrameEvents Events;
    const FrameAssets Assets;
    const ObstacleHooks& Obstacles;
    Simulation::RoleContext RoleContext;

    _globals_& Global() noexcept { return global_; }
    const _globals_& Global() const noexcept { return global_; }
    // The configuration of the round that is played.
    Simulation::RuntimeConfig& RuntimeConfig() noexcept {
        return static_cast<Simulation::RuntimeConfig&>(Config());
    }
    const Simulation::RuntimeConfig& RuntimeConfig() const noexcept {
        return static_cast<const Simulation::RuntimeConfig&>(Config());
    }
    // The last round that the view has announced, which is not played yet while players still come to it.
    int AnnouncedRound() const noexcept { return AnnouncedConfig().Round(); }

    // Null for a player who has sent no data.
    const RuntimePlayer* GetPlayerData(int player) const noexcept {
        return static_cast<const RuntimePlayer*>(PlayerData(player));
    }
    // What the player's buttons and stick do in this tick. Rules may change it for the systems that run
    // later. Both functions raise std::out_of_range for an unknown player number.
    Input& GetPlayerInput(int player);
    // Of each button, this only takes over whether it is down. It counts as pressed in the first tick alone.
    void SetPlayerInput(int player, const Input& input);

    // The match itself. Raises std::invalid_argument before it has begun.
    Simulation::Fight& fight() { return GetSingleton<Simulation::Fight>(); }
    const Simulation::Fight& fight() const { return GetSingleton<Simulation::Fight>(); }

    bool IsBetweenRounds() const override { return global_.State == EGameplayState::None; }

private:
    void ReadPlayerInput(int player, Lockstep::FrameSerializer& input) override;

    _globals_& global_;
};

}  // namespace Simulation

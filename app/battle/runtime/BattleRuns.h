#pragma once

#include <string_view>

#include "app/core/Singleton.h"
#include "platform/lockstep/run/Runner.h"
#include "simulation/obstacles/RulesDefinition.h"

namespace Fight {

// Computes the battles of this client: holds their data and rules, and the runs in progress. FightModel steps
// the runs once a frame.
class BattleRuns : public Quen::Singleton<BattleRuns> {
public:
    BattleRuns();

    const Lockstep::AssetDatabase& Assets() const noexcept { return assets_; }
    // `name` as in the texts of data/battle, such as "Map/Meadow/Meadow". Null when there is no such asset.
    const Lockstep::AssetBase* GetDetsimAsset(std::string_view name) const;
    Lockstep::Runners& Runners() noexcept { return runners_; }

private:
    const Lockstep::AssetDatabase assets_;
    const Simulation::RulesDefinition definition_;
    Lockstep::Runners runners_;
};

}  // namespace Fight

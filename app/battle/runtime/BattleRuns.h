#pragma once

#include <string_view>

#include "app/core/Singleton.h"
#include "platform/lockstep/run/Runner.h"
#include "simulation/obstacles/RulesDefinition.h"

namespace Fight {

// What this client computes battles with: their data, their rules, and the runs that go on. FightModel steps
// them once in each frame.
class BattleRuns : public Quen::Singleton<BattleRuns> {
public:
    BattleRuns();

    const Lockstep::AssetDatabase& Assets() const noexcept { return assets_; }
    // By the name that it has in texts, "Map/Meadow/Meadow". Null when there is none.
    const Lockstep::AssetBase* GetDetsimAsset(std::string_view name) const;
    Lockstep::Runners& Runners() noexcept { return runners_; }

private:
    const Lockstep::AssetDatabase assets_;
    const Simulation::RulesDefinition definition_;
    Lockstep::Runners runners_;
};

}  // namespace Fight

#pragma once

#include "platform/lockstep/frame/FrameBase.h"
#include "simulation/model/BattleAssets.schema.h"

namespace Simulation {

// The assets of a battle by their kinds. An asset that is missing or of another kind gives null and a warning
// in the log. An empty reference gives null.
class FrameAssets {
public:
    explicit FrameAssets(const Lockstep::FrameBase& frame) : frame_(frame) {}

    const Simulation::PlatformConfig* PlatformConfig(AssetRefPlatformConfig asset) const {
        return Find(asset);
    }
    const Simulation::GMainTaskConfig* GMainTaskConfig(AssetRefGMainTaskConfig asset) const {
        return Find(asset);
    }
    const Simulation::FightConfig* FightConfig(AssetRefFightConfig asset) const { return Find(asset); }
    const Simulation::MapSetting* MapSetting(AssetRefMapSetting asset) const { return Find(asset); }
    const Simulation::GroundConfig* GroundConfig(AssetRefGroundConfig asset) const { return Find(asset); }
    const Simulation::LevelConfig* LevelConfig(AssetRefLevelConfig asset) const { return Find(asset); }
    const Simulation::SkillConfig* SkillConfig(AssetRefSkillConfig asset) const { return Find(asset); }
    const Simulation::RoleConfig* RoleConfig(AssetRefRoleConfig asset) const { return Find(asset); }

    const Simulation::CharacterController3DConfig* CharacterController3DConfig(
        Lockstep::AssetRef<Simulation::CharacterController3DConfig> asset) const {
        return Find(asset);
    }
    const Lockstep::MapAsset* Map(Lockstep::AssetRef<Lockstep::MapAsset> asset) const { return Find(asset); }
    const Lockstep::SimulationConfig* SimulationConfig(
        Lockstep::AssetRef<Lockstep::SimulationConfig> asset) const {
        return Find(asset);
    }
    const Lockstep::EntityView* View(Lockstep::AssetRef<Lockstep::EntityView> asset) const {
        return Find(asset);
    }
    const Lockstep::EntityView* View(std::string_view path,
                                     Lockstep::DatabaseKind databases = Lockstep::DatabaseKind::Match) const {
        return frame_.FindAsset<Lockstep::EntityView>(path, databases);
    }
    const Lockstep::EntityPrototype* Prototype(Lockstep::AssetRef<Lockstep::EntityPrototype> asset) const {
        return Find(asset);
    }
    const Lockstep::EntityPrototype* Prototype(
        std::string_view path, Lockstep::DatabaseKind databases = Lockstep::DatabaseKind::Match) const {
        return frame_.FindAsset<Lockstep::EntityPrototype>(path, databases);
    }

private:
    template <class T>
    const T* Find(Lockstep::AssetRef<T> asset) const {
        return frame_.FindAsset(asset);
    }

    const Lockstep::FrameBase& frame_;
};

}  // namespace Simulation

#pragma once

#include <string>

#include "platform/lockstep/frame/GameDefinition.h"

namespace Simulation {

struct ObstacleHooks;

// Makes a game of the lockstep layer a battle, except for its systems and obstacles, which stand in libraries
// above.
class BattleDefinition : public Lockstep::GameDefinition {
public:
    // When the referee has computed a frame differently, this client writes its own one as text into this
    // folder.
    explicit BattleDefinition(std::string dumpFolder) : dumpFolder_(std::move(dumpFolder)) {}

    std::uint64_t Schema() const override;
    std::unique_ptr<Lockstep::RuntimeConfigBase> CreateConfig() const override;
    std::string DifferenceOf(const Lockstep::RuntimeConfigBase& one,
                             const Lockstep::RuntimeConfigBase& other) const override;
    std::unique_ptr<Lockstep::RuntimePlayerBase> CreatePlayer() const override;
    std::unique_ptr<Lockstep::FrameBase> CreateFrame(
        const Lockstep::FrameContext& context, const Lockstep::RuntimeConfigBase& config) const override;
    virtual const ObstacleHooks& Obstacles() const;
    int InputSize() const override;
    void AddCommands(Lockstep::CommandFactory& commands) const override;
    void SerializeAsset(Lockstep::BitStream& stream,
                        std::shared_ptr<Lockstep::AssetBase>& asset) const override;
    void OnChecksumsDiffer(const Lockstep::FrameBase& frame, int tick,
                           std::string_view client) const override;

private:
    std::string dumpFolder_;
};

}  // namespace Simulation

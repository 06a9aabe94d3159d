#pragma once

#include <memory>
#include <string_view>

#include "platform/lockstep/frame/FrameBase.h"
#include "platform/lockstep/frame/RuntimeConfigBase.h"

namespace Lockstep {

class CommandFactory;

// All that this layer has to know about a game. One object serves any number of runs.
class GameDefinition {
public:
    virtual ~GameDefinition() = default;

    // Changes with every change to records, inputs or rules: machines with different numbers cannot play
    // together, and no snapshot passes between them.
    virtual std::uint64_t Schema() const = 0;

    virtual std::unique_ptr<RuntimeConfigBase> CreateConfig() const = 0;
    std::unique_ptr<RuntimeConfigBase> CopyConfig(const RuntimeConfigBase& config) const;
    void WriteConfig(BitStream& stream, const RuntimeConfigBase& config) const;
    // Raises std::out_of_range when the stream holds none.
    std::unique_ptr<RuntimeConfigBase> ReadConfig(BitStream& stream) const;
    // The first field in which they differ, for logs. Empty when there is none.
    virtual std::string DifferenceOf(const RuntimeConfigBase& one, const RuntimeConfigBase& other) const = 0;
    virtual std::unique_ptr<RuntimePlayerBase> CreatePlayer() const = 0;
    virtual SystemList CreateSystems(const RuntimeConfigBase& config,
                                     const SimulationConfig& simulation) const = 0;
    virtual std::unique_ptr<FrameBase> CreateFrame(const FrameContext& context,
                                                   const RuntimeConfigBase& config) const = 0;

    // How many bytes a player's input takes on its way.
    virtual int InputSize() const = 0;
    virtual void AddCommands(CommandFactory&) const {}

    // Reads or writes an asset that was made for one match, with its type. A game without such assets needs
    // none of this.
    virtual void SerializeAsset(BitStream&, std::shared_ptr<AssetBase>&) const {
        throw std::invalid_argument("this game sends no assets");
    }
    // All dynamic assets; null for none.
    void WriteAssets(BitStream& stream, const AssetDatabase* assets) const;
    std::shared_ptr<const AssetDatabase> ReadAssets(BitStream& stream) const;

    // This client and another one computed different frames in `tick`. `frame` is what became of this one's
    // since then. Called once in a run, to write a dump.
    virtual void OnChecksumsDiffer(const FrameBase& frame, int tick, std::string_view client) const = 0;
};

}  // namespace Lockstep

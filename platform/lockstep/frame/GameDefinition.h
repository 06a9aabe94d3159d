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

    // A number that changes with every change to records, inputs or rules. Clients with different numbers
    // cannot play together or exchange snapshots.
    virtual std::uint64_t Schema() const = 0;

    virtual std::unique_ptr<RuntimeConfigBase> CreateConfig() const = 0;
    std::unique_ptr<RuntimeConfigBase> CopyConfig(const RuntimeConfigBase& config) const;
    void WriteConfig(BitStream& stream, const RuntimeConfigBase& config) const;
    // Raises std::out_of_range when the stream holds no configuration.
    std::unique_ptr<RuntimeConfigBase> ReadConfig(BitStream& stream) const;
    // The first field in which the two differ, for logs. Empty when they are equal.
    virtual std::string DifferenceOf(const RuntimeConfigBase& one, const RuntimeConfigBase& other) const = 0;
    virtual std::unique_ptr<RuntimePlayerBase> CreatePlayer() const = 0;
    virtual SystemList CreateSystems(const RuntimeConfigBase& config,
                                     const SimulationConfig& simulation) const = 0;
    virtual std::unique_ptr<FrameBase> CreateFrame(const FrameContext& context,
                                                   const RuntimeConfigBase& config) const = 0;

    // The size of one player's input in bytes, at most MaxInputSize.
    virtual int InputSize() const = 0;
    virtual void AddCommands(CommandFactory&) const {}

    // Reads or writes an asset that was made for one match, with its type. A game without such assets need
    // not override this.
    virtual void SerializeAsset(BitStream&, std::shared_ptr<AssetBase>&) const {
        throw std::invalid_argument("this game sends no assets");
    }
    // All dynamic assets; null for none.
    void WriteAssets(BitStream& stream, const AssetDatabase* assets) const;
    std::shared_ptr<const AssetDatabase> ReadAssets(BitStream& stream) const;

    // Called once in a run, to write a dump, when this client and `client` computed different frames in
    // `tick`. `frame` is this client's newest frame, from that tick or a later one.
    virtual void OnChecksumsDiffer(const FrameBase& frame, int tick, std::string_view client) const = 0;
};

}  // namespace Lockstep

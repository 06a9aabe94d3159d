#include "simulation/model/frame/BattleDefinition.h"

#include "framework/io/files/CFiles.h"
#include "platform/lockstep/stream/FrameSerializer.h"
#include "simulation/model/frame/FrameDump.h"
#include "simulation/model/frame/ObstacleHooks.h"
#include "simulation/model/records/FramePrinter.h"
#include "simulation/model/systems/Commands.h"
#include "simulation/model/text/AssetKinds.h"

namespace Simulation {
namespace {

// To be raised with every change to the rules, to the globals and to the start records. Changes to components
// count by themselves.
constexpr std::uint64_t RulesVersion = 13;

}  // namespace

std::uint64_t BattleDefinition::Schema() const {
    return RecordsVersion + RulesVersion;
}

std::unique_ptr<Lockstep::RuntimeConfigBase> BattleDefinition::CreateConfig() const {
    return std::make_unique<RuntimeConfig>();
}

std::string BattleDefinition::DifferenceOf(const Lockstep::RuntimeConfigBase& one,
                                           const Lockstep::RuntimeConfigBase& other) const {
    return FirstDifference(DumpConfig(static_cast<const RuntimeConfig&>(one)),
                           DumpConfig(static_cast<const RuntimeConfig&>(other)));
}

std::unique_ptr<Lockstep::RuntimePlayerBase> BattleDefinition::CreatePlayer() const {
    return std::make_unique<RuntimePlayer>();
}

std::unique_ptr<Lockstep::FrameBase> BattleDefinition::CreateFrame(
    const Lockstep::FrameContext& context, const Lockstep::RuntimeConfigBase& config) const {
    return std::make_unique<Frame>(context, config);
}

const ObstacleHooks& BattleDefinition::Obstacles() const {
    static const ObstacleHooks none;
    return none;
}

int BattleDefinition::InputSize() const {
    auto stream = Lockstep::BitStream::ForMeasuring();
    Lockstep::FrameSerializer serializer(stream);
    Input::Write(serializer, {});
    return static_cast<int>((stream.Position() + 7) / 8);
}

void BattleDefinition::AddCommands(Lockstep::CommandFactory& commands) const {
    commands.Add<CommandTest>();
}

void BattleDefinition::SerializeAsset(Lockstep::BitStream& stream,
                                      std::shared_ptr<Lockstep::AssetBase>& asset) const {
    const Lockstep::AssetBase* const given = asset.get();
    const AssetKind* kind = given ? AssetKind::Find(typeid(*given)) : nullptr;
    std::optional<std::string> name = kind ? std::string(kind->Name) : "";
    stream.Serialize(name);
    if (stream.IsReading()) kind = AssetKind::Find(name.value_or(""));
    if (!kind) throw std::invalid_argument("an asset of an unknown kind");
    if (stream.IsReading()) asset = kind->Make();
    Lockstep::FrameSerializer serializer(stream);
    kind->Serialize(serializer, *asset);
}

void BattleDefinition::OnChecksumsDiffer(const Lockstep::FrameBase& frame, int tick,
                                         std::string_view client) const {
    const std::string path = dumpFolder_ + "/frame" + std::to_string(frame.Number()) + ".txt";
    try {
        Varnis::IO::CFiles::WriteAllText(path, DumpFrame(static_cast<const Frame&>(frame)));
    } catch (const Varnis::IOException&) {
        return frame.Log(Lockstep::LogLevel::Error, "cannot write " + path);
    }
    frame.Log(Lockstep::LogLevel::Error, path + " is what followed from tick " + std::to_string(tick) +
                                             ", which " + std::string(client) + " computed differently");
}

}  // namespace Simulation

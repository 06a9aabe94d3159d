#include "simulation/model/frame/RuntimeConfig.h"

#include "platform/lockstep/stream/FrameSerializer.h"

namespace Simulation {
namespace {

// Bytes; longer start data are not sent.
constexpr std::size_t MaxSize = 8192;

std::vector<std::uint8_t> BytesOf(const Lockstep::BitStream& stream) {
    std::vector<std::uint8_t> bytes = stream.ToBytes();
    if (bytes.size() > MaxSize) throw std::length_error("start data of more than 8192 bytes");
    return bytes;
}

}  // namespace

void RuntimePlayer::SerializeUserData(Lockstep::BitStream& stream) {
    Lockstep::FrameSerializer serializer(stream);
    serializer.Serialize(UserID);
    serializer.Serialize(PlayerType);
    serializer.Serialize(Nickname);
    serializer.Serialize(PlayerPrototype);
    serializer.Serialize(SkinId);
    serializer.Serialize(skill.type);
    serializer.Serialize(skill.maxCD);
    serializer.Serialize(taskConfig);
    serializer.Serialize(isStatistics);
    serializer.Serialize(teamID);
}

std::vector<std::uint8_t> RuntimePlayer::ToByteArray(const RuntimePlayer& player) {
    Lockstep::BitStream stream;
    RuntimePlayer(player).SerializeUserData(stream);
    return BytesOf(stream);
}

RuntimePlayer RuntimePlayer::FromByteArray(std::span<const std::uint8_t> bytes) {
    Lockstep::BitStream stream(bytes);
    RuntimePlayer player;
    player.SerializeUserData(stream);
    return player;
}

void RuntimeConfig::SerializeUserData(Lockstep::BitStream& stream) {
    Lockstep::FrameSerializer serializer(stream);
    serializer.Serialize(PlayerCount);
    serializer.Serialize(WaitingTime);
    serializer.Serialize(StartTime);
    serializer.Serialize(MaxTime);
    serializer.Serialize(MapSetting);
    serializer.Serialize(MaxPassCount);
    serializer.Serialize(isNormal);
    serializer.Serialize(RoundCount);
    serializer.Serialize(vipId);
    serializer.Serialize(TargetScore);
    serializer.Serialize(LevelType);
    serializer.Serialize(GameMode);
    auto count = static_cast<std::uint32_t>(AIPlayers.size());
    serializer.Serialize(count);
    if (stream.IsReading()) AIPlayers.clear();
    // A reader adds the players one by one, since a false number could ask for any amount of memory.
    for (std::uint32_t i = 0; i < count; ++i)
        (stream.IsReading() ? AIPlayers.emplace_back() : AIPlayers[i]).SerializeUserData(stream);
    serializer.Serialize(levelSetId);
}

void RuntimeConfig::Assign(const RuntimeConfigBase& other) {
    *this = static_cast<const RuntimeConfig&>(other);
}

void RuntimeConfig::TakeRound(const RuntimeConfigBase& next) {
    const auto& config = static_cast<const RuntimeConfig&>(next);
    Seed = config.Seed;
    Map = config.Map;
    PlayerCount = config.PlayerCount;
    WaitingTime = config.WaitingTime;
    StartTime = config.StartTime;
    MaxTime = config.MaxTime;
    MapSetting = config.MapSetting;
    MaxPassCount = config.MaxPassCount;
    LevelType = config.LevelType;
    AIPlayers = config.AIPlayers;
    RoundCount = config.RoundCount;
    TargetScore = config.TargetScore;
}

std::vector<std::uint8_t> RuntimeConfig::ToByteArray(const RuntimeConfig& config) {
    Lockstep::BitStream stream;
    RuntimeConfig(config).Serialize(stream);
    return BytesOf(stream);
}

RuntimeConfig RuntimeConfig::FromByteArray(std::span<const std::uint8_t> bytes) {
    Lockstep::BitStream stream(bytes);
    RuntimeConfig config;
    config.Serialize(stream);
    return config;
}

std::string RuntimeConfig::Dump() const {
    return "\nSeed: " + std::to_string(Seed) + "\nMap.Guid: " + Map.Id.ToString() +
           "\nSimulationConfig.Guid: " + SimulationConfig.Id.ToString() + "\n";
}

}  // namespace Simulation

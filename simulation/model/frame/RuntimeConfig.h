#pragma once

#include <optional>
#include <string>

#include "platform/lockstep/frame/RuntimeConfigBase.h"
#include "simulation/model/BattleAssets.schema.h"
#include "simulation/model/Characters.schema.h"
#include "simulation/model/Enumerations.schema.h"

namespace Simulation {

// A participant in a battle, a person or a bot.
class RuntimePlayer : public Lockstep::RuntimePlayerBase {
public:
    std::int32_t UserID = 0;
    std::int32_t PlayerType = 0;  // an EPlayerType
    std::optional<std::string> Nickname;
    Lockstep::AssetRef<Lockstep::EntityPrototype> PlayerPrototype;  // without one, there is no character
    std::int32_t SkinId = 0;
    PlayerSkill skill;
    AssetRefGMainTaskConfig taskConfig;
    bool isStatistics = false;  // counts what tasks ask for, also without tasks
    std::uint8_t teamID = 0;    // from 1; 0 for any

    void SerializeUserData(Lockstep::BitStream& stream) override;
    // Raises std::length_error for more than 8192 bytes.
    static std::vector<std::uint8_t> ToByteArray(const RuntimePlayer& player);
    // Raises std::out_of_range when the bytes end too early.
    static RuntimePlayer FromByteArray(std::span<const std::uint8_t> bytes);
};

// What a battle starts from. Each round brings a new one, of which the match takes some fields.
class RuntimeConfig : public Lockstep::RuntimeConfigBase {
public:
    std::uint8_t PlayerCount = 0;  // the greatest number of characters
    Lockstep::Fixed WaitingTime;   // these three in seconds
    Lockstep::Fixed StartTime;
    Lockstep::Fixed MaxTime;  // of the race; 0 for no end
    AssetRefMapSetting MapSetting;
    std::uint8_t MaxPassCount = 0;  // how many pass the round; 0 for any number
    Simulation::LevelType LevelType{};
    Simulation::GameMode GameMode{};
    bool isNormal = false;  // false for a test
    std::vector<RuntimePlayer> AIPlayers;
    std::int32_t RoundCount = 0;   // the number of this round, from 0
    std::int32_t TargetScore = 0;  // 0 for the usual score
    std::int32_t vipId = 0;        // the user id of the guest of honour, who gets the middle seat
    std::int32_t levelSetId = 0;   // from 1, in the map's level configuration; 0 for none

    void SerializeUserData(Lockstep::BitStream& stream) override;
    void Assign(const RuntimeConfigBase& other) override;
    void TakeRound(const RuntimeConfigBase& next) override;
    int Round() const override { return RoundCount; }

    // These two raise the same errors as those of RuntimePlayer.
    static std::vector<std::uint8_t> ToByteArray(const RuntimeConfig& config);
    static RuntimeConfig FromByteArray(std::span<const std::uint8_t> bytes);
    // Which battle this is, for logs.
    std::string Dump() const;
};

}  // namespace Simulation

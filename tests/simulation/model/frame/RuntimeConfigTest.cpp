/*
 * Tests how the settings of a match are turned into bytes and back, and how the settings of a new
 * round are merged into them. One filled configuration serves the tests: its bits are read at
 * fixed places, it makes the round trip, and its bytes are damaged to see that reading fails. The
 * places matter because both ends must agree on them without any field names in the data.
 */
#include "simulation/model/frame/RuntimeConfig.h"

namespace Simulation {
namespace {

RuntimePlayer MakePlayer() {
    RuntimePlayer player;
    player.UserID = 12;
    player.PlayerType = 2;
    player.Nickname = "Zoë";
    player.PlayerPrototype.Id.Value = -5;
    // Raw numbers have 16 fractional bits, so -1.5 is -98304. This is one step below it and would
    // show any rounding on the way.
    player.skill = {.type = SkillType::Hit, .maxCD = Lockstep::Fixed::FromRaw(-98305)};
    player.isStatistics = true;
    player.teamID = 200;
    return player;
}

RuntimeConfig MakeConfig() {
    RuntimeConfig config;
    config.Seed = 1;
    config.Map.Id.Value = 2;
    config.PlayerCount = 30;
    config.MaxTime = 180;
    config.MapSetting.Id.Value = 6;
    config.LevelType = LevelType::Integral;
    config.GameMode = GameMode::TeamChallenge;
    config.isNormal = true;
    config.RoundCount = 0x12345678;
    config.TargetScore = 8;
    config.levelSetId = 9;
    config.AIPlayers = {MakePlayer(), RuntimePlayer()};
    return config;
}

// Checks at which bit each value begins.
TEST(RuntimeConfig, TravelsBitByBit) {
    const std::vector<std::uint8_t> bytes = RuntimeConfig::ToByteArray(MakeConfig());
    const auto bits = [&](std::size_t place, int count) {
        Lockstep::BitStream stream(bytes);
        std::uint64_t value = 0;
        // Skips the bits before the place one by one; the read after the loop replaces what these
        // left in value.
        for (; place > 0; --place) stream.SerializeBits(value, 1);
        stream.SerializeBits(value, count);
        return value;
    };
    EXPECT_EQ(bits(0, 32), 1u);
    EXPECT_EQ(bits(32, 64), 2u);
    EXPECT_EQ(bits(160, 8), 30u);
    // MaxTime travels as a fixed-point number, 180 * 65536, not as a plain integer.
    EXPECT_EQ(bits(296, 64), 180u << 16);
    EXPECT_EQ(bits(360, 64), 6u);
    EXPECT_EQ(bits(432, 1), 1u);
    // The flag takes bit 432 alone, so RoundCount begins in the middle of a byte: 433 is bit 1 of
    // byte 54.
    EXPECT_EQ(bits(433, 32), 0x12345678u) << "a flag is a single bit";
    EXPECT_EQ(bits(497, 32), 8u);
    EXPECT_EQ(bits(529, 32), 4u);
    EXPECT_EQ(bits(561, 32), 3u);
    EXPECT_EQ(bits(593, 32), 2u);
    EXPECT_EQ(bits(625, 32), 12u);
}

TEST(RuntimeConfig, ComesBackAsItWas) {
    const RuntimeConfig config = RuntimeConfig::FromByteArray(RuntimeConfig::ToByteArray(MakeConfig()));
    EXPECT_EQ(RuntimeConfig::ToByteArray(config), RuntimeConfig::ToByteArray(MakeConfig()));
    ASSERT_EQ(config.AIPlayers.size(), 2u);
    EXPECT_EQ(config.AIPlayers[0].Nickname, "Zoë");
    // The second player was left as constructed, and a name that is missing must come back as
    // missing.
    EXPECT_EQ(config.AIPlayers[1].Nickname, std::nullopt);
    EXPECT_EQ(config.AIPlayers[0].skill.maxCD.Raw, -98305);
    EXPECT_EQ(config.AIPlayers[0].PlayerPrototype.Id.Value, -5);
    EXPECT_EQ(config.levelSetId, 9);
    EXPECT_EQ(config.Dump(),
              "\nSeed: 1\nMap.Guid: [0000000000000002]\nSimulationConfig.Guid: [0000000000000000]\n");
}

TEST(RuntimeConfig, BrokenBytesAreRefused) {
    std::vector<std::uint8_t> bytes = RuntimeConfig::ToByteArray(MakeConfig());
    bytes.pop_back();
    EXPECT_THROW(RuntimeConfig::FromByteArray(bytes), std::out_of_range);
    // The count of the players begins at bit 593, which lies in byte 74, as 74 * 8 = 592.
    for (int i = 74; i < 78; ++i) bytes[i] = 0xff;  // four billion bots
    EXPECT_THROW(RuntimeConfig::FromByteArray(bytes), std::out_of_range);
    EXPECT_THROW(RuntimePlayer::FromByteArray({}), std::out_of_range);
}

TEST(RuntimeConfig, IsNeverCut) {
    RuntimeConfig config = MakeConfig();
    config.AIPlayers.resize(190);
    EXPECT_EQ(RuntimeConfig::FromByteArray(RuntimeConfig::ToByteArray(config)).AIPlayers.size(), 190u);
    config.AIPlayers.resize(200);
    // The writer throws instead of dropping the players that do not fit: 190 still do, 200 do not.
    EXPECT_THROW(RuntimeConfig::ToByteArray(config), std::length_error);
}

TEST(RuntimeConfig, ARoundKeepsWhatBelongsToTheMatch) {
    RuntimeConfig config = MakeConfig();
    RuntimeConfig next;
    // GameMode and isNormal are not set in next, so the last two checks show that TakeRound leaves
    // those of the match alone.
    next.RoundCount = 1;
    next.MapSetting.Id.Value = 16;
    next.TargetScore = 18;
    config.TakeRound(next);
    EXPECT_EQ(config.Round(), 1);
    EXPECT_EQ(config.MapSetting.Id.Value, 16);
    EXPECT_TRUE(config.AIPlayers.empty());
    EXPECT_EQ(config.TargetScore, 18);
    EXPECT_EQ(config.GameMode, GameMode::TeamChallenge);
    EXPECT_TRUE(config.isNormal);
}

}  // namespace
}  // namespace Simulation

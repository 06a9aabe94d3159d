#include <gtest/gtest.h>

#include "app/play/Options.h"

namespace Play {
namespace {

TEST(Options, AreReadAsTyped) {
    const Options guest = ReadOptions({"zh_cn", "--server", "anns-computer.local:9200"});
    EXPECT_EQ(guest.Language, "zh_cn");
    EXPECT_EQ(guest.Server, "anns-computer.local:9200");
    EXPECT_TRUE(guest.MeetsOthers);
    EXPECT_FALSE(guest.WantsMatch);

    const Options match = ReadOptions({"--seed", "7", "--speed", "0"});
    EXPECT_TRUE(match.WantsMatch);
    EXPECT_EQ(match.Match.Seed, 7);
    EXPECT_EQ(match.Match.Speed, 0);

    const Options plain = ReadOptions({});
    EXPECT_FALSE(plain.MeetsOthers || plain.WantsMatch);
}

// A wrong word was once kept as the language, and no later start found any texts.
TEST(Options, AreRefusedWhenTheyMeanNothing) {
    const std::vector<std::vector<std::string>> wrong = {
        {"help"},
        {"EN"},
        {""},
        {".."},
        {"192.168.1.7:9200"},
        {"--sped", "2"},
        {"--seed"},
        {"--seed", "-1"},
        {"--server", "ann:9200", "--seed", "7"},
        {"--server", "ann:9200", "--address", "0.0.0.0"},
    };
    for (const auto& typed : wrong)
        EXPECT_THROW(ReadOptions(typed), UsageException) << testing::PrintToString(typed);
}

}  // namespace
}  // namespace Play

#include <filesystem>

#include "framework/archive/updater/MPQDriver.h"

namespace Varnis::MPQ {
namespace {

TEST(MPQDriver, AsksTheVolumeThatHoldsThePath) {
    MPQDriver driver;
    for (const std::string volume : {"/dev/shm", "/"}) {
        const auto expected = static_cast<std::int64_t>(std::filesystem::space(volume).capacity);
        EXPECT_EQ(driver.GetTotalSpace(volume + "/not/there"), expected) << volume;
        EXPECT_LE(driver.GetAvaliableSpace(volume), expected) << volume;
    }
}

TEST(MPQDriver, ComesFromTheLastFactory) {
    struct OwnDriver : MPQDriver {};
    struct OwnFactory : MPQDriverFactory {
        std::unique_ptr<MPQDriver> CreateDriver() override { return std::make_unique<OwnDriver>(); }
    };
    const auto isOwn = [] {
        return dynamic_cast<OwnDriver*>(MPQDriverFactory::Instance().CreateDriver().get()) != nullptr;
    };
    {
        const OwnFactory factory;
        EXPECT_TRUE(isOwn());
        const MPQDriverFactory later;
        EXPECT_FALSE(isOwn());
    }
    EXPECT_FALSE(isOwn());
}

}  // namespace
}  // namespace Varnis::MPQ

#include "app/core/UITag.h"
#include "app/ui/Utilities.h"
#include "client/modules/ActivityModule.h"
#include "client/modules/RaceModule.h"
#include "tests/app/ui/Lobby.h"
#include "tests/app/ui/Notices.schema.h"

namespace Quen {
namespace {

using Kui::Ref;

TEST(UtilitiesTest, TimesAsPlayersReadThem) {
    EXPECT_EQ(Utilities::GetTimeTxt(0), "--:--.--");
    EXPECT_EQ(Utilities::GetTimeTxt(9), "00:00.00");
    EXPECT_EQ(Utilities::GetTimeTxt(65'432), "01:05.43");
    EXPECT_EQ(Utilities::GetTimeTxt(754'321), "12:34.32");
    EXPECT_EQ(Utilities::GetFormatTime(3725, true), "01:02:05");
    EXPECT_EQ(Utilities::GetFormatTime(3725, false), "02:05");
    EXPECT_EQ(Utilities::GetFormatTime(90'061, true), "01:01:01");
    EXPECT_EQ(Utilities::GetFormatMillTime(65'999, false), "01:05");
    EXPECT_EQ(Utilities::GetTime(1'715'745'600), Varnis::DateTime(2024, 5, 15, 4).ToLocalTime());
}

TEST(UtilitiesTest, ReadsWhatTheWebSays) {
    const auto notice = UIManager::DeserializeXmlString<Samples::Notices::Notice>(
        "<Notice><is_top>1</is_top><more>?</more><title>Cake &amp; tea</title><Count>3</Count></Notice>");
    EXPECT_EQ(notice->Title, "Cake & tea");
    EXPECT_TRUE(notice->IsTop);
    EXPECT_EQ(notice->Count, 3);
    EXPECT_THROW(UIManager::DeserializeXmlString<Samples::Notices::Notice>("<html/>"),
                 Varnis::FormatException);
    EXPECT_THROW(UIManager::DeserializeXmlString<Samples::Notices::Notice>("busy"), Varnis::FormatException);
}

// The table opens time trials from level 2, and tickets of the final from level 10.
class LocksTest : public Lobby {};

TEST_F(LocksTest, WindowsOpenByLevelAndTellWhy) {
    EXPECT_FALSE(Utilities::IsUITagLock("TimingRace", true)) << "There is no player yet";
    Start();
    EXPECT_FALSE(Utilities::IsUITagLock("TimingRace", true));
    LogIn("ann");
    const std::string id(GameGlobal::CharacterModule()->GetRoleId());
    EXPECT_TRUE(Utilities::IsSelf(id));
    EXPECT_FALSE(Utilities::IsSelf(""));

    windows.Tips.clear();
    EXPECT_TRUE(Utilities::IsUITagLock("TimingRace", true));
    EXPECT_TRUE(Utilities::IsUITagLock("TimingRace", false));
    EXPECT_EQ(windows.Tips.size(), 1);
    EXPECT_FALSE(Utilities::IsUITagLock("Shop", true));
    UIManager::Instance().OpenUI(UITag::TimingRace);
    EXPECT_FALSE(UIManager::Instance().GetUI(UITag::TimingRace));

    GameGlobal::CharacterModule()->RoleInfo->exp = 1'000'000;
    EXPECT_FALSE(Utilities::IsUITagLock("TimingRace", true));
}

}  // namespace
}  // namespace Quen

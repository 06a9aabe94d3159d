#include "app/ui/widgets/CommonItem.h"
#include "client/modules/BagModule.h"
#include "framework/uikit/lists/List.h"
#include "framework/uikit/nodes/Button.h"
#include "gate/server/Goods.h"
#include "gate/server/Lobby.h"
#include "gate/server/News.h"
#include "gate/server/Quests.h"
#include "protocol/messages/race/Seasons.schema.h"
#include "tests/app/game/Evening.h"
#include "tests/tables/sheets/Changed.h"

namespace Quen {
namespace {

using Gate::Server::Player;

constexpr std::int32_t kCoins = 2, kTrophies = 5, kWeekPoints = 6, kKeys = 8;

// A player who looks at what her races were worth.
class TasksTest : public Evening {
protected:
    TasksTest() { LogIn("Ann"); }

    void WithAnn(const std::function<void(Player&)>& action) {
        home.Server().WithPlayers([&](Gate::Server::Players& players) { action(*players.All().front()); });
    }
    void Give(std::int32_t item, std::int64_t count) {
        WithAnn([&](Player& ann) {
            Gate::Server::Bags::Give(ann, Gate::Server::Goods(item, count),
                                     Gate::Server::Bags::ItemSourceEnum::GetAndNoShow);
        });
        const std::int64_t owned = Owned(item);
        Until([&] { return GameGlobal::BagModule()->GetItemAmountByTemplateID(item) == owned; });
    }
    std::int64_t Owned(std::int32_t item) {
        std::int64_t count = 0;
        WithAnn([&](Player& ann) { count = Gate::Server::Bags::Count(ann, item); });
        return count;
    }
    void Race() {
        WithAnn([](Player& ann) {
            Kavra::Data::Proto::CLSubmitGameEndDataReq report;
            report.IsNewRace = true;
            report.raceItem = Varnis::MakeRef<Kavra::Data::Proto::SeasonRaceItem>();
            ann.Lobby().On<Gate::Server::Raced>()(ann, Gate::Server::Raced{report, 101});
        });
    }

    std::string TextOf(const std::string& path) const { return player->Find(path)->Text(); }
    std::string PageOf(const std::string& path, const char* controller) const {
        return player->Find(path).Cast<Kui::Component>()->Controller(controller)->SelectedPage();
    }
    // The path of a task's row, in the list that is shown.
    std::string RowOf(const std::string& name) const {
        for (int i = 0;; ++i) {
            const std::string path = "taskList/" + std::to_string(i);
            if (TextOf(path + "/name") == name) return path;
        }
    }
    // Taps twice before the server can answer.
    void TapTwice(const std::string& path) {
        Until([&] { return CanTap(path); });
        const auto button = player->Find(path);
        const auto middle = button->ToScreen(button->Size() * 0.5F);
        player->TapAt(middle);
        player->TapAt(middle);
    }
};

TEST_F(TasksTest, RacesFillTasksAndEachRewardComesOnce) {
    for (int i = 0; i < 2; ++i) Race();
    TapTo("btn_quest", UITag::Task);
    Until([&] { return TextOf(RowOf("Warm-up Lap") + "/progressText") == "2/3"; });
    // An open window hears of the progress.
    Race();
    Until([&] { return PageOf(RowOf("Warm-up Lap"), "c1") == "ready"; });
    EXPECT_EQ(RowOf("Warm-up Lap"), "taskList/1") << "behind the one for logging in";

    const std::int64_t coins = Owned(kCoins);
    TapTwice(RowOf("Warm-up Lap") + "/btnClaim");
    Until([&] { return PageOf("taskList/0", "c1") == "ready" && PageOf("taskList/1", "c1") != "ready"; });
    EXPECT_EQ(Owned(kCoins), coins + 250);
    TapTwice("allClaimBtn");
    Until([&] { return PageOf("taskList/0", "c1") == "doing"; });
    EXPECT_EQ(Owned(kCoins), coins + 350);
    // Nothing is left to take.
    Until([&] { return !player->Find("allClaimBtn").Cast<Kui::Button>()->IsEnabled(); });
}

// A reward may be a flag with an item to show, or nothing that the design tables know.
TEST_F(TasksTest, NoRewardHasThePictureOfAnother) {
    const auto& tables = Kavra::Data::GameDataManager::Instance();
    const auto& rewards = *tables.TaskTemplate.Get(2001)->Reward;
    constexpr std::int32_t kFlag = 2000000001;
    const Changed item(tables.TryGetFlag(kFlag)->FlagItemId, kTrophies);
    const Changed first(rewards[0]->id, kFlag), second(rewards[1]->id, 0);
    TapTo("btn_quest", UITag::Task);
    EXPECT_EQ(player->Find("taskList/0/rewards/0").Cast<CommonItem>()->TemplateID(), kTrophies);
    EXPECT_FALSE(player->Find("taskList/0/rewards/1")->IsVisible());
}

TEST_F(TasksTest, GiftsWaitForTheirPoints) {
    Give(kWeekPoints, 45);
    TapTo("btn_quest", UITag::Task);
    Tap("Toggle/sortList/1");
    const auto pages = [&] {
        std::string all;
        for (const char* const gift : {"gift1", "gift2", "gift3", "gift4"})
            all += PageOf(gift, "status") + " ";
        return all;
    };
    Until([&] { return pages() == "ready ready ahead ahead "; });
    Tap("gift3");
    Until([] { return ShowsTip("A few sweat drops are missing."); });
    const std::int64_t coins = Owned(kCoins);
    TapTwice("gift1");
    Until([] { return IsOnTop(UITag::CommonReward); });
    UIManager::Instance().CloseUI(UITag::CommonReward);
    Until([&] { return pages() == "taken ready ahead ahead "; });
    EXPECT_EQ(Owned(kCoins), coins + 500);
    Tap("gift1");
    Until([] { return ShowsTip("You took that already!"); });

    Give(kWeekPoints, 20);
    UIManager::Instance().CloseAll(true);
    TapTo("btn_quest", UITag::Task);
    Tap("Toggle/sortList/1");
    Until([&] { return pages() == "taken ready ready ahead "; });
    Tap("allClaimBtn");
    Until([&] { return pages() == "taken taken taken ahead "; });
    const auto rewards = player->Find("CommonRewardWnd/rewards").As<Kui::List>();
    Until([&] { return rewards->Count() == 2; });
}

TEST_F(TasksTest, ALevelHasThreeTasksAndLeadsToThem) {
    TapTo("btn_quest", UITag::Task);
    Tap("Toggle/sortList/2");
    Tap("task1/taskClaim");
    Until([&] { return PageOf("task1", "state") == "taken"; });
    EXPECT_EQ(PageOf("levelList/0/lv1", "state"), "here");
    Tap("levelList/1/lv2");
    EXPECT_EQ(PageOf("levelList/1", "page"), "second");
    EXPECT_EQ(PageOf("levelList/0", "page"), "none");
    EXPECT_EQ(TextOf("aheadText"), "Opens at level 4");
    Tap("levelList/0/lv1");
    TapTo("task2/taskGo", UITag::RaceMode);
}

TEST_F(TasksTest, LevelsOpenAtHerOwn) {
    WithAnn([](Player& ann) {
        Gate::Server::Bags::Give(ann, Gate::Server::Goods(Gate::Server::Bags::kExperience, 1'000),
                                 Gate::Server::Bags::ItemSourceEnum::GetAndNoShow);
    });
    Until([] { return GameGlobal::CharacterModule()->GetLevelAndExp().Level > 3; });
    const int level = GameGlobal::CharacterModule()->GetLevelAndExp().Level;
    TapTo("btn_quest", UITag::Task);
    const std::string row = "levelList/" + std::to_string((level - 1) / 2);
    for (int i = 0; i < 2; ++i) {
        Tap("Toggle/sortList/2");
        const std::string button = row + (level % 2 == 1 ? "/lv1" : "/lv2");
        Until([&] { return CanTap(button) && PageOf(button, "state") == "here"; });
        EXPECT_EQ(PageOf(row, "page"), level % 2 == 1 ? "first" : "second");
        EXPECT_EQ(PageOf("LevelTaskPage", "isReachLevel"), "open");
        // Another choice does not stay for the next time.
        Tap("levelList/0/lv1");
        Tap("Toggle/sortList/0");
    }
}

// From level 30 on, only every fifth has tasks.
TEST_F(TasksTest, BetweenLevelsTheWayStandsAtTheLastOne) {
    WithAnn([](Player& ann) {
        Gate::Server::Bags::Give(ann, Gate::Server::Goods(Gate::Server::Bags::kExperience, 52'300),
                                 Gate::Server::Bags::ItemSourceEnum::GetAndNoShow);
    });
    Until([] { return GameGlobal::CharacterModule()->GetLevelAndExp().Level == 37; });
    TapTo("btn_quest", UITag::Task);
    Tap("Toggle/sortList/2");
    Until([&] { return TextOf("task1/taskDes") == "Reach level 35"; });
    EXPECT_EQ(TextOf("ownLevelTxt"), "You are at level 37");
    EXPECT_EQ(TextOf("task2/taskDes"), "Shove, tug or bop 34 toys with a skill");
    TapTo("task2/taskGo", UITag::RoleInfo);
    Until([&] { return player->Find("RoleSkillComp")->IsOnScreen(); });
}

TEST_F(TasksTest, TheWheelStopsAtWhatIsInTheBag) {
    Give(kKeys, 65);
    TapTo("btn_quest", UITag::Task);
    Tap("Toggle/sortList/3");
    TapTwice("turnBtn");
    Until([] { return IsOnTop(UITag::CommonReward); });
    EXPECT_EQ(Owned(kKeys), 45) << "one turn";
    const auto prize = player->Find("rewards/0").Cast<CommonItem>();
    const auto slot = static_cast<int>(player->Find("turnBtn")->Rotation()) % 360 / 72;
    EXPECT_EQ(player->Find("num" + std::to_string(slot + 1))->Text(), "x " + std::to_string(prize->Num()));
    UIManager::Instance().CloseUI(UITag::CommonReward);

    // Who looks at his tasks meanwhile sees the prize at once.
    Tap("turnBtn");
    Until([&] { return player->Find("progressTxt")->Text() == "25/20"; });
    Tap("Toggle/sortList/0");
    EXPECT_TRUE(IsOnTop(UITag::CommonReward));
    UIManager::Instance().CloseUI(UITag::CommonReward);
    Tap("Toggle/sortList/3");

    // A player who leaves finds the next prize in the bag.
    Tap("turnBtn");
    Until([&] { return player->Find("progressTxt")->Text() == "5/20"; });
    Tap("BackTitleBtn");
    for (int i = 0; i < 400; ++i) {
        Frame();
        ASSERT_TRUE(IsOnTop(UITag::HUD));
    }
    EXPECT_EQ(Owned(kKeys), 5);
}

TEST_F(TasksTest, AnOpenWindowBeginsTheNextDay) {
    TapTo("btn_quest", UITag::Task);
    const auto canClaim = [&] { return PageOf("taskList/0", "c1") == "ready"; };
    Until(canClaim);
    Tap("taskList/0/btnClaim");
    Until([&] { return !canClaim(); });
    home.Server().Advance(Varnis::TimeSpan::FromHours(13));
    Until(canClaim);
    const std::int64_t coins = Owned(kCoins);
    Tap("taskList/0/btnClaim");
    Until([&] { return !canClaim(); });
    EXPECT_EQ(Owned(kCoins), coins + 100);
}

TEST_F(TasksTest, TheDotGoesWithAClaimWhoseAnswerIsLost) {
    TapTo("btn_quest", UITag::Task);
    const auto hasDot = [&] {
        const auto dot = player->Find("Toggle/sortList/0").Cast<Kui::Component>()->TryChild("red_dot");
        return dot && dot->IsVisible();
    };
    Until(hasDot);
    home.Server().Cut();
    WithAnn([](Player& ann) {
        constexpr std::int32_t kForTheLogin[] = {2001};
        Gate::Server::Quests::Claim(ann, kForTheLogin, Kavra::Data::ItemSourceEnum::TASK_REWARD);
    });
    ComeBack();
    Until([&] { return !hasDot(); });
}

TEST_F(TasksTest, AwardsCountWhatWasTaken) {
    Give(kTrophies, 200);
    TapTo("btn_achieve", UITag::Achievement);
    Until([&] { return TextOf("pointTxt") == "Trophy points: 200"; });
    const std::int64_t coins = Owned(kCoins);
    Tap("pointRewardBtn");
    TapTwice("rewardList/0/claimBtn");
    Until([&] { return TextOf("rewardList/0/descTxt") == "200 trophy points"; });
    EXPECT_EQ(Owned(kCoins), coins + 300);
    Tap("backBtn");
    EXPECT_EQ(TextOf("itemList/3/progressTxt"), "0%");
    Tap("itemList/3");
    EXPECT_EQ(TextOf("taskList/0/descTxt"), "Log in on 7 days");
    Tap("backBtn");
    Tap("backBtn");
    EXPECT_TRUE(IsOnTop(UITag::HUD));
}

}  // namespace
}  // namespace Quen

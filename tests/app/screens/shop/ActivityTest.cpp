#include "client/modules/ActivityModule.h"
#include "client/modules/BagModule.h"
#include "gate/server/Flags.h"
#include "gate/server/Goods.h"
#include "gate/server/Lobby.h"
#include "gate/server/Quests.h"
#include "protocol/messages/activity/Activities.schema.h"
#include "protocol/messages/role/Progress.schema.h"
#include "tests/app/game/Evening.h"

namespace Quen {
namespace {

using Gate::Server::Player;
using Kavra::Data::Proto::ActivityData;
using Kavra::Data::Proto::ActivityStatus;
namespace Quests = Gate::Server::Quests;

constexpr std::int32_t kCoins = 2, kFirstWeek = 102, kEveryWeek = 103;

class ActivityTest : public Evening {
protected:
    ActivityTest() : Evening(WherePaymentsAreMade(), false) {
        home.GiveRole("Ann");
        // No gifts open by themselves before the end of the tutorial.
        WithAnn([](Player& ann) {
            Gate::Server::Flags::Set(ann, Kavra::Data::Info::Guide::CurrentGuideIdKey, -1);
        });
        LogIn("Ann");
        // The first gift of the week comes by itself.
        Until([] { return IsOnTop(UITag::WeekSignWnd); });
        Until([&] { return IsTaken(5301); });
        Tap("btn_close");
        Until([] { return IsOnTop(UITag::HUD); });
    }

    void WithAnn(const std::function<void(Player&)>& action) {
        home.Server().WithPlayers([&](Gate::Server::Players& players) { action(*players.All().front()); });
    }
    std::int64_t Owned(std::int32_t item) {
        std::int64_t count = 0;
        WithAnn([&](Player& ann) { count = Gate::Server::Bags::Count(ann, item); });
        return count;
    }
    bool IsTaken(std::int32_t task) {
        bool isTaken = false;
        WithAnn([&](Player& ann) {
            const auto info = Quests::Find(ann, task);
            isTaken = info && info->status == Quests::kTaken;
        });
        return isTaken;
    }
    static std::int32_t DayOf(std::int32_t activity) {
        return GameGlobal::ActivityModule()->ActivityInfos.Get(activity)->TaskProgress;
    }
    // Moves the server to the same hour of the next day, and waits until the client has heard of it.
    void NextDay() {
        const std::int32_t before = DayOf(kEveryWeek);
        home.Server().Advance(Varnis::TimeSpan::FromDays(1));
        Until([&] { return DayOf(kEveryWeek) != before; });
    }

    // The page of a part of the window on top.
    std::string PageOf(const std::string& path, const char* controller) {
        return player->Find(path).Cast<Kui::Component>()->Controller(controller)->SelectedPage();
    }
    static std::string Tab() {
        return UIManager::Instance().GetTopUIBaseWnd()->View()->Controller("view")->SelectedPage();
    }
};

TEST_F(ActivityTest, EachOfTheFirstDaysHasItsGift) {
    TapTo("btn_event", UITag::NewHandActivity);
    Until([&] { return PageOf("d1", "status") == "ready"; });
    const std::int64_t coins = Owned(kCoins);
    Tap("btn_claim");
    TryTap("btn_claim");
    Until([&] { return PageOf("d1", "status") == "taken"; });
    EXPECT_EQ(PageOf("SignActivityPage", "reward"), "waits");
    EXPECT_EQ(Owned(kCoins), coins + 200);
    // In an open window, the next day begins as well.
    NextDay();
    Until([&] { return PageOf("d2", "status") == "ready"; });
    EXPECT_EQ(PageOf("d3", "status"), "ahead");
}

TEST_F(ActivityTest, ATapOnTheDayThatIsReadyClaims) {
    TapTo("btn_event", UITag::NewHandActivity);
    Until([&] { return CanTap("d1"); });
    EXPECT_FALSE(CanTap("d2"));
    int claims = 0;
    const Varnis::Subscription requests = GameGlobal::Client()->GameSession().OnRequestStart.Subscribe(
        [&](const std::string&, const auto& request, const auto&) {
            claims += request->GetType().Name() == "ClientClaimActivityTaskRequest";
        });
    // No answer comes between these taps.
    for (const char* const path : {"d1", "d1", "btn_claim"}) player->Tap(path);
    Until([&] { return PageOf("d1", "status") == "taken"; });
    EXPECT_EQ(claims, 1);
    EXPECT_FALSE(CanTap("d1"));
    NextDay();
    Until([&] { return TryTap("d2"); });
    Until([&] { return IsTaken(5102); });
}

TEST_F(ActivityTest, ATapOnADayClaimsThatDay) {
    NextDay();
    TapTo("btn_event", UITag::NewHandActivity);
    Until([&] { return CanTap("d1") && CanTap("d2"); });
    player->Tap("d2");
    Until([&] { return PageOf("d1", "status") == "taken" || PageOf("d2", "status") == "taken"; });
    EXPECT_EQ(PageOf("d2", "status"), "taken");
    EXPECT_EQ(PageOf("d1", "status"), "ready");
}

TEST_F(ActivityTest, WhatIsOverDisappears) {
    for (int day = 1; day <= 7; ++day) NextDay();
    WithAnn([](Player& ann) {
        ann.Get<ActivityData>().ActivityInfoMap->Get(kFirstWeek)->Status = ActivityStatus::completely;
    });
    TapTo("btn_event", UITag::NewHandActivity);
    // The tasks of the first week are all taken, as the server tells now.
    Until([&] { return CanTap("btn_claim") && !CanTap("sortList/1"); });
    // After the last gift, the window shows what is left.
    Until([&] { return TryTap("btn_claim"), IsTaken(5107); });
    Until([&] { return Tab() == "week"; });
    EXPECT_FALSE(CanTap("sortList/0"));

    WithAnn([](Player& ann) {
        ann.Get<ActivityData>().ActivityInfoMap->Get(kEveryWeek)->Status = ActivityStatus::End;
    });
    Tap("btn_close");
    Tap("btn_event");
    Until([&] { return ShowsTip("It is over. Be early next time."); });
    EXPECT_TRUE(IsOnTop(UITag::HUD));
}

TEST_F(ActivityTest, ANewPlayerHasTasksForAWeek) {
    NextDay();
    TapTo("btn_event", UITag::NewHandActivity);
    Tap("sortList/1");
    EXPECT_EQ(PageOf("dayList/2", "status"), "locked");
    EXPECT_FALSE(CanTap("dayList/2"));
    // Today's tasks come first, and those whose gifts are taken last.
    const auto title = [&](int row) {
        return player->Find("taskList/" + std::to_string(row) + "/title")->Text();
    };
    EXPECT_EQ(title(0), "Second Day");
    const std::int64_t coins = Owned(kCoins);
    Tap("taskList/0/claimBtn");
    TryTap("taskList/0/claimBtn");
    Until([&] { return title(3) == "Second Day"; });
    EXPECT_EQ(PageOf("taskList/3", "status"), "claimed");
    EXPECT_EQ(Owned(kCoins), coins + 100);
    Tap("dayList/0");
    EXPECT_EQ(title(0), "First Day");
    TapTo("taskList/1/goBtn", UITag::RaceMode);
}

TEST_F(ActivityTest, AWeekLeadsToItsBestGift) {
    // A player who does not stay for the gift gets it, too.
    NextDay();
    TapTo("btn_event", UITag::NewHandActivity);
    Tap("sortList/2");
    TapTo("btn_go", UITag::WeekSignWnd);
    Until([&] { return PageOf("hero", "gift") == "ready"; });
    Tap("btn_close");
    Until([&] { return IsTaken(5302); });

    Until([&] { return PageOf("WeekSignPage", "reward") == "waits"; });
    EXPECT_FALSE(CanTap("btn_go")) << "there is nothing to take before tomorrow";
    UIManager::Instance().OpenUI(UITag::WeekSignWnd);
    for (int i = 0; i < 20; ++i) Frame();
    EXPECT_EQ(PageOf("hero", "gift"), "taken");
    Tap("btn_close");
    Tap("btn_close");
    // To Monday.
    for (int day = 0; day < 4; ++day) NextDay();
    EXPECT_EQ(DayOf(kEveryWeek), 1);
    UIManager::Instance().OpenUI(UITag::WeekSignWnd);
    Until([&] { return IsTaken(5301); });
}

TEST_F(ActivityTest, AGiftThatWasLostOnTheWayStillComes) {
    NextDay();
    UIManager::Instance().OpenUI(UITag::WeekSignWnd);
    Until([&] { return PageOf("hero", "gift") == "ready"; });
    home.Server().Cut();
    for (int i = 0; i < 100; ++i) Frame();  // beyond the moment in which it is taken
    EXPECT_FALSE(IsTaken(5302));
    ComeBack();
    Until([&] { return IsTaken(5302); });
}

TEST_F(ActivityTest, AtMidnightTheNextIslandIsTodays) {
    UIManager::Instance().OpenUI(UITag::WeekSignWnd);
    Until([&] { return PageOf("rewardList/0", "Status") == "today"; });
    NextDay();
    EXPECT_EQ(PageOf("rewardList/1", "Status"), "today");
}

TEST_F(ActivityTest, ALostConnectionGivesNothingTwice) {
    NextDay();
    TapTo("btn_event", UITag::NewHandActivity);
    for (const bool hasHeard : {true, false}) {
        SCOPED_TRACE(hasHeard);
        Until([&] { return CanTap("btn_claim"); });
        home.Server().Change([&](auto& rules) { rules.Faults.NoAnswers = hasHeard; });
        if (!hasHeard) home.Server().Cut();
        TryTap("btn_claim");
        if (hasHeard) {
            Until([&] { return IsTaken(5101); });
            home.Server().Change([](auto& rules) { rules.Faults.NoAnswers = false; });
            home.Server().Cut();
        }
        ComeBack();
        EXPECT_EQ(PageOf("d1", "status"), "taken");
        EXPECT_EQ(PageOf("d2", "status"), "ready");
        EXPECT_EQ(GameGlobal::BagModule()->GetItemAmountByTemplateID(kCoins), Owned(kCoins));
    }
}

TEST_F(ActivityTest, BadDataCostsOneCell) {
    WithAnn([](Player& ann) {
        auto& activities = *ann.Get<ActivityData>().ActivityInfoMap;
        const auto unknown = Varnis::MakeRef<Kavra::Data::Proto::ActivityInfo>();
        unknown->TemplateId = 999;
        activities.Put(999, unknown);
        activities.Get(kEveryWeek)->TaskProgress = 9;
    });
    TapTo("btn_event", UITag::NewHandActivity);
    Until([&] { return DayOf(kEveryWeek) == 9; });
    GameGlobal::ActivityModule()->TaskInfos.Remove(5103);
    Tap("btn_claim");
    Until([&] { return PageOf("d1", "status") == "taken"; });
    UIManager::Instance().OpenUI(UITag::WeekSignWnd);
    for (int i = 0; i < 20; ++i) Frame();
    EXPECT_TRUE(Shows("Day 7", *UIManager::Instance().GetUI(UITag::WeekSignWnd)->View()));
}

// ---- A month

class MonthOfGiftsTest : public ActivityTest {
protected:
    using Gifts = std::map<std::int32_t, std::int64_t>;

    void Expect(std::int32_t task) {
        for (const auto& gift : *Kavra::Data::GameDataManager::Instance().TaskTemplate.Get(task)->Reward)
            if (gift->id != kExperience) gifts_[gift->id] += gift->num;
    }
    // Closes the rewards that show above all windows, and taps until the condition holds.
    template <class Condition>
    void TapUntil(const std::string& path, Condition condition) {
        Until([&] { return condition() || (TryTap("CommonRewardWnd/btn_close") || TryTap(path), false); });
    }
    void TakeBy(const std::string& path, std::int32_t task) {
        Expect(task);
        TapUntil(path, [&] { return IsTaken(task); });
    }
    void Open(const std::string& button, UITag tag) {
        TapUntil(button, [&] { return IsOnTop(tag); });
    }
    // Completes a task, as if Ann had run all its races.
    void Finish(std::int32_t task) {
        WithAnn([&](Player& ann) { Quests::Find(ann, task)->status = Quests::kReady; });
    }

    void TakeGifts(int day) {
        std::vector<std::int32_t> tasks;
        for (int i = 1; day <= 7 && i <= 4; ++i) tasks.push_back(5200 + 10 * day + i);
        std::ranges::for_each(tasks, [&](std::int32_t task) { Finish(task); });
        Open("btn_event", UITag::NewHandActivity);
        if (day <= 7) TakeBy("btn_claim", 5100 + day);
        if (day <= 7) TapUntil("sortList/1", [&] { return Tab() == "tasks"; });
        for (const std::int32_t task : tasks) TakeBy("taskList/0/claimBtn", task);
        TapUntil("sortList/2", [&] { return Tab() == "week"; });
        // The first gift came by itself.
        const std::int32_t today = 5300 + DayOf(kEveryWeek);
        if (day > 1) Expect(today);
        if (day > 1) Open("btn_go", UITag::WeekSignWnd);
        Until([&] { return IsTaken(today); });
        TapUntil("btn_close", [] { return IsOnTop(UITag::HUD); });
    }
    void TakeWhatIsPaidFor(int day) {
        for (std::int32_t task = 5401; day == 10 && task <= 5405; ++task) Finish(task);
        Open("btn_vip", UITag::Welfare);
        Tap("Toggle/sortList/1");
        if (day == 1) gifts_[kDiamonds] += 300;
        TakeBy("MonthCardPage/btn_buy", 5501);
        if (day == 10) {
            gifts_[kDiamonds] += 600;
            TapUntil("Toggle/sortList/2", [&] { return CanTap("btn_get"); });
            TapUntil("btn_get", [] {
                return GameGlobal::ActivityModule()->ActivityInfos.Get(1001)->Status ==
                       ActivityStatus::completely;
            });
        }
        TapUntil("BackTitleBtn", [] { return IsOnTop(UITag::HUD); });
    }

    static constexpr std::int32_t kExperience = 1, kDiamonds = 3;
    Gifts gifts_;
};

TEST_F(MonthOfGiftsTest, EachComesOnceOnItsDay) {
    for (const std::int32_t item : {kCoins, kDiamonds}) gifts_[item] = Owned(item);
    for (int day = 1; day <= 30; ++day) {
        SCOPED_TRACE(day);
        if (day > 1) NextDay();
        TakeGifts(day);
        TakeWhatIsPaidFor(day);
        for (const auto& [item, count] : gifts_) EXPECT_EQ(Owned(item), count) << item;
    }
    NextDay();
    EXPECT_EQ(GameGlobal::ActivityModule()->GetNowMonthCardActivity()->Status, ActivityStatus::InProgess)
        << "the card can be bought again";
}

}  // namespace
}  // namespace Quen

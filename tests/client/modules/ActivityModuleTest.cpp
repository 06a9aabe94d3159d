#include <limits>

#include "client/modules/ActivityModule.h"
#include "client/modules/CharacterModule.h"
#include "client/modules/GuideModule.h"
#include "client/modules/StoreModule.h"
#include "framework/core/collections/ArrayOf.h"
#include "gate/server/Lobby.h"
#include "gate/server/Quests.h"
#include "protocol/messages/shop/Payments.schema.h"
#include "tests/client/modules/EveryCall.h"

using namespace Varnis;
using namespace Kavra::Data::Proto;

namespace Kavra::Client {
namespace {

using Gate::Server::Player;
using Modules::ActivityModule;
using KavraResponse = Data::Info::KavraResponse;

ActivityModule::Ids Ids(std::initializer_list<std::int32_t> ids) {
    auto list = MakeRef<ArrayList<std::int32_t>>();
    for (const std::int32_t id : ids) list->Add(id);
    return list;
}

// Adds the activity, as if the server had pushed that it is on.
ActivityModule& WithWeek(KavraClient& client) {
    auto week = MakeRef<ActivityInfo>();
    week->TemplateId = 103;
    week->TaskProgress = 1;
    client.ActivityModule->ActivityInfos.Put(103, week);
    return *client.ActivityModule;
}

class ActivityModuleThreads : public LobbyFixture {
protected:
    static constexpr std::int32_t kDiamonds = 3;

    std::int64_t Owned(std::int32_t item) {
        std::int64_t count = 0;
        WithPlayer(ann_, [&](Player& player) { count = Gate::Server::Bags::Count(player, item); });
        return count;
    }
    void Refresh() {
        const auto task = activities_.C2S_GetActivityInfo();
        Until([&] { return task.IsCompleted(); });
    }
    Text Order(const char* product) {
        return Result(ann_.StoreModule->RequestBuyDiamond(product, 1))
            .Data(&Data::Info::ClientRechargeOrderIdResponse::orderId);
    }
    bool PayFor(const Text& order) {
        auto request = MakeRef<ClientPayResultRequest>();
        request->OrderID = "payment " + std::to_string(++payments_);
        request->InnerOrderID = order;
        return Result(ann_.GameSession().RequestAsync<ClientPayResultResponse>(request))->IsSuccess();
    }
    bool Pay(const char* product) { return PayFor(Order(product)); }
    std::int32_t Claim(std::int32_t activity, std::initializer_list<std::int32_t> tasks) {
        return Result(activities_.C2S_ClaimActivityTask(activity, Ids(tasks)));
    }

    int payments_ = 0;
    KavraClient& ann_ = Join("ann");
    ActivityModule& activities_ = *ann_.ActivityModule;
};

TEST_F(ActivityModuleThreads, EveryDayHasItsTasks) {
    ASSERT_NE(activities_.GetWeekActivityInfo(), nullptr) << "pushed when the game was entered";
    EXPECT_EQ(Claim(101, {5102}), KavraResponse::CODE_ERROR_OPEN_ACTIVITY_TASK);
    EXPECT_EQ(Claim(101, {5101, 5101}), KavraResponse::CODE_ERROR_HaveClaim);
    EXPECT_EQ(Claim(101, {5301}), KavraResponse::CODE_ERROR_OPEN_ACTIVITY_TASK) << "of another activity";
    EXPECT_EQ(Claim(102, {5212}), KavraResponse::CODE_ERROR_ACTIVITY_TASK_NOT_COMPLETE);
    EXPECT_EQ(Claim(7, {5101}), KavraResponse::CODE_ERROR_OPEN_ACTIVITY);
    EXPECT_EQ(Claim(101, {5101}), 200);
    EXPECT_EQ(activities_.TaskInfos.Get(5101)->status, Gate::Server::Quests::kTaken);
    EXPECT_EQ(Claim(101, {5101}), KavraResponse::CODE_ERROR_HaveClaim);

    server_.Advance(TimeSpan::FromDays(1));
    EXPECT_EQ(Claim(101, {5102}), 200);
    for (const std::int32_t task : {5103, 5104, 5105, 5106, 5107}) {
        server_.Advance(TimeSpan::FromDays(1));
        EXPECT_EQ(Claim(101, {task}), 200);
    }
    EXPECT_EQ(activities_.ActivityInfos.Get(101)->Status, ActivityStatus::completely);
    EXPECT_EQ(Claim(101, {5107}), KavraResponse::CODE_ERROR_ACTIVITY_TASK_END);
    EXPECT_EQ(activities_.ActivityInfos.Get(102)->Status, ActivityStatus::InProgess);
    // As it was when it still ended after two weeks.
    WithPlayer(ann_, [](Player& player) {
        player.Get<ActivityData>().ActivityInfoMap->Get(102)->Status = ActivityStatus::End;
    });
    server_.Advance(TimeSpan::FromDays(8));
    EXPECT_EQ(Claim(102, {5211}), 200) << "as long as there is something to take";
}

TEST_F(ActivityModuleThreads, GiftsThatNobodyTookComeByLetter) {
    constexpr std::int32_t letter = 14;
    ASSERT_TRUE(Pay("2001"));
    server_.Advance(TimeSpan::FromDays(1));
    EXPECT_EQ(InLetters(ann_, letter).Count(kDiamonds), 100);
    EXPECT_EQ(Result(activities_.C2S_GetMonthCardTaskReward(2001)), 200);

    // It is Thursday. She comes back on Monday, when two days of the week and three of the card are left.
    ann_.Disconnect();
    WaitForLoss(ann_);
    server_.Advance(TimeSpan::FromDays(4));
    Enter(ann_, "ann");
    EXPECT_EQ(InLetters(ann_, letter).Count(kDiamonds), 100 + 300);
    EXPECT_EQ(InLetters(ann_, letter).Count(8), 20 + 2 * 5)
        << "for the second day of the week, and two logins";
}

TEST_F(ActivityModuleThreads, TheWeekIsSignedDayByDay) {
    EXPECT_FALSE(Result(activities_.IsWeekSignReward())) << "the tutorial comes first";
    while (!Result(ann_.GuideModule->IsGuideComplete())) ASSERT_TRUE(Result(ann_.GuideModule->FinishGuide()));
    EXPECT_TRUE(Result(activities_.IsWeekSignReward()));
    EXPECT_TRUE(Result(activities_.TryGetWeekSignReward()));
    EXPECT_FALSE(Result(activities_.IsWeekSignReward()));
    EXPECT_FALSE(Result(activities_.TryGetWeekSignReward()));
    server_.Advance(TimeSpan::FromDays(1));
    EXPECT_TRUE(Result(activities_.IsWeekSignReward()));
    EXPECT_EQ(activities_.GetWeekActivityInfo()->TaskProgress, 2);
    // It is Thursday, and four days later Monday.
    server_.Advance(TimeSpan::FromDays(4));
    EXPECT_TRUE(Result(activities_.IsWeekSignReward()));
    EXPECT_EQ(activities_.GetWeekActivityInfo()->TaskProgress, 1);
}

TEST_F(ActivityModuleThreads, TheDaysEndWhateverAServerSays) {
    activities_.ActivityInfos.Get(103)->TaskProgress = std::numeric_limits<std::int32_t>::max();
    EXPECT_TRUE(activities_.HasGift(103));
}

TEST_F(ActivityModuleThreads, AMonthCardGivesSomethingEachDay) {
    const auto card = [&] { return activities_.GetNowMonthCardActivity(); };
    const auto outfits = [&] { return ann_.CharacterModule->GetAvatarInfo()->UnlockedOutfitSlot; };
    const std::int64_t diamonds = Owned(kDiamonds);
    EXPECT_EQ(card()->Status, ActivityStatus::InProgess);
    EXPECT_EQ(Result(activities_.C2S_GetMonthCardTaskReward(2001)),
              KavraResponse::CODE_ERROR_ACTIVITY_MonthCard_NoBuy);
    EXPECT_EQ(Result(activities_.C2S_BuyMonthCard(2001)), 200);
    EXPECT_EQ(Owned(kDiamonds), diamonds) << "nothing before it is paid";

    ASSERT_TRUE(Pay("2001"));
    EXPECT_EQ(card()->Status, ActivityStatus::completely);
    EXPECT_FALSE(Pay("2001")) << "one at a time";
    EXPECT_EQ(Owned(kDiamonds), diamonds + 300);
    EXPECT_EQ(activities_.MonthCardExpiredTime, DateTime(2024, 6, 13, 16)) << "the end of the thirtieth day";
    EXPECT_EQ(Result(activities_.C2S_BuyMonthCard(2001)), KavraResponse::MonthCardAlreadyBuy);
    EXPECT_TRUE(activities_.MonthCardReweardCanGet());
    EXPECT_EQ(Result(activities_.C2S_GetMonthCardTaskReward(2001)), 200);
    EXPECT_FALSE(activities_.MonthCardReweardCanGet());
    EXPECT_EQ(Result(activities_.C2S_GetMonthCardTaskReward(2001)), KavraResponse::CODE_ERROR_HaveClaim);
    EXPECT_EQ(outfits(), 8u);
    WithPlayer(ann_, [](Player& player) { player.Role->Avatar->UnlockedOutfitSlot = 6; });
    Enter(ann_, "ann");
    EXPECT_EQ(outfits(), 8u) << "also for who has bought it when it opened fewer";

    server_.Advance(TimeSpan::FromDays(29));
    EXPECT_TRUE(Result(ann_.CharacterModule->ClaimMonthCardRequest()));
    EXPECT_EQ(Owned(kDiamonds), diamonds + 500);
    server_.Advance(TimeSpan::FromDays(1));
    EXPECT_FALSE(Result(ann_.CharacterModule->ClaimMonthCardRequest()));
    EXPECT_TRUE(Result(ann_.CharacterModule->BuyMonthCardRequest()));
    EXPECT_EQ(outfits(), 4u);
}

TEST_F(ActivityModuleThreads, ThePiggyBankOpensWhenItIsFull) {
    const auto start = [&] {
        const auto task = activities_.C2S_SatrtPiggyActivity();
        Until([&] { return task.IsCompleted(); });
    };
    EXPECT_EQ(Result(activities_.C2S_GetPiggyReward(1001)), KavraResponse::CODE_ERROR_OPEN_ACTIVITY);
    start();
    EXPECT_EQ(Result(activities_.C2S_GetPiggyReward(1001)), KavraResponse::CODE_ERROR_ACTIVITY_Pig_NotEnough);
    EXPECT_FALSE(Pay("1001"));
    WithPlayer(ann_, [](Player& player) {
        using enum Data::Info::ConditonType;
        Gate::Server::Quests::Note(player, {{GameRaceCompete, 20, 1}, {FriendLike, 20}, {MultiRaceJoin, 5}});
    });
    start();
    EXPECT_EQ(Result(activities_.C2S_GetPiggyReward(1001)), KavraResponse::CODE_ERROR_ACTIVITY_Pig_NotEnough)
        << "53 of 60";
    WithPlayer(ann_, [](Player& player) {
        Gate::Server::Quests::Note(player, {{Data::Info::ConditonType::No1, 3, 3}});
    });
    EXPECT_EQ(Result(activities_.C2S_GetPiggyReward(1001)), 200);
    const std::int64_t diamonds = Owned(kDiamonds);
    const Text orders[] = {Order("1001"), Order("1001")};
    EXPECT_TRUE(PayFor(orders[0]));
    EXPECT_FALSE(PayFor(orders[1])) << "ordered in time, but there is one";
    EXPECT_EQ(Owned(kDiamonds), diamonds + 600);
    start();
    EXPECT_EQ(Result(activities_.C2S_GetPiggyReward(1001)), KavraResponse::CODE_ERROR_OPEN_ACTIVITY)
        << "one for each season";
}

TEST_F(ActivityModuleThreads, TheMonthCardEndsByTheClock) {
    const auto now = DateTime::UtcNow();
    const struct {
        double hours;
        std::int32_t days;
        bool isOver;
    } tests[] = {{36, 1, false}, {12, 0, false}, {-12, 0, true}, {-36, -1, true}};
    for (const auto& test : tests) {
        activities_.MonthCardExpiredTime = now + TimeSpan::FromHours(test.hours);
        EXPECT_EQ(activities_.GetCardRemainDay(), test.days) << test.hours;
        EXPECT_EQ(activities_.IsMonthCardExpire(), test.isOver) << test.hours;
    }
}

INSTANTIATE_TEST_SUITE_P(
    Activities, EveryCallThreads,
    testing::Values(Calls{
        {"C2S_GetActivityInfo",
         [](KavraClient& client) { return client.ActivityModule->C2S_GetActivityInfo(); }},
        {"C2S_ClaimActivityTask",
         [](KavraClient& client) { return client.ActivityModule->C2S_ClaimActivityTask(101, Ids({5101})); }},
        {"C2S_GetPiggyReward",
         [](KavraClient& client) { return client.ActivityModule->C2S_GetPiggyReward(1001); }},
        {"C2S_BuyMonthCard",
         [](KavraClient& client) { return client.ActivityModule->C2S_BuyMonthCard(2001); }},
        {"C2S_GetMonthCardTaskReward",
         [](KavraClient& client) { return client.ActivityModule->C2S_GetMonthCardTaskReward(2001); }},
        {"C2S_SatrtPiggyActivity",
         [](KavraClient& client) { return client.ActivityModule->C2S_SatrtPiggyActivity(); }},
        {"IsWeekSignReward", [](KavraClient& client) { return WithWeek(client).IsWeekSignReward(); }},
        {"TryGetWeekSignReward", [](KavraClient& client) { return WithWeek(client).TryGetWeekSignReward(); }},
    }));

}  // namespace
}  // namespace Kavra::Client

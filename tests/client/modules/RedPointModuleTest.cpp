#include "client/modules/ActivityModule.h"
#include "client/modules/RedPointModule.h"
#include "client/modules/TaskModule.h"
#include "framework/core/collections/ArrayOf.h"
#include "tests/client/modules/EveryCall.h"

using namespace Varnis;

namespace Kavra::Client {
namespace {

class RedPointModuleThreads : public LobbyFixture {
protected:
    RedPointModuleThreads() { Wait(badges_.Init()); }
    void Wait(const Task<>& task) {
        Until([&] { return task.IsCompleted(); });
        task.GetResult();
    }
    bool Shows(const char* tag) const {
        return badges_.IsExistRedPoint(
            Tables()->GetRedPointByTypeAndTag(Modules::RedPointModule::Condition, tag)->Id);
    }
    // Waits for a badge without asking: the server says when to look again.
    void Soon(const char* tag, bool shows) {
        SCOPED_TRACE(tag);
        EXPECT_NO_THROW(Until([&] { return Shows(tag) == shows; }));
    }

    KavraClient& ann_ = Join("ann");
    Modules::RedPointModule& badges_ = *ann_.RedPointModule;
};

TEST_F(RedPointModuleThreads, BadgesFollowWhatIsReady) {
    const struct {
        const char* tag;
        bool shows;
    } first[] = {{"TaskDaily", true},      {"TaskWeek", false},           {"TaskLevel", true},
                 {"TaskTurnTable", false}, {"AchievementCGWTask", false}, {"ClubTask", false},
                 {"Email", true},          {"MonthCardPage", false},      {"GachaTicket", false},
                 {"Activity101", true},    {"Activity102", true},         {"Activity103", true}};
    for (const auto& test : first) EXPECT_EQ(Shows(test.tag), test.shows) << test.tag;

    // The client outlives this test, and so the counter does as well.
    const auto updates = std::make_shared<int>(0);
    badges_.OnRedUpdate.Add([updates](const Ref<Data::Info::CLRedPointUpdateNty>&) { ++*updates; });
    EXPECT_NE(Result(ann_.TaskModule->ClaimRewards(ArrayOf({2001}))), nullptr);
    Soon("TaskDaily", false);
    EXPECT_NO_THROW(Until([&] { return *updates > 0; }));

    Give(ann_, 6, 20);
    EXPECT_NE(Result(ann_.TaskModule->ClaimRewards(ArrayOf({3001}))), nullptr);
    Soon("TaskWeek", true);
    EXPECT_NE(Result(ann_.TaskModule->ClaimWeekPointGift(7001)), nullptr);
    Soon("TaskWeek", false);

    Give(ann_, 4, 9);
    Give(ann_, 8, 20);
    Soon("TaskTurnTable", true);
    EXPECT_FALSE(Shows("GachaTicket"));
    Give(ann_, 4, 1);
    Soon("GachaTicket", true);
    EXPECT_NE(Result(ann_.TaskModule->ClaimDailyTurn(7101)), nullptr);
    Soon("TaskTurnTable", false);
}

TEST_F(RedPointModuleThreads, NewThingsShowWhereTheyBelong) {
    // Everything with which the player began has been seen.
    WithPlayer(ann_, [](Gate::Server::Player& player) {
        for (const auto& bag : player.Get<Data::Info::Bag>().Map->Values())
            for (const auto& stack : bag->Values()) stack->isNew = false;
    });
    Enter(ann_, "ann");
    const struct {
        std::int32_t item;
        const char* tag;
    } tests[] = {{100005, "WardrobeNewFace"},
                 {102001, "WardrobeNewCloth"},
                 {4, "WardrobeNewItem"},
                 {2002, "WardrobeNewGift"}};
    // The player does not see boys' clothes.
    for (const std::int32_t item : {110005, 112001}) Give(ann_, item, 1);
    for (const auto& test : tests) {
        EXPECT_FALSE(Shows(test.tag)) << test.tag;
        Give(ann_, test.item, 1);
        Soon(test.tag, true);
    }
}

// This holds for gifts of an earlier day, too, and for those of the first week.
TEST_F(RedPointModuleThreads, ADayIsMarkedUntilItsGiftsAreTaken) {
    const auto take = [&](std::int32_t activity) {
        const auto tasks = ann_.ActivityModule->ReadyTasks(activity);
        EXPECT_EQ(Result(ann_.ActivityModule->C2S_ClaimActivityTask(activity, tasks)), 200) << activity;
    };
    for (const std::int32_t activity : {101, 102, 103}) {
        const std::string tag = "Activity" + std::to_string(activity);
        take(activity);
        Soon(tag.c_str(), false);
        server_.Advance(TimeSpan::FromDays(1));
        Soon(tag.c_str(), true);
        take(activity);
        Soon(tag.c_str(), false);
    }
}

TEST_F(RedPointModuleThreads, WindowsFindTheirBadgesByTag) {
    const auto hud = badges_.GetRedPointObjectByTag("HUD");
    ASSERT_NE(hud, nullptr);
    EXPECT_EQ(hud->front(), badges_.GetRedPointObjectById(1));
    EXPECT_EQ(badges_.GetRedPointObjectById(101), nullptr) << "follows a rule";
    EXPECT_EQ(badges_.GetRedPointObjectByTag("TaskDaily"), nullptr);
    const std::size_t all = hud->size();
    EXPECT_TRUE(badges_.Init().IsCompleted());
    EXPECT_EQ(hud->size(), all);
}

INSTANTIATE_TEST_SUITE_P(
    Badges, EveryCallThreads,
    testing::Values(Calls{
        {"UpdateTask", [](KavraClient& client) { return client.RedPointModule->UpdateTask(); }},
        {"UpdateEmail", [](KavraClient& client) { return client.RedPointModule->UpdateEmail(); }},
    }));

}  // namespace
}  // namespace Kavra::Client

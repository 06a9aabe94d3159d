#include "client/modules/AchievementModule.h"
#include "client/modules/AvatarModule.h"
#include "client/modules/BagModule.h"
#include "client/modules/BattleModule.h"
#include "client/modules/GachaModule.h"
#include "client/modules/QuestModule.h"
#include "client/modules/RaceModule.h"
#include "client/modules/SkillModule.h"
#include "client/modules/StoreModule.h"
#include "client/modules/TaskModule.h"
#include "framework/core/collections/ArrayOf.h"
#include "gate/server/Clubs.h"
#include "gate/server/Flags.h"
#include "gate/server/Lobby.h"
#include "gate/server/News.h"
#include "gate/server/Quests.h"
#include "gate/server/Rewards.h"
#include "gate/server/Seasons.h"
#include "gate/server/Services.h"
#include "tests/client/modules/EveryCall.h"

using namespace Varnis;
using namespace Kavra::Data::Info;

namespace Kavra::Client {
namespace {

using Gate::Server::Player;
using Ids = std::vector<std::int32_t>;

class TaskModuleThreads : public LobbyFixture {
protected:
    static constexpr std::int32_t kCoins = 2;
    static constexpr std::int32_t kTrophies = 5;
    static constexpr std::int32_t kWeekPoints = 6;
    static constexpr std::int32_t kKeys = 8;

    std::int64_t Owned(std::int32_t item) {
        std::int64_t count = 0;
        WithPlayer(ann_, [&](Player& player) { count = Gate::Server::Bags::Count(player, item); });
        return count;
    }
    // TaskStatus::None when ann has no such task.
    std::pair<std::int64_t, TaskStatus> Task(std::int32_t id) {
        const auto found = Result(tasks_.GetTaskById(id));
        if (found->Count() == 0) return {0, TaskStatus::None};
        return {(*(*found)[0]->process)[0], (*found)[0]->status};
    }
    bool Claim(const Ids& ids) { return Result(tasks_.ClaimRewards(ArrayOf(ids))) != nullptr; }
    void Race(bool isNew, std::int32_t rank) {
        WithPlayer(ann_, [&](Player& player) {
            Data::Proto::CLSubmitGameEndDataReq report;
            report.IsNewRace = isNew;
            report.forwardDistance = 100;
            report.raceItem = MakeRef<Data::Proto::SeasonRaceItem>();
            report.raceItem->rank = rank;
            player.Lobby().On<Gate::Server::Raced>()(player, Gate::Server::Raced{report, 101});
        });
    }

    KavraClient& ann_ = Join("ann");
    Modules::TaskModule& tasks_ = *ann_.TaskModule;
};

TEST_F(TaskModuleThreads, RewardsComeOnceAndOnlyForWhatIsDone) {
    const auto ready = TaskStatus::Claimed, taken = TaskStatus::Completed;
    const std::int64_t coins = Owned(kCoins);
    EXPECT_EQ(Task(2001), std::pair(std::int64_t{1}, ready)) << "to log in today";
    const struct {
        const char* what;
        Ids ids;
    } refused[] = {
        {"not done", {2002}},
        {"one of two not done", {2001, 2002}},
        {"the same one twice", {2001, 2001}},
        {"no such task", {7}},
        {"none", {}},
        {"of an activity", {5101}},
        {"of a club that she is not in", {4008}},
    };
    for (const auto& test : refused) EXPECT_FALSE(Claim(test.ids)) << test.what;
    EXPECT_EQ(Owned(kCoins), coins);

    ASSERT_NE(Result(tasks_.GetMuiTaskInfo()), nullptr);
    EXPECT_TRUE(Claim({2001}));
    EXPECT_EQ(tasks_.GetTaskInfo(2001)->status, taken);
    EXPECT_EQ(Owned(kCoins), coins + 100);
    EXPECT_FALSE(Claim({2001}));
    EXPECT_EQ(Owned(kCoins), coins + 100);
}

TEST_F(TaskModuleThreads, RacesCountByTheirRounds) {
    Race(true, 5);
    Race(false, 2);
    Race(false, 4);
    EXPECT_EQ(Task(2002).first, 1) << "one race of three rounds";
    EXPECT_EQ(Task(2007), std::pair(std::int64_t{1}, TaskStatus::Claimed)) << "its third round was the final";
    EXPECT_EQ(Task(2105).first, 300) << "metres";
    Race(true, 5);
    Race(true, 5);
    Race(true, 5);
    EXPECT_EQ(Task(2002), std::pair(std::int64_t{3}, TaskStatus::Claimed)) << "no further than the goal";
}

TEST_F(TaskModuleThreads, JumpsCountOnceForEachRound) {
    const auto jump = [&](std::int32_t times) {
        auto count = MakeRef<ArrayList<std::int32_t>>();
        count->Add(times);
        ann_.BattleModule->B2S_BattleTaskInfoRequest(static_cast<std::int32_t>(ConditonType::GameJump),
                                                     count);
    };
    jump(9);
    EXPECT_EQ(Task(2003).first, 0) << "without a race";
    WithPlayer(ann_, [](Player& player) {
        player.Lobby().On<Gate::Server::RaceBegan>()(
            player, Gate::Server::RaceBegan{.Maps = {1001, 1002}, .Members = 8});
    });
    jump(9);
    EXPECT_EQ(Task(2003).first, 0) << "in a round that goes on";
    for (int round = 1; round <= 2; ++round) {
        const auto item = MakeRef<Data::Proto::SeasonRaceItem>();
        item->rank = 1;
        item->isWin = true;
        HasPlayed(ann_, round - 1, 1);
        EXPECT_EQ(Result(ann_.RaceModule->GameAccounts(item, {}, 0, 0, 1, 0, 0, 0, 0, round == 1)), 200);
        for (const std::int32_t times : {0, 20, 20}) jump(times);
        EXPECT_EQ(Task(2003).first, 20 * round);
    }
}

TEST_F(TaskModuleThreads, DaysAndWeeksBeginAnew) {
    Give(ann_, kWeekPoints, 30);
    Race(true, 1);
    EXPECT_TRUE(Claim({2001}));
    server_.Advance(TimeSpan::FromDays(1));
    EXPECT_EQ(Task(2001).second, TaskStatus::Claimed) << "another day";
    EXPECT_EQ(Task(2002).first, 0);
    EXPECT_EQ(Task(2101).first, 1) << "of this week";
    EXPECT_EQ(Task(1401).first, 2) << "days in the game";
    // It is Thursday, and four days later Monday.
    server_.Advance(TimeSpan::FromDays(4));
    EXPECT_EQ(Task(2101).first, 0);
    EXPECT_EQ(Task(1104).first, 1) << "a whole life";
    EXPECT_EQ(Owned(kWeekPoints), 0);
}

// On Wednesday she logs in, finishes three races and has points for two gifts, of which she takes one.
TEST_F(TaskModuleThreads, WhatWasEarnedComesByLetter) {
    constexpr std::int32_t letter = 14;
    for (int i = 0; i < 3; ++i) Race(true, 1);
    Give(ann_, kWeekPoints, 45);
    ASSERT_NE(Result(tasks_.ClaimWeekPointGift(7001)), nullptr);
    EXPECT_TRUE(Claim({2002}));
    server_.Advance(TimeSpan::FromDays(1));
    EXPECT_EQ(InLetters(ann_, letter).Count(kCoins), 100) << "for the login";
    EXPECT_EQ(InLetters(ann_, letter).Count(4), 0);

    for (int i = 0; i < 17; ++i) Race(true, 1);
    EXPECT_EQ(Task(2101).second, TaskStatus::Claimed);
    const auto before = InLetters(ann_, letter);
    server_.Advance(TimeSpan::FromDays(4));
    const auto after = InLetters(ann_, letter);
    EXPECT_EQ(after.Count(4) - before.Count(4), 2 + 1) << "the second gift, and four days in a week";
    EXPECT_EQ(after.Count(kWeekPoints), 0);
    EXPECT_EQ(Owned(kWeekPoints), 0);
}

// She has logged in, which is a task of her club, and the club has stars for chests.
TEST_F(TaskModuleThreads, WhoLeavesAClubGetsWhatItHasBroughtByLetter) {
    using namespace Gate::Server;
    constexpr std::int32_t letter = 14, stars = 9, tickets = 4;
    const KavraClient& bea = Join("bea");
    WithPlayer(bea, [](Player& bea) { Clubs::Found(bea, MakeRef<ClubData>()); });
    const auto join = [](Player& ann) { Clubs::Join(ann, *Clubs::All(ann.Lobby())[0]); };
    WithPlayer(ann_, join);
    Give(bea, stars, 200);
    EXPECT_TRUE(Claim({6001}));
    for (int i = 0; i < 2; ++i) {
        WithPlayer(ann_, Clubs::Leave);
        EXPECT_EQ(InLetters(ann_, letter).Count(kCoins), 50) << "for the login, and not for the first chest";
        EXPECT_EQ(InLetters(ann_, letter).Count(tickets), 1) << "the second chest";
        WithPlayer(ann_, join);
        EXPECT_FALSE(Claim({6002}));
    }

    // The third chest fills while she is away, and the leader puts her out.
    ann_.Disconnect();
    WaitForLoss(ann_);
    Give(bea, stars, 100);
    for (int i = 0; i < 2; ++i) {
        WithPlayer(ann_, Clubs::Leave);
        EXPECT_EQ(InLetters(ann_, letter).Count(kKeys), 20);
        EXPECT_EQ(InLetters(ann_, letter).Count(tickets), 1);
        Enter(ann_, "ann");
    }
}

TEST_F(TaskModuleThreads, GiftsThatWereTakenDoNotComeAgainAfterALongAbsence) {
    constexpr std::int32_t letter = 14;
    Give(ann_, kWeekPoints, 45);
    for (const std::int32_t gift : {7001, 7002}) ASSERT_NE(Result(tasks_.ClaimWeekPointGift(gift)), nullptr);
    ann_.Disconnect();
    WaitForLoss(ann_);
    for (int week = 0; week < 2; ++week) {
        server_.Advance(TimeSpan::FromDays(7));
        // Her club earns stars meanwhile.
        WithPlayer(ann_, [](Player& player) { Gate::Server::Flags::Set(player, "wCount_clubStars", 1); });
    }
    Enter(ann_, "ann");
    EXPECT_EQ(InLetters(ann_, letter).Count(4), 0);
}

TEST_F(TaskModuleThreads, TheHighestRankSoFarCounts) {
    const auto add = [&](std::int32_t points) {
        WithPlayer(ann_, [&](Player& player) { Gate::Server::Seasons::AddPoints(player, points); });
    };
    add(500);
    const std::int64_t highest = Task(1408).first;
    EXPECT_EQ(highest, Tables()->GetSegment(500)->Lv);
    add(-400);
    EXPECT_EQ(Task(1408).first, highest);
}

TEST_F(TaskModuleThreads, SomeCountWhatHasHappenedSinceTheyBegan) {
    const auto dress = [&](std::int32_t times) {
        WithPlayer(ann_, [&](Player& player) { Gate::Server::Flags::Add(player, "fCount_dressed", times); });
    };
    dress(3);
    EXPECT_EQ(Task(2008).second, TaskStatus::Claimed);
    server_.Advance(TimeSpan::FromDays(1));
    EXPECT_EQ(Task(2008).first, 0) << "not yet today";
    dress(1);
    EXPECT_EQ(Task(2008).second, TaskStatus::Claimed);
}

TEST_F(TaskModuleThreads, ShopsAndWardrobesCount) {
    Give(ann_, 2, 10'000);
    Give(ann_, 4, 1);
    Give(ann_, 100005, 3);
    Give(ann_, Gate::Server::Bags::kExperience, 100'000);
    const auto outfit = ArrayOf({Data::Table::Data::AvatarPart::Hair});
    ASSERT_TRUE(
        Result(ann_.AvatarModule->RequestChangeAvatar(outfit, ArrayOf({100005u}), 0, nullptr, nullptr)));
    ASSERT_TRUE(Result(ann_.StoreModule->RequestBuyShop(100003, 1)).IsSuccess());
    ASSERT_NE(Result(ann_.GachaModule->GachaponOnce(1)), nullptr);
    ASSERT_EQ(Result(ann_.SkillModule->UnLockSkill(1)), 200);
    auto pieces = MakeRef<HashMap<Text, std::int64_t>>();
    for (const auto& [uuid, stack] : *ann_.BagModule->GetBag())
        if (stack->template_id == 100005) pieces->Put(uuid, 2);
    const auto apart = ann_.BagModule->C2S_DecomposeItem(pieces);
    Until([&] { return apart.IsCompleted(); });
    const struct {
        const char* what;
        std::int32_t task;
        std::int64_t process;
    } tests[] = {{"changed her clothes", 2008, 1},
                 {"bought something", 5222, 1},
                 {"opened an egg", 1205, 1},
                 {"learned an ability", 5233, 1},
                 {"took two apart", 1203, 2}};
    for (const auto& test : tests) EXPECT_EQ(Task(test.task).first, test.process) << test.what;
    EXPECT_GT(Task(1204).first, 0) << "her best style";
}

TEST_F(TaskModuleThreads, EachLevelBringsNewTasks) {
    EXPECT_EQ(Task(3005).second, TaskStatus::None);
    Give(ann_, Gate::Server::Bags::kExperience, Tables()->LevelTemplates[0]->Exp);
    EXPECT_EQ(Task(3004).second, TaskStatus::Claimed) << "level 2";
    EXPECT_EQ(Task(3005), std::pair(std::int64_t{0}, TaskStatus::InProgress));
}

TEST_F(TaskModuleThreads, PointsBringGifts) {
    Give(ann_, kWeekPoints, 39);
    const std::int64_t coins = Owned(kCoins);
    ASSERT_NE(Result(tasks_.GetMuiTaskInfo()), nullptr);
    EXPECT_FALSE(tasks_.IsGetReward(7001));
    EXPECT_NE(Result(tasks_.ClaimWeekPointGift(7001)), nullptr);
    EXPECT_TRUE(tasks_.IsGetReward(7001));
    EXPECT_EQ(Owned(kCoins), coins + 500);
    EXPECT_EQ(Owned(kWeekPoints), 39) << "they count for the next gift, too";
    for (const std::int32_t id : {7001, 7002, 7101, 7})
        EXPECT_EQ(Result(tasks_.ClaimWeekPointGift(id)), nullptr) << id;
    EXPECT_EQ(Owned(kCoins), coins + 500);
}

TEST_F(TaskModuleThreads, TheWheelCostsItsKeys) {
    EXPECT_EQ(Result(tasks_.ClaimDailyTurn(7101)), nullptr);
    Give(ann_, kKeys, 50);
    for (int i = 0; i < 2; ++i) {
        const auto turn = Result(tasks_.ClaimDailyTurn(7101));
        ASSERT_NE(turn, nullptr);
        EXPECT_EQ(turn->items->Count(), 1);
    }
    EXPECT_EQ(Owned(kKeys), 10);
    EXPECT_EQ(Result(tasks_.ClaimDailyTurn(7001)), nullptr) << "this is no wheel";
}

TEST_F(TaskModuleThreads, TheWheelIsHonest) {
    constexpr int turns = 10'000;
    const std::int32_t drop = Tables()->TaskPointRewardTemplate.Get(7101)->DropId;
    Gate::Server::Goods came;
    WithPlayer(ann_, [&](Player& player) {
        player.Lobby().Random = Random(1);
        for (int i = 0; i < turns; ++i)
            for (const auto& [item, count] : Gate::Server::Rewards::Draw(player.Lobby(), drop, 0))
                came.Add(item, 1);
    });
    const auto prizes = Tables()->TryGetDropList(drop)->DropList;
    for (int i = 0; i < prizes->id->Count(); ++i) {
        const std::int32_t item = (*prizes->id)[i];
        EXPECT_NEAR(came.Count(item) * 100.0 / turns, (*prizes->power)[i] / 100.0, 1.5) << item;
    }
}

TEST_F(TaskModuleThreads, TrophiesArePointsForEver) {
    Give(ann_, kTrophies, 120);
    EXPECT_EQ(Result(ann_.AchievementModule->GetAchievementPoint()), 120);
    EXPECT_EQ(Task(1501).second, TaskStatus::Claimed);
    EXPECT_EQ(Task(1502), std::pair(std::int64_t{120}, TaskStatus::InProgress));
}

TEST_F(TaskModuleThreads, AQuestModuleKeepsTheLastAnswers) {
    const auto quests = MakeRef<Modules::QuestModule>(ann_);
    const auto ask = [&](auto task) {
        Until([&] { return task.IsCompleted(); });
        task.GetResult();
    };
    quests->last_ClientQuestRequest->id = 2001;
    ask(quests->C2S_RequestAchievementInfo());
    const auto info = quests->QuestInfo;
    ASSERT_EQ(info->Count(), 1);
    ask(quests->C2S_SubmitQuest(ArrayOf({2002})));
    EXPECT_FALSE(quests->last_ClientSubmitQuestResponse->IsSuccess());
    ask(quests->C2S_SubmitQuest(ArrayOf({2001})));
    EXPECT_TRUE(quests->last_ClientSubmitQuestResponse->IsSuccess());
    EXPECT_EQ(quests->QuestInfo, info);
}

// A server that sends the daily tasks alone when it is asked for the window of tasks.
class DailyTasksThreads : public LobbyFixture {
protected:
    DailyTasksThreads() : LobbyFixture(WithDailyTasks()) {}

private:
    static LobbyServer::Settings WithDailyTasks() {
        LobbyServer::Settings settings = Settings();
        settings.AddServices = [](Gate::Server::Services& services) {
            services.Handle(
                [](Player& player, const ClientMuiTaskInfoRequest&, ClientMuiTaskInfoResponse& answer) {
                    answer.taskinfo = ArrayOf({Gate::Server::Quests::Find(player, 2001)});
                    answer.taskPointReward = MakeRef<HashMap<std::int32_t, std::int32_t>>();
                    return Gate::Server::OK;
                });
        };
        return settings;
    }
};

TEST_F(DailyTasksThreads, TheOthersAreAskedForByTheirType) {
    constexpr std::int32_t daily = 2001, achievement = 1104, level = 3001, ofClub = 4008, chest = 6001;
    KavraClient& ann = Join("ann");
    const auto known = [&] {
        EXPECT_NE(Result(ann.TaskModule->GetMuiTaskInfo()), nullptr);
        std::vector<std::int32_t> ids{daily, achievement, level, ofClub, chest};
        std::erase_if(ids, [&](std::int32_t id) { return ann.TaskModule->GetTaskInfo(id) == nullptr; });
        return ids;
    };
    EXPECT_EQ(known(), (Ids{daily, achievement, level}));
    WithPlayer(ann, [](Player& player) { Gate::Server::Clubs::Found(player, MakeRef<ClubData>()); });
    Until([&] { return !ann.CharacterModule->RoleInfo->club_uuid.IsNullOrEmpty(); });
    EXPECT_EQ(known(), (Ids{daily, achievement, level, ofClub, chest}));
}

INSTANTIATE_TEST_SUITE_P(
    Tasks, EveryCallThreads,
    testing::Values(Calls{
        {"GetTaskByType",
         [](KavraClient& client) { return client.TaskModule->GetTaskByType(TaskType::Achieve); }},
        {"GetTaskById", [](KavraClient& client) { return client.TaskModule->GetTaskById(2001); }},
        {"GetMuiTaskInfo", [](KavraClient& client) { return client.TaskModule->GetMuiTaskInfo(); }},
        {"ClaimRewards",
         [](KavraClient& client) { return client.TaskModule->ClaimRewards(ArrayOf({2001})); }},
        {"ClaimWeekPointGift",
         [](KavraClient& client) { return client.TaskModule->ClaimWeekPointGift(7001); }},
        {"ClaimDailyTurn", [](KavraClient& client) { return client.TaskModule->ClaimDailyTurn(7101); }},
        {"GetAchievementPoint",
         [](KavraClient& client) { return client.AchievementModule->GetAchievementPoint(); }},
    }));

}  // namespace
}  // namespace Kavra::Client

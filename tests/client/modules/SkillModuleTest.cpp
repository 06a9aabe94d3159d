#include "client/modules/SkillModule.h"
#include "tests/client/modules/EveryCall.h"

using namespace Varnis;

namespace Kavra::Client {
namespace {

using Modules::SkillModule;

// Skills 1 and 2 give more experience. One of 13 and 14 goes along into a race.
class SkillModuleThreads : public LobbyFixture {
protected:
    std::int32_t StateOf(std::int32_t id) {
        return Result(skills_.GetSkillsState({id}))->Get(std::to_string(id));
    }
    std::int64_t Coins() {
        std::int64_t coins = 0;
        WithPlayer(ann_, [&](Gate::Server::Player& player) { coins = Gate::Server::Bags::Count(player, 2); });
        return coins;
    }

    KavraClient& ann_ = Join("ann");
    SkillModule& skills_ = *ann_.SkillModule;
};

TEST_F(SkillModuleThreads, SkillsAreLearnedForCoins) {
    Give(ann_, 2, 1'000);
    EXPECT_EQ(Result(skills_.UnLockSkill(1)), 1005) << "too early";
    Give(ann_, 1, 100'000);
    EXPECT_EQ(Result(skills_.UnLockSkill(1)), 200);
    EXPECT_EQ(Coins(), 700);
    EXPECT_EQ(Result(skills_.UnLockSkill(2)), 1001) << "too poor";
    for (const std::int32_t id : {1, 0, 99}) EXPECT_NE(Result(skills_.UnLockSkill(id)), 200) << id;
    EXPECT_EQ(Coins(), 700);
    Give(ann_, 2, 100);
    EXPECT_EQ(Result(skills_.UnLockSkill(2)), 200);
    EXPECT_FLOAT_EQ(Result(skills_.GetNotActiveSkillAdditionalSumByType(1)), 0.05f);
    EXPECT_EQ(Result(skills_.GetNotActiveSkillAdditionalSumByType(2)), 0);
    EXPECT_EQ(Result(skills_.GetNotActiveSkillAdditionalSumByType(77)), 0);
    const auto states = Result(skills_.GetSkillsState({3, 1}));
    EXPECT_EQ(states->Get("1"), 1);
    EXPECT_TRUE(states->ContainsKey("3"));
}

TEST_F(SkillModuleThreads, OneActiveSkillGoesAlong) {
    Give(ann_, 2, 600);
    Give(ann_, 1, 100'000);
    EXPECT_EQ(Result(skills_.TakeOnSkill(13)), 1002) << "not learned yet";
    for (const std::int32_t id : {13, 14}) EXPECT_EQ(Result(skills_.UnLockSkill(id)), 200);
    EXPECT_EQ(Result(skills_.GetTaskOnActiveSkill()), 0);
    EXPECT_EQ(Result(skills_.TakeOnSkill(14)), 200);
    EXPECT_EQ(Result(skills_.TakeOnSkill(13)), 200);
    EXPECT_EQ(Result(skills_.GetTaskOnActiveSkill()), 13);
    EXPECT_GT(StateOf(14), 1) << "learned, and at home";
    EXPECT_EQ(Result(skills_.TakeOffSkill(13)), 200);
    EXPECT_EQ(Result(skills_.GetTaskOnActiveSkill()), 0);
    EXPECT_EQ(Result(skills_.TakeOffSkill(15)), 1002);
    EXPECT_EQ(StateOf(15), 0) << "nobody learns by taking off";
}

INSTANTIATE_TEST_SUITE_P(
    Skill, EveryCallThreads,
    testing::Values(Calls{
        {"UnLockSkill", [](KavraClient& client) { return client.SkillModule->UnLockSkill(1); }},
        {"TakeOnSkill", [](KavraClient& client) { return client.SkillModule->TakeOnSkill(13); }},
        {"TakeOffSkill", [](KavraClient& client) { return client.SkillModule->TakeOffSkill(13); }},
        {"GetSkillsState", [](KavraClient& client) { return client.SkillModule->GetSkillsState({1}); }},
        {"GetTaskOnActiveSkill",
         [](KavraClient& client) { return client.SkillModule->GetTaskOnActiveSkill(); }},
        {"GetNotActiveSkillAdditionalSumByType",
         [](KavraClient& client) { return client.SkillModule->GetNotActiveSkillAdditionalSumByType(1); }},
    }));

}  // namespace
}  // namespace Kavra::Client

/*
 * Checks how goods are drawn from drop tables, handed out as rewards and taken as prices. A test
 * that needs sheets writes them to a folder first and then calls Open, which builds a Lobby over
 * that folder. The results are read from the drawn Goods as text or from what the player's bags
 * hold afterwards.
 */
#include <gtest/gtest.h>

#include "gate/server/Flags.h"
#include "gate/server/Lobby.h"
#include "gate/server/Rewards.h"
#include "protocol/codec/Serializer.h"
#include "tests/tables/sheets/TableFolder.h"

using namespace Varnis;
using Kavra::Data::ItemSourceEnum;

namespace Gate::Server {
namespace {

class RewardsTest : public testing::Test {
protected:
    Lobby& Open() {
        lobby_.emplace(players_, context_,
                       Lobby::Settings{.Tables = std::make_shared<Kavra::Data::GameDataManager>(
                                           MakeRef<Kavra::Gen::Client::Serializer>(), tables_.Root(), false),
                                       .Texts = {},
                                       .StandsAt = DateTime(2024, 5, 15)});
        return *lobby_;
    }
    static std::string TextOf(const Goods& goods) {
        std::string text;
        for (const auto& [item, count] : goods)
            text += std::to_string(item) + "x" + std::to_string(count) + " ";
        return text;
    }

    TableFolder tables_;
    asio::io_context context_;
    Players players_;
    // Declared last, so it is destroyed before the players and the context it was built with.
    std::optional<Lobby> lobby_;
};

TEST_F(RewardsTest, DropsAreOpenedByChance) {
    // A part of type 1 is an item, one of type 0 another drop. For sex 1, drop 1 gives two of item
    // 7 and the inner drop 2 adds three, so 7x5; the 9 beside the inner drop does not multiply it.
    // Sex 0 does not match drop 2, which leaves 7x2.
    tables_.Write("Drop.xlsx/Drop", "'Id', 'Sex', 'DropType', 'Probability', 'DropList'", R"(
        {1, -1, 1, 10000, {type = {1, 1, 0, 0}, id = {7, 8, 2, 1}, num = {2, 1, 9, 1}, power = {10000, 0, 10000, 10000}}},
        {2, 1, 1, 10000, {type = {1}, id = {7}, num = {3}, power = {10000}}},
        {3, -1, 2, 10000, {type = {1, 1, 1}, id = {7, 8, 9}, num = {1, 1, 1}, power = {1000, 0, 3000}}},
        {4, -1, 1, 0, {type = {1}, id = {7}, num = {1}, power = {10000}}})");
    Lobby& lobby = Open();
    EXPECT_EQ(TextOf(Rewards::Draw(lobby, 1, 1)), "7x5 ") << "with the drop inside, but not itself again";
    EXPECT_EQ(TextOf(Rewards::Draw(lobby, 1, 0)), "7x2 ");
    EXPECT_EQ(TextOf(Rewards::Draw(lobby, 4, 0)), "");
    EXPECT_EQ(TextOf(Rewards::Draw(lobby, 99, 0)), "");
    // The seed is fixed, so the counts repeat. DropType 2 picks one part for each draw by weight:
    // 1000 against 3000 gives item 7 in a quarter of 4000 draws. The standard deviation is about
    // 27, well within 150.
    lobby.Random = Random(1);
    Goods all;
    for (int i = 0; i < 4000; ++i) all.Add(Rewards::Draw(lobby, 3, 0));
    EXPECT_EQ(all.Count(7) + all.Count(9), 4000);
    EXPECT_NEAR(static_cast<double>(all.Count(7)), 1000, 150);
}

TEST_F(RewardsTest, WhatHasAFlagIsGivenOnce) {
    tables_.Write("Reward.xlsx/reward", "'id', 'items_id', 'items_num', 'flag_reward'",
                  "{1, {2, 3}, {10, 20}}, {2, {2}, {5}, 'fOnce'}");
    Open();
    Player& player = players_.AddRole(players_.GetOrAdd("ann"), "Ann", 1);
    for (int i = 0; i < 2; ++i) EXPECT_TRUE(Rewards::Give(player, 1, ItemSourceEnum::GAME_REWARD));
    EXPECT_TRUE(Rewards::Give(player, 2, ItemSourceEnum::GAME_REWARD));
    EXPECT_FALSE(Rewards::Give(player, 2, ItemSourceEnum::GAME_REWARD));
    EXPECT_FALSE(Rewards::Give(player, 9, ItemSourceEnum::GAME_REWARD));
    // Reward 1 came twice with 10, reward 2 once with 5.
    EXPECT_EQ(Bags::Count(player, 2), 25);
    EXPECT_EQ(Bags::Count(player, 3), 40);
}

TEST_F(RewardsTest, PricesAreWholeOrNothing) {
    Open();
    Player& player = players_.AddRole(players_.GetOrAdd("ann"), "Ann", 1);
    Bags::Give(player, Goods(2, 10).Add(1001, 1), ItemSourceEnum::GM);
    // Only one of item 1001 is there, so item 2 must not be taken either.
    EXPECT_FALSE(Bags::Take(player, Goods(2, 5).Add(1001, 2), ItemSourceEnum::SHOP_BUY_COST));
    EXPECT_EQ(Bags::Count(player, 2), 10);
    EXPECT_TRUE(Bags::Take(player, Goods(2, 5).Times(2), ItemSourceEnum::SHOP_BUY_COST));
    EXPECT_EQ(Bags::Count(player, 2), 0);
    EXPECT_THROW(Goods(2, 5).Times(0), ArgumentException);
    // The product would wrap to 2^62, which is positive, so a look at the sign alone would not
    // notice it.
    EXPECT_THROW(Goods(2, 5).Times(std::int64_t{1} << 62), OverflowException);
}

}  // namespace
}  // namespace Gate::Server

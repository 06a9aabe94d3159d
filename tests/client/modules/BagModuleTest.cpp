#include "client/modules/BagModule.h"
#include "framework/core/collections/ArrayOf.h"
#include "gate/server/MailBox.schema.h"
#include "protocol/messages/mail/Mails.schema.h"
#include "tests/client/modules/EveryCall.h"

using namespace Varnis;
using namespace Kavra::Data::Info;
using Kavra::Data::GameDataManager;

namespace Kavra::Client {
namespace {

using Gate::Server::Bags::Count;
using Modules::BagModule;

class BagModuleThreads : public LobbyFixture {
protected:
    BagModuleThreads() { Result(bag_.C2S_GetBagInfo()); }

    // Use and TakeApart do what players do, and return the code of the answer.
    std::int32_t Use(std::int32_t item, std::uint32_t num) {
        Result(bag_.C2S_UseItem(item, num));
        return bag_.last_ClientUseItemResponse->s2c_code;
    }
    std::int32_t TakeApart(std::initializer_list<std::pair<Text, std::int64_t>> pieces) {
        return Result(bag_.C2S_DecomposeItem(MakeRef<HashMap<Text, std::int64_t>>(pieces))).Code();
    }
    std::int64_t Has(std::int32_t item) { return bag_.GetItemAmountByTemplateID(item); }
    void Get(std::int32_t item, std::int64_t count) {
        const std::int64_t before = Has(item);
        Give(ann_, item, count);
        Until([&] { return Has(item) == before + count; });
    }
    Text UuidOf(std::int32_t item) { return bag_.GetItemByTemplateID(item)->UuidData.at(0).Uuid; }
    // All that ann has, by item, without the stacks that are used up.
    std::map<std::int32_t, std::int64_t> All() const {
        std::map<std::int32_t, std::int64_t> all;
        for (const auto& bag : {bag_.GetBag(), bag_.GetVirtualBag()})
            for (const Ref<ItemSnap>& stack : bag->Values())
                if (stack->num != 0) all[stack->template_id] += stack->num;
        return all;
    }

    KavraClient& ann_ = Join("ann");
    BagModule& bag_ = *ann_.BagModule;
};

TEST_F(BagModuleThreads, GiftsAreOpened) {
    constexpr std::int32_t envelope = 2014;  // 888 coins
    constexpr std::int32_t ink = 8001;
    Get(envelope, 3);
    Get(ink, 1);
    int windows = 0;
    bag_.ItemChangedNotification.Add([&](const Ref<ItemChangeShowNotify>& notify) {
        if (notify->type > 500) return;
        ++windows;
        EXPECT_EQ((*notify->changeItem)[0]->id, 2);
        EXPECT_EQ((*notify->changeItem)[0]->num, 2 * 888);
    });
    EXPECT_EQ(Use(envelope, 2), 200);
    EXPECT_EQ(Has(envelope), 1);
    EXPECT_EQ(Has(2), 2 * 888);
    EXPECT_EQ(windows, 1);

    EXPECT_EQ(Use(ink, 1), 200);
    EXPECT_EQ(Has(ink), 1) << "an ink does not run dry";
    EXPECT_EQ(ann_.CharacterModule->RoleInfo->nameColorId, 8001u);
    EXPECT_EQ(Use(ink, 1), 200);
    EXPECT_EQ(ann_.CharacterModule->RoleInfo->nameColorId, 0u) << "the same ink takes it off";

    const auto before = All();
    EXPECT_EQ(Use(envelope, 0), KavraResponse::CODE_ERROR);
    EXPECT_EQ(Use(envelope, 2), KavraResponse::CODE_ERROR_ItemNotEnough);
    EXPECT_EQ(Use(envelope, 0xffffffff), KavraResponse::CODE_ERROR_ItemNotEnough);
    EXPECT_EQ(Use(ink + 1, 1), KavraResponse::CODE_ERROR_ItemNotEnough);
    EXPECT_EQ(Use(2, 1), KavraResponse::CODE_ERROR_TEMPLATE) << "coins have no use by themselves";
    EXPECT_EQ(Use(-7, 1), KavraResponse::CODE_ERROR_TEMPLATE);
    EXPECT_EQ(All(), before);
    Result(bag_.C2S_GetBagInfo());
    EXPECT_EQ(All(), before) << "what the pushes told is the whole truth";
}

TEST_F(BagModuleThreads, SpareClothesAreTakenApart) {
    constexpr std::int32_t hair = 100005;     // worth 8 puzzle bits
    constexpr std::int32_t glasses = 102001;  // worth 4
    Get(hair, 4);
    Get(glasses, 1);
    Get(2014, 5);
    EXPECT_EQ(TakeApart({{UuidOf(hair), 2}}), 200);
    EXPECT_EQ(Has(hair), 2);
    EXPECT_EQ(Has(7), 16);

    const auto before = All();
    const struct {
        const char* what;
        Text uuid;
        std::int64_t count;
    } refused[] = {
        {"the last one", UuidOf(hair), 2},    {"none", UuidOf(hair), 0},
        {"less than none", UuidOf(hair), -3}, {"not hers", "item-7", 1},
        {"no clothes", UuidOf(2014), 1},      {"a counter", "7", 1},
    };
    for (const auto& test : refused) {
        EXPECT_NE(TakeApart({{test.uuid, test.count}}), 200) << test.what;
        if (test.uuid != UuidOf(hair))
            EXPECT_NE(TakeApart({{UuidOf(hair), 1}, {test.uuid, test.count}}), 200)
                << test.what << ", as well";
    }
    EXPECT_NE(TakeApart({}), 200);
    EXPECT_EQ(All(), before);
}

TEST_F(BagModuleThreads, WhatIsNewIsMarkedUntilItWasSeen) {
    Get(2014, 1);
    Get(2002, 1);
    Result(bag_.C2S_DepreciationItem(MakeRef<ArrayList<std::int32_t>>(std::vector{2014, 2014, 999})));
    EXPECT_FALSE(bag_.GetItemByTemplateID(2014)->UuidData.at(0).IsNew);
    EXPECT_TRUE(bag_.GetItemByTemplateID(2002)->UuidData.at(0).IsNew);
    EXPECT_FALSE(bag_.GetItemByTemplateID(100001)->UuidData.at(0).IsNew) << "she began with it";
}

// The tables have no such items yet, so the test changes two rows.
TEST_F(BagModuleThreads, SomeItemsEndOrOpenByThemselves) {
    const auto card = Tables()->GetItemDetail(2007);
    const auto envelope = Tables()->GetItemDetail(2014);
    const auto give = [&](std::int32_t item) {
        return [item](Gate::Server::Player& player) {
            Gate::Server::Bags::Give(player, {item, 1}, Data::ItemSourceEnum::GM);
        };
    };
    WithPlayer(ann_, [&](Gate::Server::Player& player) {
        card->ItemTime = 60;
        envelope->AutoUse = true;
        give(card->Id)(player);
        give(envelope->Id)(player);
        EXPECT_EQ(Count(player, 2014), 0);
        EXPECT_EQ(Count(player, 2), 888);
        EXPECT_EQ(Count(player, 2007), 1);
    });
    server_.Advance(TimeSpan::FromSeconds(30));
    WithPlayer(ann_, give(card->Id));
    server_.Advance(TimeSpan::FromSeconds(31));
    WithPlayer(ann_, [&](Gate::Server::Player& player) {
        EXPECT_EQ(Count(player, 2007), 1) << "each ends in its time";
        card->ItemTime = 0;
        envelope->AutoUse = false;
    });
    Result(bag_.C2S_GetBagInfo());
    // This machine's clock is far ahead of the server's.
    EXPECT_EQ(bag_.GetBag()->Count(), All().size() - bag_.GetVirtualBag()->Count());
    EXPECT_EQ(Has(2007), 0);
}

// As if she had come first in two cups, and won a room, before there was anything better.
TEST_F(BagModuleThreads, OldThingsAreExchangedAtTheLogin) {
    const auto put = [](Gate::Server::Player& player, const Text& bag, std::int32_t item,
                        std::int64_t count) {
        auto stack = MakeRef<ItemSnap>();
        stack->uuid = std::to_string(item);
        stack->template_id = item;
        stack->num = count;
        player.Get<Bag>().Map->Get(bag)->Put(stack->uuid, stack);
    };
    WithPlayer(ann_, [&](Gate::Server::Player& player) {
        put(player, Bag::Bag_Key_Virtual, 11, 2);
        put(player, Bag::Bag_Key_Main, 7006, 1);
    });
    for (int login = 0; login < 2; ++login) {
        ann_.Disconnect();
        Enter(ann_, "ann");
        const auto came = InLetters(ann_, 13);
        EXPECT_EQ(came.Count(2), 400);
        EXPECT_EQ(came.Count(2107), 1);
    }
    WithPlayer(ann_,
               [&](Gate::Server::Player& player) { EXPECT_EQ(Count(player, 11) + Count(player, 7006), 0); });
}

TEST_F(BagModuleThreads, WhatDoesNotFitComesByLetter) {
    WithPlayer(ann_, [&](Gate::Server::Player& player) {
        const std::int32_t capacity = std::exchange(Bag::MaxCapacity, 0);
        Gate::Server::Bags::Give(player, Gate::Server::Goods(2014, 2).Add(2, 5).Add(100005, 1),
                                 Data::ItemSourceEnum::GM);
        Bag::MaxCapacity = capacity;
        EXPECT_EQ(Count(player, 2014), 0);
        EXPECT_EQ(Count(player, 2), 5);
        EXPECT_EQ(Count(player, 100005), 1) << "clothes hang in the wardrobe";
        Text title;
        for (const auto& mail : player.Get<Gate::Server::MailBox>().Mails->Values()) title = mail->title;
        EXPECT_EQ(title, "It did not fit");
    });
}

// Bags that other servers could send.
class BagLookupThreads : public BagModuleThreads {
protected:
    static Ref<ItemSnap> Stack(const char* uuid, std::int32_t item, std::int64_t num, std::int64_t end = 0) {
        auto stack = MakeRef<ItemSnap>();
        stack->uuid = uuid;
        stack->template_id = item;
        stack->num = num;
        stack->end_time = end;
        return stack;
    }
    void Push(std::initializer_list<Ref<ItemSnap>> stacks) {
        int pushes = 0;
        const Subscription heard = bag_.ItemChangedNotification.Subscribe([&](auto&&) { ++pushes; });
        WithPlayer(ann_, [&](Gate::Server::Player& player) {
            auto notify = MakeRef<ItemChangeShowNotify>();
            notify->items = ArrayOf(stacks);
            player.Push(notify);
        });
        Until([&] { return pushes == 1; });
    }
};

TEST_F(BagLookupThreads, StacksOfAnItemAreAddedUp) {
    Push({Stack("x", 2014, 1), Stack("y", 2014, 2, 1), Stack("z", 2014, 4), Stack("1000", 1000, 8),
          Stack("w", 1001, 16)});
    const auto detail = bag_.GetItemByTemplateID(2014);
    EXPECT_EQ(detail->Count, 5);
    ASSERT_EQ(detail->UuidData.size(), 2u);
    EXPECT_EQ(detail->UuidData[0].Uuid, "z");
    EXPECT_EQ(bag_.GetBag()->Get("y"), nullptr) << "its time was over";
    EXPECT_NE(bag_.GetVirtualBag()->Get("1000"), nullptr);
    EXPECT_NE(bag_.GetBag()->Get("w"), nullptr);
    EXPECT_EQ(bag_.GetItemByUuid("1000")->Count, 8);
    EXPECT_EQ(bag_.GetItemByUuid("w")->TemplateID, 1001);
    EXPECT_EQ(bag_.GetItemByUuid("7000"), nullptr);
    EXPECT_EQ(bag_.GetItemByTemplateID(1001), nullptr) << "no row";
    EXPECT_EQ(Has(1001), 16);

    Push({Stack("z", 2014, 0)});
    EXPECT_EQ(Has(2014), 1);
    EXPECT_EQ(bag_.GetBag()->Get("z")->num, 0);
    EXPECT_EQ(bag_.GetItemByTemplateID(2001)->Count, 0);
}

TEST_F(BagLookupThreads, DropsTellAllThatTheyCanGive) {
    const auto drop = GameDataManager::Instance().TryGetDropList(2012)->DropList;  // 4, 2 and 8
    const auto types = std::exchange(drop->type, ArrayOf({0, 1, 0}));
    const auto ids = std::exchange(drop->id, ArrayOf({2014, 2, 2012}));
    HashMap<std::int32_t, std::int64_t> items = {{2, 1}};
    BagModule::GetDropItems(2012, items);
    drop->type = types;
    drop->id = ids;
    EXPECT_EQ(items.Count(), 1) << "the drop in itself adds nothing";
    EXPECT_EQ(items.Get(2), 1 + 888 + 300);
    BagModule::GetDropItems(-1, items);
    EXPECT_EQ(items.Count(), 1);
}

INSTANTIATE_TEST_SUITE_P(
    Bag, EveryCallThreads,
    testing::Values(Calls{
        {"C2S_GetBagInfo", [](KavraClient& client) { return client.BagModule->C2S_GetBagInfo(); }},
        {"C2S_UseItem", [](KavraClient& client) { return client.BagModule->C2S_UseItem(2014, 1); }},
        {"C2S_DecomposeItem",
         [](KavraClient& client) {
             return client.BagModule->C2S_DecomposeItem(MakeRef<HashMap<Text, std::int64_t>>());
         }},
        {"C2S_DepreciationItem",
         [](KavraClient& client) {
             return client.BagModule->C2S_DepreciationItem(MakeRef<ArrayList<std::int32_t>>());
         }},
    }));

}  // namespace
}  // namespace Kavra::Client

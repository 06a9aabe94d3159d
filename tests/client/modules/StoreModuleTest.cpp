#include "client/modules/BagModule.h"
#include "client/modules/StoreModule.h"
#include "protocol/messages/shop/Payments.schema.h"
#include "tests/client/modules/EveryCall.h"
#include "tests/tables/sheets/Changed.h"

using namespace Varnis;
using namespace Kavra::Data::Info;
using namespace Kavra::Data::Proto;
using Kavra::Data::GameDataManager;

namespace Kavra::Client {
namespace {

using Modules::StoreModule;

constexpr std::int32_t kCoins = 2;
constexpr std::int32_t kDiamonds = 3;
constexpr std::int32_t kTicket = 4;  // for 30 diamonds

class StoreModuleThreads : public LobbyFixture {
protected:
    StoreModuleThreads() {
        Result(ann_.BagModule->C2S_GetBagInfo());
        EXPECT_TRUE(Result(store_.C2S_GetPurchaseRestrictions()));
    }
    std::int64_t Has(std::int32_t item) { return ann_.BagModule->GetItemAmountByTemplateID(item); }
    void Get(std::int32_t item, std::int64_t count) {
        Give(ann_, item, count);
        Until([&] { return Has(item) >= count; });
    }
    std::int32_t Buy(std::int32_t id, std::int32_t num) {
        return Result(store_.RequestBuyShop(id, num)).Code();
    }
    std::vector<std::int32_t> Sorted(const StoreModule::StoreShelves& shelf) const {
        std::vector<std::int32_t> ids;
        for (const auto& goods : store_.GetItemSortByType(shelf)) ids.push_back(goods->Id);
        return ids;
    }
    Text Order(const char* product) {
        return Result(store_.RequestBuyDiamond(product, 1)).Data(&ClientRechargeOrderIdResponse::orderId);
    }
    std::int32_t Pay(KavraClient& client, const char* payment, const Text& order) {
        auto request = MakeRef<ClientPayResultRequest>();
        request->OrderID = payment;
        request->InnerOrderID = order;
        return Result(client.GameSession().RequestAsync<ClientPayResultResponse>(request))->s2c_code;
    }

    KavraClient& ann_ = Join("ann");
    StoreModule& store_ = *ann_.StoreModule;
};

TEST_F(StoreModuleThreads, ShelvesShowWhatCanBeBoughtFirst) {
    EXPECT_EQ(store_.GetStoreShelvesList(77), std::nullopt);
    const auto shelves = store_.GetStoreShelvesList(2);
    ASSERT_EQ(shelves->size(), 7u) << "for girls";
    const StoreModule::StoreShelves& hair = *(*shelves)[0];
    EXPECT_EQ(Sorted(hair),
              (std::vector{100002, 100003, 100004, 100005, 100006, 100007, 100008, 100009, 100001}))
        << "she has the first one";
    Get(kCoins, 200);
    EXPECT_EQ(Buy(100003, 1), 200);
    EXPECT_EQ(Has(100003), 1);
    EXPECT_EQ(Has(kCoins), 0);
    EXPECT_EQ(Sorted(hair),
              (std::vector{100002, 100004, 100005, 100006, 100007, 100008, 100009, 100001, 100003}));
    Give(ann_, 100002, 1);
    Until([&] { return Has(100002) == 1; });
    EXPECT_EQ(Sorted(hair).front(), 100004) << "a gift, of which the limits do not know yet";
    store_.Restrictions->Clear();
    EXPECT_EQ(Sorted(hair).front(), 100001) << "nothing can be bought";
    EXPECT_TRUE(Sorted({}).empty());
}

TEST_F(StoreModuleThreads, PricesArePaid) {
    Get(kDiamonds, 30 * 99 + 29);
    EXPECT_EQ(Buy(kTicket, 2), 200);
    EXPECT_EQ(Has(kTicket), 2);
    EXPECT_EQ(Has(kDiamonds), 30 * 97 + 29);
    EXPECT_EQ(store_.Restrictions->Get(kTicket)->val, 2);

    const struct {
        std::int32_t id;
        std::int32_t num;
        std::int32_t code;
    } refused[] = {
        {kTicket, 0, KavraResponse::CODE_ERROR},
        {kTicket, -1, KavraResponse::CODE_ERROR},
        {kTicket, 98, KavraResponse::CODE_ERROR_ConsumeCountLimit},
        {kTicket, std::numeric_limits<std::int32_t>::max(), KavraResponse::CODE_ERROR_ConsumeCountLimit},
        {100001, 1, KavraResponse::CODE_ERROR_ConsumeCountLimit},
        {100002, 2, KavraResponse::CODE_ERROR_ConsumeCountLimit},
        {100002, 1, KavraResponse::CODE_ERROR_Insufficient_Item},
        {-5, 1, KavraResponse::CODE_ERROR_RemovedFromShelves},
        {2008, 1, KavraResponse::CODE_ERROR_RemovedFromShelves},
        {100003, 1, KavraResponse::CODE_ERROR_RemovedFromShelves},
    };
    const Quen::Changed<Text> isOver(Tables()->GetStoreTemplate(100003)->EndTime, "2024-05-15 11:59:59");
    for (const auto& test : refused)
        EXPECT_EQ(Buy(test.id, test.num), test.code) << test.id << " x " << test.num;
    EXPECT_EQ(Has(kTicket), 2);
    EXPECT_EQ(Has(kDiamonds), 30 * 97 + 29);

    EXPECT_EQ(Buy(kTicket, 97), 200);
    EXPECT_EQ(Buy(kTicket, 1), KavraResponse::CODE_ERROR_ConsumeCountLimit);
    server_.Advance(TimeSpan::FromHours(12));
    EXPECT_EQ(Buy(kTicket, 1), KavraResponse::CODE_ERROR_Insufficient_Item) << "a new day, the same purse";
    EXPECT_EQ(Has(kDiamonds), 29);
}

TEST_F(StoreModuleThreads, DiamondsBecomeTickets) {
    Get(kDiamonds, 100);
    EXPECT_TRUE(Result(store_.RequestDiamondChangeDrawCardCount(1, 3)));
    EXPECT_EQ(Has(kTicket), 3);
    EXPECT_EQ(Has(kDiamonds), 10);
    for (const auto& [id, count] : {std::pair(1, 1), {1, 0}, {1, -1}, {9, 1}})
        EXPECT_FALSE(Result(store_.RequestDiamondChangeDrawCardCount(id, count))) << id << " x " << count;
    EXPECT_EQ(Has(kTicket), 3);
    EXPECT_EQ(Has(kDiamonds), 10);
}

TEST_F(StoreModuleThreads, APaymentCountsOnce) {
    constexpr std::int32_t firstGift = 2104;
    KavraClient& bea = Join("bea");
    const Text order = Order("diamonds_60");
    const Text second = Order("diamonds_60");
    EXPECT_NE(Pay(bea, "paid-1", order), 200) << "it is ann's";
    EXPECT_NE(Pay(ann_, "", order), 200);
    EXPECT_NE(Pay(ann_, "paid-1", "an order of her own"), 200);
    EXPECT_EQ(Has(kDiamonds), 0);

    EXPECT_EQ(Pay(ann_, "paid-1", order), 200);
    EXPECT_EQ(Has(kDiamonds), 60);
    EXPECT_EQ(Has(firstGift), 1);
    EXPECT_EQ(Pay(ann_, "paid-1", order), 200) << "she has not heard it";
    EXPECT_NE(Pay(ann_, "paid-2", order), 200);
    EXPECT_NE(Pay(ann_, "paid-1", second), 200);
    EXPECT_EQ(Has(kDiamonds), 60);

    EXPECT_EQ(Pay(ann_, "paid-2", second), 200);
    EXPECT_EQ(Has(kDiamonds), 120);
    EXPECT_EQ(Has(firstGift), 1);
    EXPECT_TRUE(Order("diamonds_7").IsNullOrEmpty()) << "no such product";
}

// Each payment is kept for ever. Whoever has ordered can pay, whatever the day.
TEST_F(StoreModuleThreads, OrdersHaveALimitAndPaymentsHaveNone) {
    std::vector<Text> orders;
    for (int i = 0; i < 100; ++i) orders.push_back(Order("diamonds_60"));
    EXPECT_FALSE(orders.back().IsNullOrEmpty());
    const auto refused = Result(store_.RequestBuyDiamond("diamonds_60", 1));
    EXPECT_EQ(refused.Code(), KavraResponse::CODE_ERROR_ConsumeCountLimit);
    EXPECT_EQ(Pay(ann_, "paid-1", orders.back()), 200);
    server_.Advance(TimeSpan::FromHours(12));
    EXPECT_FALSE(Order("diamonds_60").IsNullOrEmpty());
}

TEST_F(StoreModuleThreads, ARefusalIsTold) {
    int told = 0;
    store_.OnStoreInit.Add([&] { ++told; });
    server_.Change([](LobbyServer::Rules& rules) { rules.GameCode = 555; });
    EXPECT_FALSE(Result(store_.C2S_GetPurchaseRestrictions()));
    EXPECT_EQ(told, 1);
    EXPECT_GT(store_.Restrictions->Count(), 0);
}

INSTANTIATE_TEST_SUITE_P(
    Store, EveryCallThreads,
    testing::Values(Calls{
        {"C2S_GetPurchaseRestrictions",
         [](KavraClient& client) { return client.StoreModule->C2S_GetPurchaseRestrictions(); }},
        {"RequestBuyShop",
         [](KavraClient& client) { return client.StoreModule->RequestBuyShop(kTicket, 1); }},
        {"RequestBuyDiamond",
         [](KavraClient& client) { return client.StoreModule->RequestBuyDiamond("diamonds_60", 1); }},
        {"RequestDiamondChangeDrawCardCount",
         [](KavraClient& client) { return client.StoreModule->RequestDiamondChangeDrawCardCount(1, 1); }},
        {"RequestServerGetRandomCard",
         [](KavraClient& client) { return client.StoreModule->RequestServerGetRandomCard(1, 1); }},
    }));

}  // namespace
}  // namespace Kavra::Client

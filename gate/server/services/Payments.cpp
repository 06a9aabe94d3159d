#include "framework/core/util/Guid.h"
#include "gate/server/Flags.h"
#include "gate/server/Goods.h"
#include "gate/server/News.h"
#include "gate/server/Services.h"
#include "protocol/messages/shop/Payments.schema.h"
#include "protocol/messages/shop/Purchases.schema.h"
#include "tables/sheets/KnownNumbers.h"

using namespace Varnis;
using namespace Kavra::Data::Info;
using namespace Kavra::Data::Proto;
using Kavra::Data::ItemSourceEnum;
using Kavra::Data::Table::Data::Recharge;

namespace Gate::Server {

namespace {

// With more open orders, a player loses the oldest one.
constexpr int kMostOpenOrders = 20;
// Nobody buys that often. Payments are kept for ever, so a player could slow down the lobby with them.
constexpr std::int32_t kMostOrdersInADay = 100;
constexpr std::string_view kOrdersToday = "dOrders";
// Limits what is kept, since the numbers of all payments stay for ever.
constexpr std::size_t kLongestNumber = 100;
constexpr std::string_view kFirstTopUp = "fFirstTopUp";

// The status of an order.
enum Status : std::int32_t { kOpen, kPaid };

using Orders = HashMap<Text, Ref<OrderDetail>>;

Orders& OrdersOf(Player& player) {
    auto& record = player.Get<ConsumeRecord>();
    if (record.List == nullptr) record.List = MakeRef<Orders>();
    return *record.List;
}

void ForgetOldOrders(Orders& orders) {
    std::vector<std::pair<std::int64_t, Text>> open;
    for (const auto& [id, order] : orders)
        if (order->Status == kOpen) open.emplace_back(order->CreateTime, id);
    if (open.size() >= kMostOpenOrders) orders.Remove(std::ranges::min(open).second);
}

std::int32_t Order(Player& player, const ClientRechargeOrderIdRequest& request,
                   ClientRechargeOrderIdResponse& answer) {
    const auto product = player.Lobby().Tables().GetRecharge(request.goodId);
    if (product == nullptr) return answer.CODE_ERROR_RechargeProductIDNotFound;
    std::int32_t refusal = OK;
    player.Lobby().On<OrderAsked>()(player, OrderAsked{*product, refusal});
    if (refusal != OK) return refusal;

    Orders& orders = OrdersOf(player);
    // Activities sell a product once, however many orders a player asks for before he pays.
    if (!product->Show) {
        for (const auto& [id, open] : orders) {
            if (open->Status != kOpen || open->ProductID != product->ProductId) continue;
            answer.orderId = id;
            return OK;
        }
    }
    if (Flags::Get(player, kOrdersToday) >= kMostOrdersInADay) return answer.CODE_ERROR_ConsumeCountLimit;
    Flags::Add(player, kOrdersToday, 1);
    ForgetOldOrders(orders);
    auto order = MakeRef<OrderDetail>();
    order->ID = CUtils::NewGuid();
    order->RoleID = player.Id();
    order->ProductID = product->ProductId;
    order->Price = product->Value;
    order->CreateTime = player.Lobby().Clock.Seconds();
    order->Status = kOpen;
    orders.Put(order->ID, order);
    answer.orderId = order->ID;
    return OK;
}

// Gives diamonds, and a gift when the player buys some for the first time.
void TopUp(Player& player, const Recharge& product) {
    Goods goods(Kavra::Data::Items::kDiamonds, product.Award);
    if (product.FirstAward != 0 && Flags::Get(player, kFirstTopUp) == 0) {
        Flags::Set(player, kFirstTopUp, 1);
        goods.Add(product.FirstAward, 1);
    }
    Bags::Give(player, goods, ItemSourceEnum::SHOP_BUY);
}

// The publisher's number is OrderID, that of this server is InnerOrderID.
std::int32_t Pay(Player& player, const ClientPayResultRequest& request, ClientPayResultResponse& answer) {
    if (request.OrderID.IsNullOrEmpty() || request.OrderID.View().size() > kLongestNumber ||
        request.InnerOrderID.IsNullOrEmpty())
        return answer.CODE_PAYMENT_REFUSED;
    Players& players = player.Lobby().Players;
    // A client that has missed the answer reports the payment again.
    if (const Ref<OrderDetail> paid = players.FindPayment(request.OrderID))
        return paid->ID == request.InnerOrderID ? OK : answer.CODE_PAYMENT_REFUSED;
    Orders& orders = OrdersOf(player);
    const Ref<OrderDetail> order = orders.Get(request.InnerOrderID);
    // Former versions left paid orders with the player.
    if (order == nullptr || order->Status != kOpen) return answer.CODE_PAYMENT_REFUSED;
    const auto product = player.Lobby().Tables().GetRecharge(order->ProductID);
    if (product == nullptr) return answer.CODE_ERROR;

    order->Status = kPaid;
    orders.Remove(order->ID);
    players.KeepPayment(request.OrderID, order);
    player.Get<ConsumeRecord>().AmountSpent += order->Price;
    if (product->Show) TopUp(player, *product);
    player.Lobby().On<OrderPaid>()(player, OrderPaid{*product});
    auto notice = MakeRef<LCRechargeSuccessNotice>();
    notice->goodId = static_cast<std::uint32_t>(product->Id);
    notice->num = 1;
    player.Push(notice);
    return OK;
}

}  // namespace

void AddPayments(Services& services) {
    services.HandleForGood(Order);
    services.HandleForGood(Pay);
}

}  // namespace Gate::Server

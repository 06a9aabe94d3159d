/*
 * Sells goods from the shop shelves and exchanges items at fixed rates. The shelves are put
 * together from the tables for each request, so a purchase is checked against what is sold at that
 * moment. LimitOf serves both the list of limits and the purchase, so the client sees the same
 * numbers that Buy enforces. Exchanges have neither shelves nor limits, just a row with a price.
 */
#include <algorithm>

#include "gate/server/Flags.h"
#include "gate/server/Goods.h"
#include "gate/server/Services.h"
#include "protocol/messages/shop/Purchases.schema.h"

using namespace Varnis;
using namespace Kavra::Data::Info;
using Kavra::Data::ItemSourceEnum;
using Kavra::Data::Table::Data::Store;

namespace Gate::Server {

namespace {

// How many a player can buy in a day, of goods that he can own any number of.
constexpr std::int32_t kMostADay = 99;

std::string BoughtToday(const Store& goods) {
    return "dBought_" + std::to_string(goods.Id);
}

// Goods without an avatar row pass the first test, while clothes need a Use other than 0. The
// price list must not be empty, since Buy reads its first entry unchecked.
bool IsSold(const Lobby& lobby, const Store& goods) {
    const auto clothes = lobby.Tables().GetAvatarTemplate(static_cast<std::uint32_t>(goods.ItemID));
    return (clothes == nullptr || clothes->Use != 0) && goods.cost != nullptr && goods.cost->Count() > 0 &&
           lobby.Clock.IsBetween(goods.StartTime.View(), goods.EndTime.View());
}

// The goods that are sold now, by their ids.
std::map<std::int32_t, Ref<Store>> Shelves(const Lobby& lobby) {
    std::map<std::int32_t, Ref<Store>> sold;
    for (const auto& tab : lobby.Tables().StoreShelvesTemplates.Values()) {
        for (const auto& shelf : tab) {
            if (shelf->ShopIds == nullptr) continue;
            for (const std::int32_t id : *shelf->ShopIds) {
                const Ref<Store> goods = lobby.Tables().GetStoreTemplate(id);
                // The map is keyed by id, so goods that lie on several shelves are listed once.
                if (goods != nullptr && IsSold(lobby, *goods)) sold[id] = goods;
            }
        }
    }
    return sold;
}

// Goods with a BagLimit can be bought until the player has that many, and all others a few times a day.
Ref<StoreLimitInfo> LimitOf(const Player& player, const Store& goods) {
    auto limit = MakeRef<StoreLimitInfo>();
    if (goods.BagLimit > 0) {
        limit->max = goods.BagLimit;
        // The count is cut to the limit: with 7 in the bag and a BagLimit of 5 this gives 5 of 5,
        // so what is left is 0 and not -2.
        limit->val = static_cast<std::int32_t>(
            std::min<std::int64_t>(Bags::Count(player, goods.ItemID), goods.BagLimit));
    } else {
        limit->max = kMostADay;
        limit->val = Flags::Get(player, BoughtToday(goods));
        limit->ExpireTime = player.Lobby().Clock.EndOfDay();
    }
    return limit;
}

std::int32_t GetLimits(Player& player, const ClientGetPurchaseRestrictionsRequest&,
                       ClientGetPurchaseRestrictionsResponse& answer) {
    answer.LimitList = MakeRef<HashMap<std::int32_t, Ref<StoreLimitInfo>>>();
    for (const auto& [id, goods] : Shelves(player.Lobby()))
        answer.LimitList->Put(id, LimitOf(player, *goods));
    return OK;
}

std::int32_t Buy(Player& player, const ClientShopBuyRequest& request, ClientShopBuyResponse& answer) {
    // Checked first, because a negative amount would slip under the limit below.
    if (request.num < 1) return answer.CODE_ERROR;
    const auto shelves = Shelves(player.Lobby());
    const auto found = shelves.find(static_cast<std::int32_t>(request.id));
    if (found == shelves.end()) return answer.CODE_ERROR_RemovedFromShelves;
    const Store& goods = *found->second;
    const Ref<StoreLimitInfo> limit = LimitOf(player, goods);
    // With 97 of 99 bought, 2 are left, so a request for 3 is refused as a whole.
    if (request.num > limit->max - limit->val) return answer.CODE_ERROR_ConsumeCountLimit;
    // The window shows the first price.
    const auto& cost = (*goods.cost)[0];
    if (cost->num < 1) return answer.CODE_ERROR_TEMPLATE;
    if (!Bags::Trade(player, Goods(cost->id, cost->num).Times(request.num), ItemSourceEnum::SHOP_BUY_COST,
                     Goods(goods.ItemID, request.num), ItemSourceEnum::SHOP_BUY))
        return answer.CODE_ERROR_Insufficient_Item;
    // Counted only after the trade went through. Goods with a BagLimit need no counter, as LimitOf
    // counts them in the bag.
    if (goods.BagLimit <= 0) Flags::Add(player, BoughtToday(goods), request.num);
    answer.id = goods.Id;
    answer.limitInfo = LimitOf(player, goods);
    return OK;
}

std::int32_t Exchange(Player& player, const ClientExchangeItemRequest& request,
                      ClientExchangeItemResponse& answer) {
    const auto row = player.Lobby().Tables().TryGetExchangeTemplate(request.id);
    if (row == nullptr || row->cost->num < 1) return answer.CODE_ERROR_TEMPLATE;
    if (request.count < 1) return answer.CODE_ERROR;
    // Both sides grow by the same factor: a row that gives 2 items for 10 coins gives 6 for 30
    // when the count is 3.
    const Goods price = Goods(row->cost->id, row->cost->num).Times(request.count);
    const Goods goods = Goods(row->Item->id, row->Item->num).Times(request.count);
    return Bags::Trade(player, price, ItemSourceEnum::SHOP_BUY_COST, goods, ItemSourceEnum::SHOP_BUY)
               ? OK
               : answer.CODE_ERR_LACK_OF_ITEMS;
}

}  // namespace

void AddStores(Services& services) {
    services.Handle(GetLimits);
    services.Handle(Buy);
    services.Handle(Exchange);
}

}  // namespace Gate::Server

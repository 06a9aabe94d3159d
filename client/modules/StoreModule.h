#pragma once

#include <cstdint>
#include <optional>
#include <vector>

#include "client/modules/ServiceModule.h"
#include "protocol/messages/shop/Purchases.schema.h"
#include "tables/sheets/GoodsRows.schema.h"

namespace Kavra::Client::Modules {

// The shop: what lies on its shelves, how much of it the player may still buy, and buying it. What the player
// buys is in the bag before the answer comes.
class StoreModule : public ServiceModule {
public:
    using Int32 = std::int32_t;
    template <class T>
    using Ref = Varnis::Ref<T>;
    template <class T>
    using Task = Varnis::Task<T>;
    using Store = Data::Table::Data::Store;
    using StoreShelves = Data::Table::Data::StoreShelves;

    explicit StoreModule(KavraClient& client);

    // By the id of the goods, which can be bought as long as `val` is below `max`. Empty until the server has
    // answered C2S_GetPurchaseRestrictions.
    Ref<Varnis::HashMap<Int32, Ref<Data::Info::StoreLimitInfo>>> Restrictions =
        Varnis::MakeRef<Varnis::HashMap<Int32, Ref<Data::Info::StoreLimitInfo>>>();
    // Raised when the server has answered C2S_GetPurchaseRestrictions, also when it refuses.
    Varnis::Event<> OnStoreInit;

    // The shelves of a tab that fit the sex of the player's figure. std::nullopt for an unknown tab.
    std::optional<std::vector<Ref<StoreShelves>>> GetStoreShelvesList(Int32 tab1) const;
    // The goods on a shelf. Those that can still be bought come first.
    std::vector<Ref<Store>> GetItemSortByType(const StoreShelves& storeShelves) const;

    // A bool tells whether the server has agreed.

    Task<bool> C2S_GetPurchaseRestrictions();
    Task<Reply<Data::Info::ClientShopBuyResponse>> RequestBuyShop(Int32 id, Int32 num);
    // Asks for the number of an order, for the payment that follows. `amount` is ignored: an order is always
    // for one.
    Task<Reply<Data::Info::ClientRechargeOrderIdResponse>> RequestBuyDiamond(Varnis::Text productID,
                                                                             Int32 amount);
    Task<bool> RequestDiamondChangeDrawCardCount(Int32 id, Int32 count);
    Task<bool> RequestServerGetRandomCard(Int32 blindBoxID, Int32 times);

    Ref<Data::Info::ClientShopBuyRequest> last_ClientShopBuyRequest =
        Varnis::MakeRef<Data::Info::ClientShopBuyRequest>();
    Ref<Data::Info::ClientShopBuyResponse> last_ClientShopBuyResponse;
    Ref<Data::Info::ClientRechargeOrderIdRequest> last_ClientRechargeOrderIdRequest =
        Varnis::MakeRef<Data::Info::ClientRechargeOrderIdRequest>();
    Ref<Data::Info::ClientRechargeOrderIdResponse> last_ClientRechargeOrderIdResponse;
    Ref<Data::Info::ClientExchangeItemRequest> last_ClientExchangeItemRequest =
        Varnis::MakeRef<Data::Info::ClientExchangeItemRequest>();
    Ref<Data::Info::ClientExchangeItemResponse> last_ClientExchangeItemResponse;
    Ref<Data::Info::ClientGetPurchaseRestrictionsRequest> last_PurchaseRestrictionsRequest =
        Varnis::MakeRef<Data::Info::ClientGetPurchaseRestrictionsRequest>();
    Ref<Data::Info::ClientGetPurchaseRestrictionsResponse> last_PurchaseRestrictionsResponse;
    Ref<Data::Info::ClientOpenBlindBoxRequest> last_ClientOpenBlindBoxRequest =
        Varnis::MakeRef<Data::Info::ClientOpenBlindBoxRequest>();
    Ref<Data::Info::ClientOpenBlindBoxResponse> last_ClientOpenBlindBoxResponse =
        Varnis::MakeRef<Data::Info::ClientOpenBlindBoxResponse>();

protected:
    void Disposing() override;

private:
    bool CanBuy(const Store& goods) const;
};

}  // namespace Kavra::Client::Modules

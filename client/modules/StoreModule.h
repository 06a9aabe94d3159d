#pragma once

#include <cstdint>
#include <optional>
#include <vector>

#include "client/modules/ServiceModule.h"
#include "protocol/messages/shop/Purchases.schema.h"
#include "tables/sheets/GoodsRows.schema.h"

namespace Kavra::Client::Modules {

// The shop: what lies on its shelves, how many of it the player may still buy, and buying it. What he gets
// comes into the bag before the answer.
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

    // By the id of what is sold; it can be bought as long as `val` is below `max`. Empty until the server has
    // told.
    Ref<Varnis::HashMap<Int32, Ref<Data::Info::StoreLimitInfo>>> Restrictions =
        Varnis::MakeRef<Varnis::HashMap<Int32, Ref<Data::Info::StoreLimitInfo>>>();
    // The server has told of them, or has refused to.
    Varnis::Event<> OnStoreInit;

    // Those for the player's figure. None at all for a tab that there is not.
    std::optional<std::vector<Ref<StoreShelves>>> GetStoreShelvesList(Int32 tab1) const;
    // What can still be bought comes first.
    std::vector<Ref<Store>> GetItemSortByType(const StoreShelves& storeShelves) const;

    // Those that give a bool tell whether the server has agreed.

    Task<bool> C2S_GetPurchaseRestrictions();
    Task<Reply<Data::Info::ClientShopBuyResponse>> RequestBuyShop(Int32 id, Int32 num);
    // The number of an order, for the payment that follows. It is always for one.
    Task<Reply<Data::Info::ClientRechargeOrderIdResponse>> RequestBuyDiamond(Varnis::Text productID,
                                                                             Int32 amount);
    Task<bool> RequestDiamondChangeDrawCardCount(Int32 id, Int32 count);
    Task<bool> RequestServerGetRandomCard(Int32 blindBoxID, Int32 times);

    Ref<Data::Info::ClientShopBuyRequest> last_ClientShopBuyRequest =
        Varnis::MakeRef<Data::Info::ClientShopBuyRequest>();
    Ref<Data::Info::ClientRechargeOrderIdRequest> last_ClientRechargeOrderIdRequest =
        Varnis::MakeRef<Data::Info::ClientRechargeOrderIdRequest>();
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

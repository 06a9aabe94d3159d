#include "client/modules/StoreModule.h"

#include "client/modules/BagModule.h"
#include "client/modules/CharacterModule.h"
#include "tables/sheets/GameDataManager.h"

using namespace Varnis;
using namespace Kavra::Data::Info;
using Kavra::Data::GameDataManager;

namespace Kavra::Client::Modules {

// Ignores the push after a payment: what was paid for is in the bag already.
StoreModule::StoreModule(KavraClient& client) : ServiceModule(client) {
    GameSession.Listen<LCRechargeSuccessNotice>([](const Ref<LCRechargeSuccessNotice>&) {});
}

void StoreModule::Disposing() {
    Drop(last_ClientShopBuyRequest, last_ClientShopBuyResponse, last_ClientRechargeOrderIdRequest,
         last_ClientRechargeOrderIdResponse, last_ClientExchangeItemRequest, last_ClientExchangeItemResponse,
         last_PurchaseRestrictionsRequest, last_PurchaseRestrictionsResponse);
}

// ---- The shelves

std::optional<std::vector<Ref<StoreModule::StoreShelves>>> StoreModule::GetStoreShelvesList(
    Int32 tab1) const {
    const auto* const all = GameDataManager::Instance().StoreShelvesTemplates.Find(tab1);
    if (all == nullptr) return std::nullopt;
    const Int32 sex = Client.CharacterModule->GetAvatarSex();
    std::vector<Ref<StoreShelves>> shelves;
    for (const Ref<StoreShelves>& shelf : *all)
        if (shelf->Sex == -1 || shelf->Sex == sex) shelves.push_back(shelf);
    return shelves;
}

bool StoreModule::CanBuy(const Store& goods) const {
    const Ref<StoreLimitInfo> limit = Restrictions->Get(goods.Id);
    const bool isWithinLimit = limit != nullptr && limit->val < limit->max;
    if (goods.BagLimit <= 0) return isWithinLimit;
    const Ref<ItemDetail> owned = Client.BagModule->GetItemByTemplateID(goods.ItemID);
    return isWithinLimit && (owned == nullptr || owned->Count < goods.BagLimit);
}

std::vector<Ref<StoreModule::Store>> StoreModule::GetItemSortByType(const StoreShelves& storeShelves) const {
    std::vector<Ref<Store>> sorted;
    if (storeShelves.ShopIds == nullptr) return sorted;
    const GameDataManager& tables = GameDataManager::Instance();
    std::vector<Ref<Store>> others;
    for (const Int32 id : *storeShelves.ShopIds) {
        const Ref<Store> goods = tables.GetStoreTemplate(id);
        if (goods == nullptr) continue;
        const auto clothes = tables.GetAvatarTemplate(static_cast<std::uint32_t>(goods->ItemID));
        if (clothes != nullptr && clothes->Use == 0) continue;
        (CanBuy(*goods) ? sorted : others).push_back(goods);
    }
    sorted.insert(sorted.end(), others.begin(), others.end());
    return sorted;
}

// ---- Requests

Task<bool> StoreModule::C2S_GetPurchaseRestrictions() {
    const auto reply = co_await Ask(last_PurchaseRestrictionsRequest, last_PurchaseRestrictionsResponse);
    if (reply.IsSuccess() && reply->LimitList != nullptr) Restrictions = reply->LimitList;
    OnStoreInit();
    co_return reply.IsSuccess();
}

Task<Reply<ClientShopBuyResponse>> StoreModule::RequestBuyShop(Int32 id, Int32 num) {
    last_ClientShopBuyRequest->id = static_cast<std::uint32_t>(id);
    last_ClientShopBuyRequest->num = num;
    const auto reply = co_await Ask(last_ClientShopBuyRequest, last_ClientShopBuyResponse);
    if (reply.IsSuccess() && reply->limitInfo != nullptr) Restrictions->Put(reply->id, reply->limitInfo);
    co_return reply;
}

Task<Reply<ClientRechargeOrderIdResponse>> StoreModule::RequestBuyDiamond(Text productID, Int32) {
    last_ClientRechargeOrderIdRequest->goodId = std::move(productID);
    co_return co_await Ask(last_ClientRechargeOrderIdRequest, last_ClientRechargeOrderIdResponse);
}

Task<bool> StoreModule::RequestDiamondChangeDrawCardCount(Int32 id, Int32 count) {
    last_ClientExchangeItemRequest->id = id;
    last_ClientExchangeItemRequest->count = static_cast<std::uint32_t>(count);
    co_return (co_await Ask(last_ClientExchangeItemRequest, last_ClientExchangeItemResponse)).IsSuccess();
}

Task<bool> StoreModule::RequestServerGetRandomCard(Int32 blindBoxID, Int32 times) {
    last_ClientOpenBlindBoxRequest->id = blindBoxID;
    last_ClientOpenBlindBoxRequest->times = times;
    co_return (co_await Ask(last_ClientOpenBlindBoxRequest, last_ClientOpenBlindBoxResponse)).IsSuccess();
}

}  // namespace Kavra::Client::Modules

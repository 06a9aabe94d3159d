#include "app/screens/shop/welfare/PayPage.h"

#include "app/core/ConsumeManager.h"
#include "app/core/GameGlobal.h"
#include "client/modules/StoreModule.h"
#include "framework/sdk/SDKKey.h"

namespace Quen {

using namespace Global::Common::SDK;

PayPage::Product PayPage::ProductOf(std::int32_t activity) {
    return Kavra::Data::GameDataManager::Instance().GetRecharge(std::to_string(activity));
}

Varnis::Task<> PayPage::Pay(Product product, Question mayBuy) {
    if (std::exchange(*isPaying_, true)) co_return;
    const std::shared_ptr<void> mark(nullptr, [isPaying = isPaying_](void*) { *isPaying = false; });

    // First reports earlier payments. Otherwise the player might pay again for something that is only
    // delayed.
    co_await Here(ConsumeManager::Report());
    if (mayBuy && co_await Here(mayBuy()) != Kavra::Data::Info::KavraResponse::CODE_OK) co_return;
    const auto reply = co_await Here(GameGlobal::StoreModule()->RequestBuyDiamond(product->ProductId, 1));
    if (!reply.IsSuccess()) co_return;

    const auto order = Varnis::MakeRef<SDKEventData::Map>();
    order->Put(SDKKey::PayOrderID, reply->orderId);
    order->Put("productName", Varnis::Text(Lang(product->Name)));
    order->Put("productDesc", Varnis::Text(Lang(product->Name)));
    order->Put("item_count", product->Currency);
    order->Put(SDKKey::PayAmount, product->Value);
    order->Put("sellId", product->Id);
    ConsumeManager::Instance().Pay(order);
}

}  // namespace Quen

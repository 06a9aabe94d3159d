#include "app/screens/shop/welfare/ConsumePage.h"

#include <algorithm>

#include "app/core/UITag.h"
#include "app/ui/Utilities.h"

namespace Quen {

void ConsumePage::OnAwake() {
    products_.Begin(Part<Kui::List>("list"),
                    [this](const Product& product, Kui::Component& card) { ShowProduct(product, card); });
    std::vector<Product> products;
    for (const Product& product : Kavra::Data::GameDataManager::Instance().RechargeTemplate.Values())
        if (product->Show) products.push_back(product);
    std::ranges::sort(products, {}, [](const Product& product) { return product->Id; });
    products_.Fill(std::move(products));
}

void ConsumePage::ShowProduct(const Product& product, Kui::Component& card) {
    const auto place = std::ranges::find(products_.Data(), product) - products_.Data().begin();
    const auto colours = card.Controller("colour");
    colours->Select(static_cast<int>(place) % static_cast<int>(colours->Pages().size()));
    card.SetIcon(Utilities::GetItemUrl(UITag::Common2, product->Icon));
    card.Child("title")->SetText(product->Currency.Str());
    card.Child("value")->SetText("¥" + std::to_string(product->Value));
    OnTap(card.shared_from_this(), [this, product] { return Pay(product); });
}

}  // namespace Quen

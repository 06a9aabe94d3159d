#include "app/screens/shop/welfare/ConsumePage.h"

#include <algorithm>

#include "app/core/UITag.h"
#include "app/ui/Utilities.h"

namespace Quen {

void ConsumePage::OnAwake() {
    products_.Begin(Part<Kui::List>("list"), [this](const auto& product, auto& card, int index) {
        ShowProduct(product, card, index);
    });
    std::vector<Product> products;
    for (const Product& product : Kavra::Data::GameDataManager::Instance().RechargeTemplate.Values())
        if (product->Show) products.push_back(product);
    std::ranges::sort(products, {}, [](const Product& product) { return product->Id; });
    products_.Fill(std::move(products));
}

void ConsumePage::ShowProduct(const Product& product, Kui::Component& card, int index) {
    const auto colours = card.Controller("colour");
    colours->Select(index % static_cast<int>(colours->Pages().size()));
    card.SetIcon(Utilities::GetItemUrl(UITag::Common2, product->Icon));
    card.Child("title")->SetText(product->Currency.Str());
    card.Child("value")->SetText("¥" + std::to_string(product->Value));
    OnTap(card.shared_from_this(), [this, product] { return Pay(product); });
}

}  // namespace Quen

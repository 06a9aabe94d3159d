#pragma once

#include "app/screens/shop/welfare/PayPage.h"
#include "app/ui/content/Rows.h"

namespace Quen {

// Diamonds that can be bought with money.
class ConsumePage final : public PayPage {
protected:
    void OnAwake() override;

private:
    void ShowProduct(const Product& product, Kui::Component& card, int index);

    Rows<Product> products_;
};

}  // namespace Quen

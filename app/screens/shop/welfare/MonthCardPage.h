#pragma once

#include "app/screens/shop/welfare/PayPage.h"

namespace Quen {

// The month card. It brings a gift at once, and one on each day.
class MonthCardPage final : public PayPage {
protected:
    void OnAwake() override;
    Varnis::Task<> Refresh() override;

private:
    void ShowRewards(std::int32_t card);
    Varnis::Task<> BuyOrTake();
};

}  // namespace Quen

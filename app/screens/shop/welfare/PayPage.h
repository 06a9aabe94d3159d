#pragma once

#include <functional>

#include "app/ui/IPage.h"
#include "tables/sheets/GameDataManager.h"

namespace Quen {

// Base of pages on which players pay with money.
class PayPage : public IPage {
protected:
    using Product = Varnis::Ref<Kavra::Data::Rows::Recharge>;
    // Asks the server whether the player may buy something. Returns the code of the answer.
    using Question = std::function<Varnis::Task<std::int32_t>()>;

    // Opens the publisher's payment screen. Activities pass `mayBuy`, and nothing opens when its code is not
    // CODE_OK. The server delivers after the payment, see ConsumeManager.
    Varnis::Task<> Pay(Product product, Question mayBuy = nullptr);
    // The product that belongs to an activity.
    static Product ProductOf(std::int32_t activity);

private:
    // Shared with running payments, so that no second one begins, whichever button is tapped.
    const std::shared_ptr<bool> isPaying_ = std::make_shared<bool>();
};

}  // namespace Quen

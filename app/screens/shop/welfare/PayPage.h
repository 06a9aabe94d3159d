#pragma once

#include <functional>

#include "app/ui/IPage.h"
#include "tables/sheets/GameDataManager.h"

namespace Quen {

// Base of pages with something that costs money.
class PayPage : public IPage {
protected:
    using Product = Varnis::Ref<Kavra::Data::Rows::Recharge>;
    // Asks the server, and gives the code of its answer.
    using Question = std::function<Varnis::Task<std::int32_t>()>;

    // Opens the publisher's payment screen for it, unless the server has something against that. Activities
    // have to ask before. What it is for comes when it is paid, see ConsumeManager.
    Varnis::Task<> Pay(Product product, Question mayBuy = nullptr);
    // That of an activity.
    static Product ProductOf(std::int32_t activity);

private:
    // One at a time, whichever button somebody taps.
    const std::shared_ptr<bool> isPaying_ = std::make_shared<bool>();
};

}  // namespace Quen

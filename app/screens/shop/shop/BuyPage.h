#pragma once

#include <optional>

#include "app/ui/IPage.h"
#include "app/ui/widgets/AddReduceProgress.h"
#include "tables/sheets/GoodsRows.schema.h"

namespace Quen {

// Asks how many of some goods the player wants to buy.
class BuyPage : public IPage {
public:
    using Goods = Varnis::Ref<Kavra::Data::Rows::Store>;

    // 0 when it closes without a yes, or when nobody knows how many he may have.
    Varnis::Task<int> Ask(Goods goods);

protected:
    void OnAwake() override;
    Varnis::Task<> Refresh() override;
    void OnHide() override { Answer(0); }

private:
    std::int64_t Count() const { return count_->Num(); }
    void ShowCount();
    void Agree();
    void Answer(int count);

    Goods goods_;
    std::optional<Varnis::TaskCompletionSource<int>> answer_;  // while he is asked
    Kui::Ref<AddReduceProgress> count_;
};

}  // namespace Quen

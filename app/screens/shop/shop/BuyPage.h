#pragma once

#include <optional>

#include "app/ui/IPage.h"
#include "app/ui/widgets/AddReduceProgress.h"
#include "tables/sheets/GoodsRows.schema.h"

namespace Quen {

// Asks how many pieces of some goods the player wants to buy.
class BuyPage : public IPage {
public:
    using Goods = Varnis::Ref<Kavra::Data::Rows::Store>;

    // Returns 0 when the player closes the page, or when the server has not told how many the player may buy.
    Varnis::Task<int> Ask(Goods goods);
    // Call it when the limits have changed. The chosen number stays, if the player may still buy that many.
    void ShowLimit();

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
    std::optional<Varnis::TaskCompletionSource<int>> answer_;  // only while the page is open
    Kui::Ref<AddReduceProgress> count_;
};

}  // namespace Quen

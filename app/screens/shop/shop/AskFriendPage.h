#pragma once

#include "app/ui/IPage.h"
#include "tables/sheets/GoodsRows.schema.h"

namespace Quen {

// Asks which friend should buy something for the player. No friend can be asked yet, so nothing leads here.
class AskFriendPage : public IPage {
public:
    using Goods = Varnis::Ref<Kavra::Data::Rows::Store>;

    // Nothing happens without goods.
    void Open(const Goods& goods, int count);

protected:
    void OnAwake() override;
};

}  // namespace Quen

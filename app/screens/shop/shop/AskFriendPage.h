#pragma once

#include "app/ui/IPage.h"
#include "tables/sheets/GoodsRows.schema.h"

namespace Quen {

// Asks a friend to buy something for the player. Friends cannot be asked yet, so no button leads here.
class AskFriendPage : public IPage {
public:
    using Goods = Varnis::Ref<Kavra::Data::Rows::Store>;

    // Does nothing when `goods` is null.
    void Open(const Goods& goods, int count);

protected:
    void OnAwake() override;
};

}  // namespace Quen

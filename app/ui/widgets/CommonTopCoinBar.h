#pragma once

#include <cstdint>
#include <vector>

#include "app/core/ClientFollower.h"
#include "app/ui/widgets/CommonCoinItem.h"
#include "framework/uikit/lists/List.h"

namespace Quen {

// How much the player has of some currencies. It follows all changes by itself:
//
//     bar->SetItemId({2, 3});
class CommonTopCoinBar : public Kui::Component {
public:
    using OwnedItem = CommonCoinItem::OwnedItem;

    // One cell for each item. An item can be null, for an unknown id; its cell then stays as it was.
    const std::vector<OwnedItem>& Items() const noexcept { return itemDetails_; }
    void SetItems(std::vector<OwnedItem> items);
    const std::vector<std::int32_t>& ItemId() const noexcept { return ids_; }
    void SetItemId(const std::vector<std::int32_t>& ids);

    // The cells appear one after another. The first one appears after `delay` seconds.
    void PlayAni(float delay);

protected:
    void Constructed() override;

private:
    void OnItemChanged(const Varnis::Ref<Kavra::Data::Info::ItemChangeShowNotify>& notify);
    std::int64_t CountAt(int row) const;

    Kui::Ref<Kui::List> list_;
    std::vector<OwnedItem> itemDetails_;
    std::vector<std::int32_t> ids_;
    ClientFollower client_;
};

}  // namespace Quen

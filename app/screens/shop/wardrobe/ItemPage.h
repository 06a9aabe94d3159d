#pragma once

#include "app/ui/IPage.h"
#include "app/ui/content/Rows.h"
#include "app/ui/widgets/CommonItem.h"
#include "app/ui/widgets/CommonMhItem.h"

namespace Quen {

// The items in the player's bag that are not clothes. Gifts can be opened here.
class ItemPage : public IPage {
protected:
    void OnAwake() override;
    Varnis::Task<> Refresh() override;

private:
    using Stack = Varnis::Ref<Kavra::Data::Info::ItemSnap>;  // null for an empty cell

    bool AreGifts() const { return Part<Kui::List>("sort_list")->Selected() == 1; }
    void ListStacks();
    void Choose();
    void ShowName();
    Varnis::Task<> Use();

    Rows<Stack, CommonMhItem> stacks_;
    Rows<std::pair<std::int32_t, std::int64_t>, CommonItem> inside_;
};

}  // namespace Quen

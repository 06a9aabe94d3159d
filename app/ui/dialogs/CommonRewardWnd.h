#pragma once

#include <vector>

#include "app/core/IArgs.h"
#include "app/ui/UIBaseWnd.h"
#include "app/ui/content/Rows.h"
#include "app/ui/widgets/CommonEffect.h"
#include "app/ui/widgets/CommonItem.h"
#include "tables/sheets/GameDataManager.h"

namespace Quen {

// Things that the player has just got.
struct CommonRewardArgs final : IArgs {
    std::vector<Varnis::Ref<Kavra::Data::Rows::Item>> Rewards;
};

// Shows new things with a fanfare. If it is a single one, the player can use it or put it on at once.
class CommonRewardWnd : public UIBaseWnd {
public:
    using Items = std::vector<Varnis::Ref<Kavra::Data::Rows::Item>>;

    // Adds things that arrive while the window is open.
    void Add(const Items& more);

protected:
    void OnAwake() override;
    Varnis::Task<> Refresh() override;
    void OnShown() override;
    void OnHide() override;
    // Raises OnCommonRewardWndClose, for code that waits until the player has seen the reward.
    void OnCloseButton() override;

private:
    using Item = Varnis::Ref<Kavra::Data::Rows::Item>;
    enum Page { Plain, Usable, Wearable };

    Varnis::Task<> UseReward();
    static Page PageFor(const Item& item);

    Rows<Item, CommonItem> rewards_;
    Kui::Ref<CommonEffect> effect_;
};

}  // namespace Quen

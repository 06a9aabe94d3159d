#pragma once

#include <vector>

#include "app/core/IArgs.h"
#include "app/ui/UIBaseWnd.h"
#include "app/ui/widgets/CommonEffect.h"
#include "client/data/GameDataManager.h"
#include "framework/uikit/lists/List.h"

namespace Quen {

// What the player has just got.
struct CommonRewardArgs final : IArgs {
    std::vector<Varnis::Ref<Kavra::Data::Rows::Item>> Rewards;
};

// Shows it with a fanfare. A single thing can be used or worn at once.
class CommonRewardWnd : public UIBaseWnd {
public:
    void Close() override;

protected:
    Varnis::Task<> OnAwake() override;
    void OnShown() override;
    // Tells OnCommonRewardWndClose, for those who wait until the player has seen it.
    void OnCloseButton() override;

private:
    using Item = Varnis::Ref<Kavra::Data::Rows::Item>;
    enum Page { Plain, Usable, Wearable };

    void OnRenderItem(int index, const Kui::Ref<Kui::Component>& row);
    void OnOpenItemBtnClick();
    static Page PageFor(const Item& item);
    static void Wear(std::uint32_t avatarId);

    // Without those that the design tables do not know.
    std::vector<Item> rewards_;
    Kui::Ref<Kui::List> list_;
    Kui::Ref<Kui::Controller> buttonType_;
    Kui::Ref<CommonEffect> effect_;
};

}  // namespace Quen

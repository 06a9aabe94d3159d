#include "app/ui/widgets/CommonTopCoinBar.h"

#include <algorithm>

#include "app/core/AudioMixerManager.h"
#include "app/core/ClientEvents.h"
#include "app/core/GameGlobal.h"
#include "app/core/UITag.h"
#include "app/ui/UIManager.h"

namespace Quen {

void CommonTopCoinBar::Constructed() {
    list_ = Child<Kui::List>("list");
    // The list is a child of this bar, so its callback cannot outlive `this`.
    list_->OnRender().Add([this](int index, const Kui::Ref<Kui::Component>& row) {
        row.As<CommonCoinItem>()->SetItemDetail(itemDetails_.at(static_cast<std::size_t>(index)));
    });
    client_.Register<&CommonTopCoinBar::OnItemChanged>(ClientEvents::Items, this);
    // At each login, since another player may have come.
    client_.Follow([this](GameGlobal::KavraClient&) {
        if (!ids_.empty()) SetItemId(ids_);
    });
}

void CommonTopCoinBar::SetItems(std::vector<OwnedItem> items) {
    itemDetails_ = std::move(items);
    ids_.clear();
    for (const OwnedItem& item : itemDetails_) ids_.push_back(item ? item->TemplateID : 0);
    list_->SetCount(static_cast<int>(itemDetails_.size()));
}

void CommonTopCoinBar::SetItemId(const std::vector<std::int32_t>& ids) {
    std::vector<OwnedItem> items;
    for (const std::int32_t id : ids) items.push_back(GameGlobal::BagModule()->GetItemByTemplateID(id));
    SetItems(std::move(items));
}

void CommonTopCoinBar::OnItemChanged(const Varnis::Ref<Kavra::Data::Info::ItemChangeShowNotify>& notify) {
    const bool isShown = std::ranges::any_of(*notify->items, [&](const auto& item) {
        return std::ranges::find(ids_, item->template_id) != ids_.end();
    });
    if (!isShown) return;
    std::vector<std::int64_t> before;
    for (int i = 0; i < list_->Count(); ++i) before.push_back(CountAt(i));
    SetItemId(ids_);
    // The window for rewards has a sound of its own, which this one would cut off.
    if (!IsOnScreen() || UIManager::Instance().GetUI(UITag::CommonReward)) return;
    for (int i = 0; i < list_->Count(); ++i)
        if (CountAt(i) > before[static_cast<std::size_t>(i)])
            AudioMixerManager::Instance().PlayActiveEffectAudio("Coin");
}

std::int64_t CommonTopCoinBar::CountAt(int row) const {
    return list_->RowAt(row).As<CommonCoinItem>()->Count();
}

void CommonTopCoinBar::PlayAni(float delay) {
    constexpr double kStep = 0.15;
    for (int i = 0; i < list_->Count(); ++i) {
        const auto enter = list_->RowAt(i)->Transition("tx");
        enter->Play({.From = 0, .To = 0});
        enter->Play({.Delay = delay + kStep * i});
    }
}

}  // namespace Quen

#include "app/ui/dialogs/CommonRewardWnd.h"

#include "app/core/AudioMixerManager.h"
#include "app/core/GameGlobal.h"
#include "app/core/Log.h"
#include "app/ui/OwnOutfit.h"
#include "app/ui/Utilities.h"
#include "client/modules/BagModule.h"

namespace Quen {

using Kavra::Data::GameDataManager;
using Varnis::Ref;

void CommonRewardWnd::OnAwake() {
    effect_ = Part<CommonEffect>("effect");
    rewards_.Begin(Part<Kui::List>("rewards"), [](const Item& item, CommonItem& cell) {
        cell.InitCommonItem(item->id, item->num);
        cell.PlayEffect();
    });
    Part<Kui::Button>("btn_close")->SetCallsForFocus(true);
    OnTap("btn_open_item", [this] { return UseReward(); });
}

void CommonRewardWnd::Add(const Items& more) {
    Items known = rewards_.Data();
    for (const Item& item : more) {
        if (GameDataManager::Instance().GetItemDetail(item->id))
            known.push_back(item);
        else
            Log().Error("There is no item " + std::to_string(item->id) + " to show as a reward");
    }
    SetPage("button_type", known.size() == 1 ? PageFor(known.front()) : Plain);
    rewards_.Fill(std::move(known));
}

Varnis::Task<> CommonRewardWnd::Refresh() {
    rewards_.Fill({});
    const auto given = args.As<CommonRewardArgs>();
    Add(given ? given->Rewards : Items());
    static_cast<void>(effect_->LoadEffect("vfx/ui/商城/结算/商城_恭喜获得", true));
    co_return;
}

void CommonRewardWnd::OnShown() {
    AudioMixerManager::Instance().PlayActiveEffectAudio("Reward");
}

void CommonRewardWnd::OnHide() {
    rewards_.Fill({});
    effect_->Unload();
}

CommonRewardWnd::Page CommonRewardWnd::PageFor(const Item& item) {
    const auto row = GameDataManager::Instance().GetItemDetail(item->id);
    if (row->Type == static_cast<std::int32_t>(Kavra::Data::ItemDetailTypeEnum::GiftBag)) return Usable;
    return OwnOutfit::Instance().Get().Fits(static_cast<std::uint32_t>(item->id)) ? Wearable : Plain;
}

void CommonRewardWnd::OnCloseButton() {
    Close();
    GameGlobal::Fire(Kavra::Client::EventConstants::OnCommonRewardWndClose);
}

Varnis::Task<> CommonRewardWnd::UseReward() {
    const int page = View()->Controller("button_type")->Selected();
    const Item reward = rewards_.Data().front();
    Close();
    if (page == Usable)
        return GameGlobal::BagModule()->C2S_UseItem(reward->id, static_cast<std::uint32_t>(reward->num));
    Dressing outfit = OwnOutfit::Instance().Get();
    outfit.PutOn(static_cast<std::uint32_t>(reward->id));
    OwnOutfit::Instance().PutOn(outfit);
    OwnOutfit::Instance().Send();
    return Varnis::Task<>::FromResult();
}

Ref<UIBaseWnd> MakeCommonRewardWnd() {
    return Varnis::MakeRef<CommonRewardWnd>();
}

}  // namespace Quen

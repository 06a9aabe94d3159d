#include "app/ui/dialogs/CommonRewardWnd.h"

#include "app/core/GameGlobal.h"
#include "app/core/Log.h"
#include "app/ui/Utilities.h"
#include "client/modules/AvatarModule.h"
#include "client/modules/BagModule.h"
#include "client/modules/CharacterModule.h"
#include "framework/core/collections/ArrayOf.h"

namespace Quen {

using Kavra::Data::GameDataManager;
using Kavra::Data::Rows::AvatarPart;
using Varnis::Ref;

void CommonRewardWnd::OnAwake() {
    effect_ = Part<CommonEffect>("effect");
    rewards_.Begin(Part<Kui::List>("rewards"), [](const Item& item, CommonItem& cell) {
        cell.InitCommonItem(item->id, item->num);
        cell.PlayEffect();
    });
    OnTap("btn_open_item", [this] { return UseReward(); });
}

Varnis::Task<> CommonRewardWnd::Refresh() {
    std::vector<Item> known;
    if (const auto given = args.As<CommonRewardArgs>())
        for (const Item& item : given->Rewards) {
            if (GameDataManager::Instance().GetItemDetail(item->id))
                known.push_back(item);
            else
                Log().Error("There is no item " + std::to_string(item->id) + " to show as a reward");
        }
    SetPage("button_type", known.size() == 1 ? PageFor(known.front()) : Plain);
    rewards_.Fill(std::move(known));
    static_cast<void>(effect_->LoadEffect("vfx/ui/商城/结算/商城_恭喜获得", true));
    co_return;
}

void CommonRewardWnd::OnHide() {
    rewards_.Fill({});
    effect_->Unload();
}

CommonRewardWnd::Page CommonRewardWnd::PageFor(const Item& item) {
    constexpr std::int32_t kClothes = 2;
    const auto row = GameDataManager::Instance().GetItemDetail(item->id);
    if (row->Type == static_cast<std::int32_t>(Kavra::Data::ItemDetailTypeEnum::GiftBag)) return Usable;
    return row->ItemClass == kClothes ? Wearable : Plain;
}

void CommonRewardWnd::OnCloseButton() {
    Close();
    GameGlobal::Fire(Kavra::Client::EventConstants::OnCommonRewardWndClose);
}

Varnis::Task<> CommonRewardWnd::UseReward() {
    const int page = View()->Controller("button_type")->Selected();
    const Item reward = rewards_.Data().front();
    Close();
    const auto id = static_cast<std::uint32_t>(reward->id);
    if (page == Wearable) return Wear(id);
    return GameGlobal::BagModule()->C2S_UseItem(reward->id, static_cast<std::uint32_t>(reward->num));
}

// Whole suits take the place of all clothes; single pieces need the common skeleton.
Varnis::Task<> CommonRewardWnd::Wear(std::uint32_t avatarId) {
    const auto row = GameDataManager::Instance().GetAvatarTemplate(avatarId);
    if (!row) co_return;
    const auto part = static_cast<AvatarPart>(row->Part);
    std::vector<AvatarPart> parts{part};
    std::vector<std::uint32_t> ids{avatarId};
    if (part != AvatarPart::Head && part != AvatarPart::Skeleton) {
        parts.push_back(AvatarPart::Skeleton);
        ids.push_back(GameDataManager::DefaultSkeleton);
    }
    const auto& client = GameGlobal::Client();
    const std::uint32_t sex = client->CharacterModule->GetAvatarInfo()->Sex;
    co_await client->AvatarModule->RequestChangeAvatar(Varnis::ArrayOf(parts), Varnis::ArrayOf(ids), sex,
                                                       nullptr, nullptr);
}

Ref<UIBaseWnd> MakeCommonRewardWnd() {
    return Varnis::MakeRef<CommonRewardWnd>();
}

}  // namespace Quen

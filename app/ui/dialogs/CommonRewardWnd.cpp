#include "app/ui/dialogs/CommonRewardWnd.h"

#include "app/core/GameGlobal.h"
#include "app/core/Log.h"
#include "app/ui/Utilities.h"
#include "app/ui/widgets/CommonItem.h"
#include "client/modules/AvatarModule.h"
#include "client/modules/BagModule.h"
#include "client/modules/CharacterModule.h"
#include "framework/core/collections/ArrayOf.h"

namespace Quen {

using Kavra::Data::GameDataManager;
using Kavra::Data::Rows::AvatarPart;
using Varnis::Ref;

Varnis::Task<> CommonRewardWnd::OnAwake() {
    list_ = View()->Child<Kui::List>("rewards");
    buttonType_ = View()->Controller("button_type");
    effect_ = View()->Child<CommonEffect>("effect");
    list_->SetVirtual();
    list_->OnRender().Add([this](int index, const Ref<Kui::Component>& row) { OnRenderItem(index, row); });
    View()->Child("btn_open_item")->OnClick().Add<&CommonRewardWnd::OnOpenItemBtnClick>(this);
    co_return;
}

void CommonRewardWnd::OnShown() {
    UIBaseWnd::OnShown();
    rewards_.clear();
    if (const auto given = args.As<CommonRewardArgs>())
        for (const Item& item : given->Rewards) {
            if (GameDataManager::Instance().GetItemDetail(item->id))
                rewards_.push_back(item);
            else
                Log().Error("There is no item " + std::to_string(item->id) + " to show as a reward");
        }
    buttonType_->Select(rewards_.size() == 1 ? PageFor(rewards_.front()) : Plain);
    Utilities::RefreshVirtualList(list_, rewards_);
    static_cast<void>(effect_->LoadEffect("vfx/ui/商城/结算/商城_恭喜获得", true));
}

CommonRewardWnd::Page CommonRewardWnd::PageFor(const Item& item) {
    constexpr std::int32_t kClothes = 2;
    const auto row = GameDataManager::Instance().GetItemDetail(item->id);
    if (row->Type == static_cast<std::int32_t>(Kavra::Data::ItemDetailTypeEnum::GiftBag)) return Usable;
    return row->ItemClass == kClothes ? Wearable : Plain;
}

void CommonRewardWnd::OnRenderItem(int index, const Ref<Kui::Component>& row) {
    const Item& item = rewards_.at(static_cast<std::size_t>(index));
    const auto cell = row.As<CommonItem>();
    cell->InitCommonItem(item->id, item->num);
    cell->PlayEffect();
}

void CommonRewardWnd::OnCloseButton() {
    Close();
    GameGlobal::Fire(Kavra::Client::EventConstants::OnCommonRewardWndClose);
}

void CommonRewardWnd::OnOpenItemBtnClick() {
    const int page = buttonType_->Selected();
    const std::vector<Item> rewards = rewards_;
    Close();
    if (page == Usable)
        static_cast<void>(GameGlobal::BagModule()->C2S_UseItem(
            rewards.front()->id, static_cast<std::uint32_t>(rewards.front()->num)));
    else if (page == Wearable)
        Wear(static_cast<std::uint32_t>(rewards.front()->id));
}

// Whole suits take the place of all clothes; single pieces need the common skeleton.
void CommonRewardWnd::Wear(std::uint32_t avatarId) {
    const auto row = GameDataManager::Instance().GetAvatarTemplate(avatarId);
    if (!row) return;
    const auto part = static_cast<AvatarPart>(row->Part);
    std::vector<AvatarPart> parts{part};
    std::vector<std::uint32_t> ids{avatarId};
    if (part != AvatarPart::Head && part != AvatarPart::Skeleton) {
        parts.push_back(AvatarPart::Skeleton);
        ids.push_back(GameDataManager::DefaultSkeleton);
    }
    const auto& client = GameGlobal::Client();
    const std::uint32_t sex = client->CharacterModule->GetAvatarInfo()->Sex;
    static_cast<void>(client->AvatarModule->RequestChangeAvatar(Varnis::ArrayOf(parts), Varnis::ArrayOf(ids),
                                                                sex, nullptr, nullptr));
}

void CommonRewardWnd::Close() {
    UIBaseWnd::Close();
    list_->SetCount(0);
    effect_->Unload();
}

Ref<UIBaseWnd> MakeCommonRewardWnd() {
    return Varnis::MakeRef<CommonRewardWnd>();
}

}  // namespace Quen

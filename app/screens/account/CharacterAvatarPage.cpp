#include "app/screens/account/CharacterAvatarPage.h"

#include "app/screens/account/CreateCharacterWnd.h"
#include "app/ui/Utilities.h"
#include "framework/core/util/Format.h"
#include "framework/uikit/nodes/Loader.h"

namespace Quen {

using Kavra::Data::GameDataManager;

void CharacterAvatarPage::Init(const Kui::Ref<Kui::Component>& view, CreateCharacterWnd& wnd) {
    OldPage::Init(view, wnd);
    partList_ = view->Child<Kui::List>("part_list");
    avatarList_ = view->Child<Kui::List>("avatar_list");
    partSelect_ = view->Controller("move");
    genderCtrl_ = view->Child<Kui::Component>("toggle")->Controller("toggle_0");
    renderImage_ = view->Child<Kui::Graph>("render_image");
    genderCtrl_->OnChange().Add([this] { OnGenderChanged(); });

    partList_->OnRender().Add([this](int index, const Row& row) { PartListItemRender(index, row); });
    avatarList_->OnRender().Add([this](int index, const Row& row) { AvatarListItemRender(index, row); });
    partList_->On(Kui::Events::RowClick).Add([this] { OnAvatarPartClick(); });
    avatarList_->On(Kui::Events::RowClick).Add([this] { OnAvatarItemClick(); });
    OnAvatarPartClick();
}

void CharacterAvatarPage::SetActive(bool active) {
    if (!View || View->IsVisible() == active) return;
    View->SetVisible(active);
    if (!active) return roleModel_.Dispose();
    partList_->Select(0);
    const auto gender = static_cast<int>(Wnd->gender);
    // A change of the page tells it by itself.
    if (genderCtrl_->Selected() == gender)
        OnGenderChanged();
    else
        genderCtrl_->Select(gender);
    partSelect_->Select(0);
    OnAvatarPartClick();
}

void CharacterAvatarPage::Dispose() {
    roleModel_.Dispose();
    View = nullptr;
    Wnd = nullptr;
}

void CharacterAvatarPage::OnGenderChanged() {
    Wnd->gender = static_cast<std::uint32_t>(genderCtrl_->Selected());
    const ModelManager& models = ModelManager::Instance();
    Wnd->avatarInfo->avatar = Wnd->gender != 0 ? models.Gender1Avatar : models.Gender0Avatar;
    ShowRole();
    partList_->SetCount(partList_->Count());
    OnAvatarPartClick();
}

void CharacterAvatarPage::OnAvatarPartClick() {
    currentSelectedPart_ = static_cast<AvatarPart>(partSelect_->Selected());
    avatarConfigByPart_.clear();
    for (const auto& [id, row] : GameDataManager::Instance().GetCreateCharacterAvatarByPart(
             currentSelectedPart_, static_cast<std::int32_t>(Wnd->gender)))
        avatarConfigByPart_.push_back(row);
    avatarList_->Select(-1);
    avatarList_->SetCount(static_cast<int>(avatarConfigByPart_.size()));
}

void CharacterAvatarPage::PartListItemRender(int index, const Row& row) {
    const std::string icon =
        Utilities::GetItemUrl(UITag::CreateCharacter, Varnis::Format("AvatarPart_{0}", index));
    const auto pieces = GameDataManager::Instance().GetCreateCharacterAvatarByPart(
        static_cast<AvatarPart>(index), static_cast<std::int32_t>(Wnd->gender));
    row->SetVisible(pieces.Count() > 0);
    row->Child<Kui::Loader>("icon")->SetIcon(icon);
    row->Child<Kui::Loader>("select")->SetIcon(icon + "_select");
}

void CharacterAvatarPage::AvatarListItemRender(int index, const Row& row) {
    const auto piece = static_cast<std::size_t>(index);
    if (piece >= avatarConfigByPart_.size()) return;
    const auto& config = avatarConfigByPart_[piece];
    row->SetIcon(Utilities::GetItemUrl(UITag::Common2, config->Icon));
    const std::uint32_t* const worn = Wnd->avatarInfo->avatar->Find(currentSelectedPart_);
    if (worn && *worn == config->Id) avatarList_->Select(index);
}

void CharacterAvatarPage::OnAvatarItemClick() {
    const int chosen = avatarList_->Selected();
    if (chosen < 0) return;
    Wnd->avatarInfo->avatar->Put(currentSelectedPart_,
                                 avatarConfigByPart_.at(static_cast<std::size_t>(chosen))->Id);
    ShowRole();
}

void CharacterAvatarPage::ShowRole() {
    static_cast<void>(roleModel_.ShowIn(renderImage_, Wnd->avatarInfo->avatar));
}

}  // namespace Quen

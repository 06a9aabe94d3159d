#pragma once

#include <vector>

#include "app/core/figures/CommonRoleModel.h"
#include "app/ui/OldPage.h"
#include "client/data/GameDataManager.h"
#include "framework/uikit/lists/List.h"
#include "framework/uikit/nodes/Graph.h"

namespace Quen {

class CreateCharacterWnd;

// Dresses the new role, piece by piece. What is chosen for a sex stays with it.
class CharacterAvatarPage : public OldPage<CreateCharacterWnd> {
public:
    using OldPage::Init;
    void Init(const Kui::Ref<Kui::Component>& view, CreateCharacterWnd& wnd) override;
    void SetActive(bool active) override;
    void Dispose() override;

private:
    using AvatarPart = Kavra::Data::Rows::AvatarPart;
    using Row = Kui::Ref<Kui::Component>;

    void OnGenderChanged();
    void OnAvatarPartClick();
    void OnAvatarItemClick();
    void PartListItemRender(int index, const Row& row);
    void AvatarListItemRender(int index, const Row& row);
    void ShowRole();

    Kui::Ref<Kui::List> partList_;
    Kui::Ref<Kui::List> avatarList_;
    Kui::Ref<Kui::Controller> partSelect_;
    Kui::Ref<Kui::Controller> genderCtrl_;
    Kui::Ref<Kui::Graph> renderImage_;
    AvatarPart currentSelectedPart_{};
    std::vector<Varnis::Ref<Kavra::Data::Rows::Avatar>> avatarConfigByPart_;
    CommonRoleModel roleModel_;
};

}  // namespace Quen

#include "client/modules/AvatarModule.h"

#include "client/modules/BagModule.h"
#include "client/modules/CharacterModule.h"

using namespace Varnis;

namespace Kavra::Client::Modules {

Ref<Data::Info::AvatarInfo> AvatarModule::avatarInfo() const {
    const Ref<Data::Info::QuenRoleInfo>& role = Client.CharacterModule->RoleInfo;
    return role == nullptr ? nullptr : role->Avatar;
}

std::set<AvatarModule::AvatarPart> AvatarModule::NewParts(std::uint32_t sex) const {
    const auto& clothes = Data::GameDataManager::Instance().GetAvatarsByGender(
        static_cast<Data::Info::QuenRoleInfo_Gender>(sex));
    std::set<AvatarPart> parts;
    for (const auto& stack : Client.BagModule->GetBag()->Values())
        if (const auto piece = clothes.Get(static_cast<std::uint32_t>(stack->template_id));
            piece != nullptr && stack->isNew && stack->num > 0)
            parts.insert(static_cast<AvatarPart>(piece->Part));
    return parts;
}

// Leaves out unknown slots: an error here would keep the other modules from entering the game.
void AvatarModule::OnEnterGame() {
    const Ref<Data::Info::AvatarInfo> info = avatarInfo();
    if (info == nullptr || info->OutfitSaving == nullptr) return;
    for (auto [slot, outfit] : *info->OutfitSaving) {
        if (slot >= OutfitSavingList.size()) continue;
        if (slot < info->UnlockedOutfitSlot && outfit == nullptr) outfit = MakeRef<Outfit::Element>();
        OutfitSavingList[slot] = outfit;
    }
}

Task<bool> AvatarModule::RequestChangeAvatar(Parts parts, Ids ids, std::uint32_t Sex, Parts otherparts,
                                             Ids otherids) {
    last_ChangeAvatarRequest->Part = parts;
    last_ChangeAvatarRequest->id = ids;
    last_ChangeAvatarRequest->Sex = Sex;
    last_ChangeAvatarRequest->OtherPart = std::move(otherparts);
    last_ChangeAvatarRequest->Otherid = std::move(otherids);
    const auto reply = co_await Ask(last_ChangeAvatarRequest, last_ChangeAvatarResponse);
    if (!reply.IsSuccess()) co_return false;
    const Outfit worn = avatarInfo()->avatar;
    for (int i = 0; i < parts->Count(); ++i) worn->Put((*parts)[i], (*ids)[i]);
    OnAvatarChanged(parts, ids);
    co_return true;
}

Task<bool> AvatarModule::ClientSaveOutfitRequest(std::uint32_t slot, Outfit outfit, std::uint32_t sex) {
    last_ClientSaveOutfitRequest->Slot = slot;
    last_ClientSaveOutfitRequest->saving = std::move(outfit);
    last_ClientSaveOutfitRequest->sex = sex;
    co_return (co_await Ask(last_ClientSaveOutfitRequest, last_ClientSaveOutfitResponse)).IsSuccess();
}

}  // namespace Kavra::Client::Modules

#pragma once

#include <array>
#include <cstdint>
#include <set>

#include "client/modules/ServiceModule.h"
#include "framework/core/collections/ArrayND.h"
#include "protocol/messages/role/RoleMessages.schema.h"
#include "protocol/messages/role/Roles.schema.h"

namespace Kavra::Client::Modules {

// What the player wears, and the player's saved outfits. What is worn belongs to the role record of the
// CharacterModule.
class AvatarModule : public ServiceModule {
public:
    using AvatarPart = Data::Table::Data::AvatarPart;
    using Parts = Varnis::Ref<Varnis::Array<AvatarPart>>;
    using Ids = Varnis::Ref<Varnis::Array<std::uint32_t>>;
    using Outfit = Varnis::Ref<Varnis::HashMap<AvatarPart, std::uint32_t>>;

    static constexpr int MaxOutfitSlot = 8;
    static constexpr int DefaultOutfitSlot = 4;

    explicit AvatarModule(KavraClient& client) : ServiceModule(client) {}

    // Null as long as there is no role record.
    Varnis::Ref<Data::Info::AvatarInfo> avatarInfo() const;
    // By slot, as they were when the game was entered. Null where nothing was saved.
    std::array<Outfit, MaxOutfitSlot> OutfitSavingList;
    // The parts of the body for which the player has new clothes that fit this sex.
    std::set<AvatarPart> NewParts(std::uint32_t sex) const;
    // Raised after a change, with the changed parts and their new ids.
    Varnis::Event<const Parts&, const Ids&> OnAvatarChanged;

    // Puts ids[i] on parts[i]. `otherparts` and `otherids` are the same for the other sex, or null. Returns
    // whether the server has agreed.
    Varnis::Task<bool> RequestChangeAvatar(Parts parts, Ids ids, std::uint32_t Sex, Parts otherparts,
                                           Ids otherids);
    Varnis::Task<bool> ClientSaveOutfitRequest(std::uint32_t slot, Outfit outfit, std::uint32_t sex);

    Varnis::Ref<Data::Info::ClientChangeAvatarRequest> last_ChangeAvatarRequest =
        Varnis::MakeRef<Data::Info::ClientChangeAvatarRequest>();
    Varnis::Ref<Data::Info::ClientChangeAvatarResponse> last_ChangeAvatarResponse;
    Varnis::Ref<Data::Info::ClientSaveOutfitRequest> last_ClientSaveOutfitRequest =
        Varnis::MakeRef<Data::Info::ClientSaveOutfitRequest>();
    Varnis::Ref<Data::Info::ClientSaveOutfitResponse> last_ClientSaveOutfitResponse;

protected:
    void Disposing() override { Drop(last_ChangeAvatarRequest, last_ChangeAvatarResponse); }

private:
    void OnEnterGame() override;
};

}  // namespace Kavra::Client::Modules

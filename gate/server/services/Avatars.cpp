/*
 * Dresses players and keeps their saved outfits. A new role gets clothes for both sexes and has
 * them put into the bag, because MayWear later asks the bag whether a piece may be worn. Changing
 * clothes and saving an outfit both go through MayWear first and touch the player's AvatarInfo
 * only after all checks have passed; then the role is pushed to the client.
 */
#include <algorithm>

#include "gate/server/Goods.h"
#include "gate/server/News.h"
#include "gate/server/Services.h"
#include "protocol/messages/role/RoleMessages.schema.h"

using namespace Varnis;
using namespace Kavra::Data::Info;
using Kavra::Data::GameDataManager;
using Kavra::Data::ItemSourceEnum;
using Kavra::Data::Table::Data::AvatarPart;

namespace Gate::Server {

namespace {

using Outfit = HashMap<AvatarPart, std::uint32_t>;
// The guest card opens all of them.
constexpr std::uint32_t kSlots = 8;

// Pieces are made for sex 0 or 1, and a different value in the tables means that either may wear
// them.
bool FitsBoth(std::int32_t sex) {
    return sex != 0 && sex != 1;
}

// True when the piece belongs to this part, is for this sex, and the player has it. Everybody has the bare
// body. 0 stands for nothing, which is only allowed for glasses and earrings.
bool MayWear(const Player& player, AvatarPart part, std::uint32_t id, std::uint32_t sex) {
    if (id == 0) return part == AvatarPart::Glass || part == AvatarPart::Ear;
    const auto piece = player.Lobby().Tables().GetAvatarTemplate(id);
    return piece != nullptr && piece->Part == static_cast<std::int32_t>(part) &&
           (FitsBoth(piece->Sex) || piece->Sex == static_cast<std::int32_t>(sex)) &&
           (id == GameDataManager::DefaultSkeleton || Bags::Count(player, static_cast<std::int32_t>(id)) > 0);
}

// A single unsuitable piece refuses the whole outfit, while an empty outfit passes. Callers that
// need at least one piece must check that themselves.
bool MayWear(const Player& player, const Outfit& outfit, std::uint32_t sex) {
    return std::ranges::all_of(
        outfit, [&](const auto& entry) { return MayWear(player, entry.key, entry.value, sex); });
}

// Null when the two arrays do not belong together in pairs.
Ref<Outfit> OutfitOf(const Ref<Array<AvatarPart>>& parts, const Ref<Array<std::uint32_t>>& ids) {
    auto outfit = MakeRef<Outfit>();
    if (parts == nullptr && ids == nullptr) return outfit;
    if (parts == nullptr || ids == nullptr || parts->Count() != ids->Count()) return nullptr;
    for (int i = 0; i < parts->Count(); ++i) outfit->Put((*parts)[i], (*ids)[i]);
    return outfit;
}

std::int32_t ChangeAvatar(Player& player, const ClientChangeAvatarRequest& request,
                          ClientChangeAvatarResponse& answer) {
    const Ref<Outfit> outfit = OutfitOf(request.Part, request.id);
    const Ref<Outfit> other = OutfitOf(request.OtherPart, request.Otherid);
    // Comes before the calls of MayWear, which need both outfits to exist. It also keeps `1 -
    // request.Sex` at 0 or 1, since the unsigned value would wrap around for 2. Only the outfit
    // for the other sex may be empty.
    if (request.Sex > 1 || outfit == nullptr || other == nullptr || outfit->Count() == 0)
        return answer.CODE_ERROR;
    if (!MayWear(player, *outfit, request.Sex) || !MayWear(player, *other, 1 - request.Sex))
        return answer.CODE_ERROR_NO_SKIN_TYPE;
    AvatarInfo& info = *player.Role->Avatar;
    // What is worn on all other parts has to fit, too.
    const auto worn = MakeRef<Outfit>(*info.avatar);
    worn->PutAll(*outfit);
    if (!MayWear(player, *worn, request.Sex)) return answer.CODE_ERROR_NO_SKIN_TYPE;
    info.avatar = worn;
    info.Sex = request.Sex;
    info.OtherAvatar->PutAll(*other);
    player.PushRole({RoleChangeField::Avatar});
    // Told only after the new clothes are in place, so that listeners see what is worn now.
    player.Lobby().On<Dressed>()(player, Dressed{});
    return OK;
}

std::int32_t SaveOutfit(Player& player, const ClientSaveOutfitRequest& request,
                        ClientSaveOutfitResponse& answer) {
    AvatarInfo& info = *player.Role->Avatar;
    // Places count from 0: with 4 of them open, 0 to 3 are allowed. The limit of kSlots holds even
    // if more are unlocked.
    if (request.Slot >= std::min(info.UnlockedOutfitSlot, kSlots)) return answer.CODE_ERROR_OutfitSlotLocked;
    if (request.sex > 1 || request.saving == nullptr) return answer.CODE_ERROR;
    if (!MayWear(player, *request.saving, request.sex)) return answer.CODE_ERROR_NO_SKIN_TYPE;
    info.OutfitSaving->Put(request.Slot, request.saving);
    // Kept beside the outfit, since its pieces were checked for this sex only.
    info.SlotSex->Put(request.Slot, request.sex);
    player.PushRole({RoleChangeField::Avatar});
    return OK;
}

// What a new player wears: what he has wished for, if the tables offer it to new players, and the usual
// clothes otherwise.
Ref<Outfit> FirstOutfit(const GameDataManager& tables, std::int32_t sex, const Ref<AvatarInfo>& wishes) {
    auto outfit = MakeRef<Outfit>();
    outfit->Put(AvatarPart::Skeleton, GameDataManager::DefaultSkeleton);
    for (const AvatarPart part : {AvatarPart::Hair, AvatarPart::Head, AvatarPart::Body, AvatarPart::Lower}) {
        const auto choices = tables.GetCreateCharacterAvatarByPart(part, sex);
        // 0 when the player has wished for nothing. A wish counts only if it is among the choices
        // for this part and sex, so a client cannot start with other pieces. A part with neither a
        // valid wish nor a usual piece is left out.
        const std::uint32_t wish =
            wishes == nullptr || wishes->avatar == nullptr ? 0 : wishes->avatar->Get(part);
        if (choices.ContainsKey(wish))
            outfit->Put(part, wish);
        else if (const auto usual = tables.GetDefaultAvatarByPart(part, sex))
            outfit->Put(part, usual->Id);
    }
    return outfit;
}

void DressNewRole(Player& player, const RoleBegan& news) {
    const GameDataManager& tables = player.Lobby().Tables();
    auto info = MakeRef<AvatarInfo>();
    // Anything but a wish for 1 becomes 0, also when there are no wishes, so `1 - sex` below is
    // always the other one.
    info->Sex = news.Wishes != nullptr && news.Wishes->sex == 1 ? 1 : 0;
    const auto sex = static_cast<std::int32_t>(info->Sex);
    info->avatar = FirstOutfit(tables, sex, news.Wishes == nullptr ? nullptr : news.Wishes->Avatar);
    // Wishes concern only the chosen sex. The other one gets the usual clothes.
    info->OtherAvatar = FirstOutfit(tables, 1 - sex, nullptr);
    info->skins = MakeRef<ArrayList<std::uint32_t>>();
    info->skins->Add(info->avatar->Get(AvatarPart::Head));
    info->OutfitSaving = MakeRef<HashMap<std::uint32_t, Ref<Outfit>>>();
    info->SlotSex = MakeRef<HashMap<std::uint32_t, std::uint32_t>>();
    player.Role->Avatar = info;
    Goods clothes;
    for (const Ref<Outfit>& outfit : {info->avatar, info->OtherAvatar})
        for (const std::uint32_t id : outfit->Values())
            if (id != GameDataManager::DefaultSkeleton) clothes.Add(static_cast<std::int32_t>(id), 1);
    Bags::Give(player, clothes, ItemSourceEnum::GetAndNoShow);
}

}  // namespace

void AddAvatars(Services& services) {
    services.Handle(ChangeAvatar);
    services.Handle(SaveOutfit);
    services.Lobby.On<RoleBegan>().Add(DressNewRole);
}

}  // namespace Gate::Server

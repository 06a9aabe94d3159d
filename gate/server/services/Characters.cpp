/*
 * Answers a client's requests about player profiles and flags, and fills in the profile of a new
 * role. A handler that can refuse does so before it writes, then changes player.Role and names the
 * changed field in PushRole. Changes to name, colour, sign and icon also go to
 * Friends::PushToFriends. Owns ties what a player shows to what is in the bag, and BeginProfile
 * makes the lists and first goods that later requests build on. AddCharacters connects all of it
 * to messages and news.
 */
#include <algorithm>

#include "framework/core/collections/ArrayOf.h"
#include "framework/core/util/NumberText.h"
#include "framework/core/util/TextUtils.h"
#include "framework/core/util/Utf16.h"
#include "gate/server/Flags.h"
#include "gate/server/Friends.h"
#include "gate/server/Mails.h"
#include "gate/server/News.h"
#include "gate/server/Services.h"
#include "gate/server/Words.h"
#include "protocol/messages/role/Players.schema.h"
#include "protocol/messages/role/RoleMessages.schema.h"
#include "tables/sheets/KnownNumbers.h"

using namespace Varnis;
using namespace Kavra::Data::Info;
using Kavra::Data::ItemDetailTypeEnum;
using Kavra::Data::ItemSourceEnum;

namespace Gate::Server {

namespace {

// Text limits are measured with LengthUtf16, so a character outside the basic plane, such as many
// emoji, uses up two of the 30.
constexpr std::size_t kLongestSign = 30;
constexpr std::size_t kLongestPlace = 20;
constexpr int kMostTags = 3;
constexpr int kMostShownAvatars = 15;
// How lists show new players.
constexpr std::uint32_t kBoysHead = 3001;
constexpr std::uint32_t kGirlsHead = 3002;
constexpr std::uint32_t kWoodenFrame = 4001;
// CountDay counts only while this flag reads 0, so it has to be back at 0 when the next day
// begins.
constexpr std::string_view kHereToday = "dHere";

bool IsText(const Text& text, std::size_t longest) {
    return Words::CanBeSeen(text) && LengthUtf16(text) <= longest;
}

// True when the player has the item, and it is of one of these kinds.
bool Owns(const Player& player, std::uint32_t item, std::initializer_list<ItemDetailTypeEnum> kinds) {
    // Clients send unsigned ids while the tables use signed ones, so an id above 2147483647 is
    // looked up as a negative number.
    const auto id = static_cast<std::int32_t>(item);
    const auto row = player.Lobby().Tables().GetItemDetail(id);
    // The row must be tested before its Type is read. The client chooses the id, so without the
    // test of the kind a title in the bag could be set as a portrait.
    return row != nullptr && std::ranges::count(kinds, static_cast<ItemDetailTypeEnum>(row->Type)) > 0 &&
           Bags::Count(player, id) > 0;
}

// ---- The profile

std::int32_t ChangeName(Player& player, const ClientUpdateNameRequest& request,
                        ClientUpdateNameResponse& answer) {
    const Lobby& lobby = player.Lobby();
    // Trimmed before all checks, so that the name which is checked is also the one that is stored.
    const Text name = CUtils::Trim(request.name);
    if (!Players::IsName(name) || lobby.UnkindWords.Contains(name)) return answer.CODE_ERROR_NEW_NAME;
    if (lobby.Players.IsNameTaken(name)) return answer.CODE_ERROR_NAME_EXIST;
    // Value1 is the item and Value2 the count, kept as text. A count that is no number ends the
    // request before anything is taken.
    const auto cost = lobby.Tables().GetCommon("RenameCost");
    std::int64_t count = 0;
    if (cost == nullptr || !TryParseNumber(cost->Value2, count)) return answer.CODE_ERROR_TEMPLATE;
    // Paying is the last step that can fail, so a refused name costs nothing and a paid one is
    // sure to be set.
    if (!Bags::Take(player, Goods(cost->Value1, count), ItemSourceEnum::CHANGE_NAME))
        return answer.CODE_ERROR_ItemNotEnough;
    player.Role->name = name;
    player.PushRole({RoleChangeField::Name});
    Friends::PushToFriends(player);
    return OK;
}

// Unlike a name, a sign is free, is stored as it was sent and may be the same as another player's.
std::int32_t ChangeSign(Player& player, const ClientUpdateSignRequest& request,
                        ClientUpdateSignResponse& answer) {
    if (!IsText(request.name, kLongestSign) || player.Lobby().UnkindWords.Contains(request.name))
        return answer.CODE_ERROR_NEW_SIGN;
    player.Role->role_sign = request.name;
    player.PushRole({RoleChangeField::Sign});
    Friends::PushToFriends(player);
    return OK;
}

std::int32_t ChangeIcon(Player& player, const ClientUpdateIconRequest& request,
                        ClientUpdateIconResponse& answer) {
    const auto icon = static_cast<std::uint32_t>(request.iconId);
    const auto frame = static_cast<std::uint32_t>(request.iconFrameId);
    QuenRoleInfo& role = *player.Role;
    // Refused only when both are the same. A request that changes just the frame goes on, and Owns
    // then checks the current portrait again as well.
    if (icon == role.iconId && frame == role.iconFrameId) return answer.CODE_HEAD_NO_CHANGE;
    if (!Owns(player, icon, {ItemDetailTypeEnum::Head}) ||
        !Owns(player, frame, {ItemDetailTypeEnum::AvatarFrame}))
        return answer.CODE_ERROR_ItemNotEnough;
    role.iconId = icon;
    role.iconFrameId = frame;
    player.PushRole({RoleChangeField::Icon});
    Friends::PushToFriends(player);
    return OK;
}

std::int32_t ChangeTags(Player& player, const ClientUpdateTagRequest& request,
                        ClientUpdateTagResponse& answer) {
    // No list means no tags, so it clears them.
    const auto tags = request.tags != nullptr ? request.tags : MakeRef<ArrayList<std::uint32_t>>();
    if (tags->Count() > kMostTags) return answer.CODE_TAG_OVERPLUS;
    const auto& rows = player.Lobby().Tables().RoleTagTemplates;
    // IndexOf gives the first place of a tag, which shows up repeats: in 5, 7, 5 the last 5 is at
    // 2 but is found at 0, so the request is refused.
    for (int i = 0; i < tags->Count(); ++i)
        if (!rows.ContainsKey(static_cast<std::int32_t>((*tags)[i])) || tags->IndexOf((*tags)[i]) != i)
            return answer.CODE_ERROR_TEMPLATE;
    player.Role->tags = tags;
    player.PushRole({RoleChangeField::Tags});
    return OK;
}

std::int32_t ChangeBackground(Player& player, const ClientUpdateShowBgRequest& request,
                              ClientUpdateShowBgResponse& answer) {
    if (request.ShowBg == player.Role->show_bg) return answer.CODE_BG_NO_CHANGE;
    // An id of 0 has no special meaning here. It needs an item like any other, so this is not a
    // way to take the background off.
    if (!Owns(player, request.ShowBg, {ItemDetailTypeEnum::BusinessCard}))
        return answer.CODE_ERROR_ItemNotEnough;
    player.Role->show_bg = request.ShowBg;
    player.PushRole({RoleChangeField::ShowBg});
    return OK;
}

std::int32_t ChangeTitle(Player& player, const ClientUpdateShowTitleRequest& request,
                         ClientUpdateShowTitleResponse& answer) {
    if (request.ShowTitle == player.Role->show_title) return answer.CODE_TITLE_NO_CHANGE;
    if (!Owns(player, request.ShowTitle, {ItemDetailTypeEnum::Title})) return answer.CODE_ERROR_ItemNotEnough;
    player.Role->show_title = request.ShowTitle;
    player.PushRole({RoleChangeField::ShowTitle});
    return OK;
}

std::int32_t ShowAvatar(Player& player, const ClientUpdateShowAvatarRequest& request,
                        ClientUpdateShowAvatarResponse& answer) {
    // BeginProfile creates this list, so a role must have begun before it is used here.
    ArrayList<std::uint32_t>& shown = *player.Role->show_avatars;
    const auto id = static_cast<std::uint32_t>(request.avatarId);
    if (request.isShow) {
        if (shown.Contains(id)) return answer.CODE_SHOWED_AVATAR;
        // With 14 shown, one more fits; with 15 the answer is a refusal, whether or not the player
        // owns the item.
        if (shown.Count() >= kMostShownAvatars) return answer.CODE_SHOW_AVATAR_LACK;
        if (!Owns(player, id,
                  {ItemDetailTypeEnum::UpperClothes, ItemDetailTypeEnum::LowerClothes,
                   ItemDetailTypeEnum::Suit}))
            return answer.CODE_ERROR_ItemNotEnough;
        shown.Add(id);
    } else if (!shown.Remove(id)) {
        // Remove also tells whether the id was in the list. Hiding needs no item in the bag, so
        // something the player no longer has can still be taken off.
        return answer.CODE_SHOW_OUT_AVATAR;
    }
    player.PushRole({RoleChangeField::ShowAvatar});
    return OK;
}

std::int32_t HideData(Player& player, const ClientUpdateHideDataRequest& request,
                      ClientUpdateHideDataResponse&) {
    player.Role->is_hide_data = request.IsHide;
    player.PushRole({RoleChangeField::None});
    return OK;
}

// ---- Others

std::int32_t GetSnap(Player& player, const ClientGetPlayerSnapRequest& request,
                     ClientGetPlayerSnapResponse& answer) {
    const Player* const other = player.Lobby().Players.Find(request.c2s_uuid);
    if (other == nullptr) return answer.CODE_ERROR_PlayerNotFound;
    answer.s2c_data = other->Snap();
    return OK;
}

// Answers with a snap for each uuid, in the same order.
std::int32_t GetSnaps(Player& player, const ClientGetMultiplayerSnapRequest& request,
                      ClientGetMultiplayerSnapResponse& answer) {
    // Gathered apart from the answer: one unknown uuid refuses the whole request, and no partial
    // list is sent.
    std::vector<Ref<QuenRoleSnap>> snaps;
    for (const Text& uuid : *request.c2s_uuids) {
        const Player* const other = player.Lobby().Players.Find(uuid);
        if (other == nullptr) return answer.CODE_ERROR_PlayerNotFound;
        snaps.push_back(other->Snap());
    }
    answer.s2c_array = ArrayOf(snaps);
    return OK;
}

// ---- Flags

std::int32_t GetFlags(Player& player, const CLGetFlagReq& request, CLGetFlagRsp& answer) {
    // Made before the test for keys, so a request without keys gets an empty map and not null.
    answer.FlagValues = MakeRef<HashMap<Text, std::int32_t>>();
    if (request.FlagKeys == nullptr) return OK;
    for (const Text& key : *request.FlagKeys)
        if (!key.IsNull()) answer.FlagValues->Put(key, Flags::Get(player, key));
    return OK;
}

// Clients can only mark badges as seen. All other flags are earned.
std::int32_t SetFlags(Player& player, const CLSetFlagReq& request, CLSetFlagRsp& answer) {
    if (request.Flags == nullptr) return answer.CODE_ERROR;
    // The first loop only checks and the second only writes. With both in one, a wrong third entry
    // would leave the first two set.
    for (const auto& [key, value] : *request.Flags)
        if (value != Kavra::Data::Badges::kSeen ||
            player.Lobby().Tables().GetRedPointFlagByKey(key) == nullptr)
            return answer.CODE_ERROR;
    for (const auto& [key, value] : *request.Flags) Flags::Set(player, key, value);
    return OK;
}

// ---- News

// Each player gets the plainest portraits, frames, titles and cards.
void BeginProfile(Player& player, const RoleBegan& news) {
    QuenRoleInfo& role = *player.Role;
    role.tags = MakeRef<ArrayList<std::uint32_t>>();
    role.show_avatars = MakeRef<ArrayList<std::uint32_t>>();
    // Gathered first, so that the bag changes in a single Give.
    Goods plain;
    for (const auto& [id, item] : player.Lobby().Tables().ItemTemplates) {
        using enum ItemDetailTypeEnum;
        const auto kind = static_cast<ItemDetailTypeEnum>(item->Type);
        if (item->Quality == 0 &&
            (kind == Head || kind == AvatarFrame || kind == Title || kind == BusinessCard))
            plain.Add(id, 1);
    }
    Bags::Give(player, plain, ItemSourceEnum::GetAndNoShow);
    Mails::Send(player, Kavra::Data::Letters::kWelcome, Goods(Kavra::Data::Items::kCoins, 500), {role.name});
    // Only a wish of exactly 1 gives 1. No wishes, or any other number, give 0 and so the portrait
    // 3002.
    role.sex = news.Wishes != nullptr && news.Wishes->sex == 1 ? 1 : 0;
    // Set without asking Owns. ChangeIcon does ask when a player keeps one of the two and changes
    // the other, so these items should be among the goods given above.
    role.iconId = role.sex == 1 ? kBoysHead : kGirlsHead;
    role.iconFrameId = kWoodenFrame;
    // A place of more than 20 units is dropped without an error, so that it cannot stop a role
    // from beginning.
    if (news.Wishes != nullptr && LengthUtf16(news.Wishes->location) <= kLongestPlace)
        role.location = news.Wishes->location;
}

// Inks colour the name. The same ink once more takes the colour off.
void DyeName(Player& player, const ItemUsed& news) {
    // This runs for every used item. Those without a colour in the tables are no inks and end
    // here.
    if (player.Lobby().Tables().GetNameColorByItemId(news.Item).IsNullOrEmpty()) return;
    const auto ink = static_cast<std::uint32_t>(news.Item);
    // With ink 7 on the name, using 7 sets 0, while using 8 sets 8 directly.
    player.Role->nameColorId = player.Role->nameColorId == ink ? 0 : ink;
    player.PushRole({RoleChangeField::Name});
    Friends::PushToFriends(player);
}

// Runs both when a player enters and when a day begins, since a player may stay in the game past
// the change of day. The flag keeps this to one count: the first entry raises loginDayNum from 4
// to 5, and a second on the same day finds the flag at 1 and returns.
void CountDay(Player& player) {
    if (Flags::Get(player, kHereToday) != 0) return;
    Flags::Set(player, kHereToday, 1);
    ++player.Role->loginDayNum;
    player.PushRole({RoleChangeField::None});
}

}  // namespace

// No message is named here: the request type in a handler's signature decides what it answers, so
// changing that type changes the message.
void AddCharacters(Services& services) {
    services.Handle(ChangeName);
    services.Handle(ChangeSign);
    services.Handle(ChangeIcon);
    services.Handle(ChangeTags);
    services.Handle(ChangeBackground);
    services.Handle(ChangeTitle);
    services.Handle(ShowAvatar);
    services.Handle(HideData);
    services.Handle(GetSnap);
    services.Handle(GetSnaps);
    services.Handle(GetFlags);
    services.Handle(SetFlags);
    services.Lobby.On<RoleBegan>().Add(BeginProfile);
    services.Lobby.On<ItemUsed>().Add(DyeName);
    services.Lobby.On<EnteredGame>().Add([](Player& player, const EnteredGame&) { CountDay(player); });
    services.Lobby.On<DayBegan>().Add([](Player& player, const DayBegan&) { CountDay(player); });
}

}  // namespace Gate::Server

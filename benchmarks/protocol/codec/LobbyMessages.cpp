/*
 * Builds the six sample messages for the codec benchmarks, from a request with two numbers to a
 * room of 32 players. The values set here are constants or derived from a running number, with no
 * clock or chance involved, so the content is the same in each run. Role builds the largest shared
 * part, a full player with nested lists and maps, which OwnRole, FiftyFriends and RoomOf32 put
 * into their messages.
 */
#include "benchmarks/protocol/codec/LobbyMessages.h"

#include <string>

#include "framework/core/collections/ArrayList.h"
#include "framework/core/collections/ArrayOf.h"
#include "framework/core/collections/HashMap.h"
#include "protocol/data/TableRows.schema.h"
#include "protocol/messages/friend/Friends.schema.h"
#include "protocol/messages/gate/GateRecords.schema.h"
#include "protocol/messages/match/MatchRooms.schema.h"
#include "protocol/messages/role/RoleMessages.schema.h"
#include "protocol/messages/role/Roles.schema.h"
#include "protocol/messages/shop/Items.schema.h"
#include "protocol/messages/team/GameTeams.schema.h"

using namespace Varnis;
using namespace Kavra::Data::Info;
using Kavra::Data::Table::Data::AvatarPart;

namespace Samples {

namespace {

// Constructed during static initialization, so the functions that use it should not be called from
// the initializers of other files.
const DateTime kTime(2024, 5, 17, 20, 15, 30, 0, DateTimeKind::Utc);

// Gives 36 characters, the usual length of a UUID: a prefix of 24 and 12 digits, so Uuid(1) ends
// in 100000000001. Numbers must not be negative, or a digit is lost. Callers keep the kinds apart
// by range: roles and items count from 0, accounts from 1'000'000, the club is 2'000'000 and teams
// count from 3'000'000.
std::string Uuid(std::int32_t number) {
    return "5f0c6c1e-8b1d-4d0e-9f3a-" + std::to_string(100'000'000'000 + number);
}

// Callers name T themselves, because plain literals such as {3, 8, 14} would make it int.
template <class T>
Ref<ArrayList<T>> ListOf(std::initializer_list<T> elements) {
    return MakeRef<ArrayList<T>>(elements);
}

// Makes one entry for each value from 0 up to, but not including, Max. Outfit(20'000) gives part 0
// the number 20'000 and part 1 the number 20'001.
Ref<HashMap<AvatarPart, std::uint32_t>> Outfit(std::uint32_t first) {
    auto outfit = MakeRef<HashMap<AvatarPart, std::uint32_t>>();
    for (std::uint32_t part = 0; part < static_cast<std::uint32_t>(AvatarPart::Max); ++part)
        outfit->Put(static_cast<AvatarPart>(part), first + part);
    return outfit;
}

// The number tells roles apart: Role(7) gets the digitID "10000007", the name "Runner 7" and the
// account Uuid(1'000'007). The other fields are the same for all roles, so the messages grow
// evenly with the number of players.
Ref<QuenRoleInfo> Role(std::int32_t number) {
    auto role = MakeRef<QuenRoleInfo>();
    role->server_id = "lobby_0001";
    role->uuid = Uuid(number);
    role->digitID = std::to_string(10'000'000 + number);
    role->name = "Runner " + std::to_string(number);
    role->account_uuid = Uuid(1'000'000 + number);
    role->role_template_id = 1001;
    role->Level = 27;
    role->create_time = role->last_login_time = role->last_logout_time = kTime;
    role->onlineState = 1;
    role->sex = 1;
    role->iconId = 30012;
    role->iconFrameId = 31004;
    role->club_uuid = Uuid(2'000'000);
    role->location = "海边小镇";
    role->role_sign = "One more round";
    role->tags = ListOf<std::uint32_t>({3, 8, 14});
    role->exp = 123'456;
    role->show_avatars = ListOf<std::uint32_t>({20'001, 20'107, 20'311});
    role->gold = 88'250;
    role->trophy = 412;
    role->loginDayNum = 96;
    // This map stays empty but is not null, so the message also holds a map without entries.
    // shopLimit gets five, from 7000 with 0 to 7004 with 4.
    role->rechargeLimit = MakeRef<HashMap<std::uint32_t, std::int32_t>>();
    role->shopLimit = MakeRef<HashMap<std::uint32_t, std::int32_t>>();
    for (std::int32_t ware = 0; ware < 5; ++ware)
        role->shopLimit->Put(static_cast<std::uint32_t>(7000 + ware), ware);

    auto avatar = MakeRef<AvatarInfo>();
    avatar->avatar = Outfit(20'000);
    avatar->OtherAvatar = Outfit(21'000);
    avatar->skins = ListOf<std::uint32_t>({20'000, 20'001, 20'002, 20'107, 20'311, 21'000, 21'001, 21'002});
    avatar->OutfitSaving = MakeRef<HashMap<std::uint32_t, Ref<HashMap<AvatarPart, std::uint32_t>>>>();
    avatar->SlotSex = MakeRef<HashMap<std::uint32_t, std::uint32_t>>();
    for (const std::uint32_t slot : {0U, 1U}) {
        // Each slot gets a map of its own, with the same content, so nothing is shared between the
        // two entries.
        avatar->OutfitSaving->Put(slot, Outfit(22'000));
        avatar->SlotSex->Put(slot, slot);
    }
    role->Avatar = avatar;
    return role;
}

Ref<Gate::Data::RoleSnap> Snap(const QuenRoleInfo& role) {
    // The qualified name calls the version of ServerRoleData, even if a derived class has its own.
    // The two fields below are set on top of what it returns.
    auto snap = role.ServerRoleData::NewSnap();
    snap->session_name = "session_12";
    snap->server_id = role.server_id;
    return snap;
}

}  // namespace

Ref<Object> UseItem() {
    auto request = MakeRef<ClientUseItemRequest>();
    request->itemId = 50'012;
    request->num = 3;
    return request;
}

Ref<Object> InviteFriend() {
    auto request = MakeRef<CLInviteReq>();
    // These match Role(1), whose uuid is Uuid(1) and whose account is Uuid(1'000'001).
    request->RoleId = Uuid(1);
    request->AccountId = Uuid(1'000'001);
    request->TeamId = Uuid(3'000'000);
    request->GameTeamTemplateId = 3;
    return request;
}

Ref<Object> OwnRole() {
    auto notice = MakeRef<ServerRoleInfoNotify>();
    notice->role = Role(1);
    // An array of one element, which is left as the array creates it.
    notice->fields = MakeRef<Array<RoleChangeField>>(1);
    return notice;
}

Ref<Object> FiftyFriends() {
    auto response = MakeRef<CL_GetFriendListRsp>();
    response->FriendList = MakeRef<ArrayList<Ref<FriendInfo>>>();
    for (std::int32_t number = 0; number < 50; ++number) {
        auto entry = MakeRef<FriendInfo>();
        entry->QuenRoleInfo = Role(number);
        // Needs the role that the line before has set. The ids below are also taken from it, so
        // the entry, its role and its account agree.
        entry->RoleSnap = Snap(*entry->QuenRoleInfo);
        entry->RoleId = entry->QuenRoleInfo->uuid;
        entry->AccountId = entry->QuenRoleInfo->account_uuid;
        entry->State = PlayerState::Offline;
        entry->SegmentScore = 1200 + number;
        response->FriendList->Add(entry);
    }
    return response;
}

Ref<Object> BagOf300() {
    auto response = MakeRef<ClientGetBagInfoResponse>();
    // The map has two levels: "bag_main" leads to the bag, and in the bag each stack is stored
    // under its own uuid. The 300 numbers give 300 different keys, so no Put replaces an earlier
    // stack.
    auto bag = MakeRef<HashMap<Text, Ref<ItemSnap>>>();
    for (std::int32_t number = 0; number < 300; ++number) {
        auto stack = MakeRef<ItemSnap>();
        stack->uuid = Uuid(number);
        stack->template_id = 50'000 + number;
        // Stays between 1 and 99: number 98 gives 99, and number 99 starts again with 1.
        stack->num = 1 + number % 99;
        stack->created_time = kTime;
        bag->Put(stack->uuid, stack);
    }
    response->Map = MakeRef<HashMap<Text, Ref<HashMap<Text, Ref<ItemSnap>>>>>();
    response->Map->Put("bag_main", bag);
    return response;
}

Ref<Object> RoomOf32() {
    auto room = MakeRef<GameMatchRoomData>();
    room->RoomId = Uuid(0);
    room->GameMembers = MakeRef<ArrayList<Ref<GameMember>>>();
    for (std::int32_t number = 0; number < 32; ++number) {
        auto member = MakeRef<GameMember>();
        member->Role = Role(number);
        member->RoleLogicService = "role_logic_" + std::to_string(number % 4);
        member->RoleSessionService = "role_session_" + std::to_string(number % 4);
        member->RoleState = GameTeamMemeberState::PREPARE;
        // Whole-number division puts four players in a row into one team, so 32 players make 8
        // teams, and the first of each four is the leader. Player 5 gets team Uuid(3'000'001), is
        // not its leader, and has DetsimFightTeamId 1 + 5 % 2 = 2.
        member->GameTeamId = Uuid(3'000'000 + number / 4);
        member->IsLeader = number % 4 == 0;
        member->RoleSegmentScore = 1200 + number;
        member->ELO = 1500;
        member->DetsimFightTeamId = 1 + number % 2;
        room->GameMembers->Add(member);
    }
    room->MatchInfoTemplate = MakeRef<Kavra::Data::Table::Data::T_MatchInfo>();
    room->MatchInfoTemplate->Id = 3;
    room->MatchInfoTemplate->MatchCount = 32;
    room->MatchRandomTemplate = MakeRef<Kavra::Data::Table::Data::MatchRandom>();
    // A reference, so the values land in the object that the room already holds.
    auto& random = *room->MatchRandomTemplate;
    random.Id = 12;
    random.Level = ArrayOf({1, 50});
    random.Elo = ArrayOf({0, 3000});
    random.InsertAI = ArrayOf({10, 20, 30});
    random.WaitTime = ArrayOf({5, 10, 15});
    random.RankWaitTime = ArrayOf({5, 10, 15});
    random.RankRange1 = ArrayOf({1, 2, 3});
    random.RankRange2 = ArrayOf({2, 4, 6});
    random.BotLim = 16;
    random.EnterNum = 32;
    random.MatchMapId = ArrayOf({101, 102, 103, 104});
    room->FixedMap = ArrayOf({101, 104, 107});
    room->RandomSeed = 4711;
    room->DetsimAppId = "race_app_7";

    // The room travels inside this request. Its UUid is that of Role(5), one of the members above.
    auto request = MakeRef<CLLeaveMatchReq>();
    request->GameMatchRoomData = room;
    request->UUid = Uuid(5);
    return request;
}

}  // namespace Samples

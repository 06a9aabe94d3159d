/*
 * Writes and reads six lobby messages in binary form. A message starts with its id, which AnyOf
 * matches against its list before it hands the message to Travel. The overloads of Travel name the
 * fields in the order of their bytes, and both Writer and Reader can be passed to them, so one
 * list of fields serves both directions. A record within a message starts with its own id, or with
 * -1 for null. CLLeaveMatchReq alone carries a field in raw form, where kinds, type names and
 * field names are spelled out. An id, type or name that doesn't fit throws through Expect.
 */
#include "benchmarks/protocol/codec/PlainLobby.h"

#include <string>

#include "framework/core/collections/ArrayList.h"
#include "framework/core/collections/ArrayND.h"
#include "framework/core/collections/HashMap.h"
#include "framework/io/stream/DataType.h"
#include "framework/io/stream/Utf16Bytes.h"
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
using namespace Kavra::Data::Table::Data;
using IO::DataType;

namespace Samples {

namespace {

// Covers bool and floating-point types but no enums, so the overloads for Number and Enumeration
// never compete for one type.
template <class T>
concept Number = std::is_arithmetic_v<T>;
template <class T>
concept Enumeration = std::is_enum_v<T>;

// The id of a record. 0 for fields that may hold several types, since they are null in these messages.
template <class T>
constexpr std::int32_t kId = 0;
template <>
constexpr std::int32_t kId<ClientUseItemRequest> = 0x325502;
template <>
constexpr std::int32_t kId<CLInviteReq> = 0x332000;
template <>
constexpr std::int32_t kId<ServerRoleInfoNotify> = 0x322301;
template <>
constexpr std::int32_t kId<CL_GetFriendListRsp> = 0x332501;
template <>
constexpr std::int32_t kId<ClientGetBagInfoResponse> = 0x325002;
template <>
constexpr std::int32_t kId<CLLeaveMatchReq> = 0x335003;
// The ids from here on belong to records that are absent from Lobby. They are accepted as fields
// or elements, but not at the start of a message.
template <>
constexpr std::int32_t kId<Gate::Data::RoleSnap> = 0x720006;
template <>
constexpr std::int32_t kId<QuenRoleInfo> = 0x322000;
template <>
constexpr std::int32_t kId<AvatarInfo> = 0x322001;
template <>
constexpr std::int32_t kId<FriendInfo> = 0x1c9638f6;
template <>
constexpr std::int32_t kId<ItemSnap> = 0x325500;

// The bytes before a value in raw form, and the name of its type.
template <class T>
struct RawForm;
// Holds the kind alone. Types that write no type name of their own in raw form need nothing more.
template <DataType OfKind>
struct RawFormOf {
    static constexpr DataType Kind = OfKind;
};
template <>
struct RawForm<std::int32_t> : RawFormOf<DataType::S32> {
    // Used as the name of the element type within int[]. A single number has just its kind in
    // front of it.
    static constexpr std::string_view Name = "int";
};
template <>
struct RawForm<bool> : RawFormOf<DataType::BOOL> {};
template <>
struct RawForm<Text> : RawFormOf<DataType::UTF> {};
// The kind SER leads back to the compact form: the constrained overloads of PutRaw and GetRaw take
// OBJ alone, so this record falls to the plain ones and is written with its id and without names.
template <>
struct RawForm<Ref<QuenRoleInfo>> : RawFormOf<DataType::SER> {};
template <>
struct RawForm<GameTeamMemeberState> : RawFormOf<DataType::ENUM> {
    static constexpr std::string_view Name = "Kavra.Data.Info.GameTeamMemeberState";
    // The index of a name is the value of the enum: PutRaw looks up by value, and GetRaw turns the
    // index back into the value. New members must keep this order.
    static constexpr std::string_view Members[] = {"IDLE", "PREPARE"};
};
template <>
struct RawForm<Ref<Array<std::int32_t>>> : RawFormOf<DataType::ARRAY> {
    static constexpr std::string_view Name = "int[]";
};
template <>
struct RawForm<Ref<ArrayList<Ref<GameMember>>>> : RawFormOf<DataType::LIST> {
    // Reader compares this name as a whole, so a change of one character makes it refuse the
    // bytes.
    static constexpr std::string_view Name = "Varnis.ArrayList`1[[Kavra.Data.Info.GameMember]]";
};
template <>
struct RawForm<Ref<GameMember>> : RawFormOf<DataType::OBJ> {
    static constexpr std::string_view Name = "Kavra.Data.Info.GameMember";
};
template <>
struct RawForm<Ref<GameMatchRoomData>> : RawFormOf<DataType::OBJ> {
    static constexpr std::string_view Name = "Kavra.Data.Info.GameMatchRoomData";
};
template <>
struct RawForm<Ref<T_MatchInfo>> : RawFormOf<DataType::OBJ> {
    static constexpr std::string_view Name = "Kavra.Data.Table.Data.T_MatchInfo";
};
template <>
struct RawForm<Ref<MatchRandom>> : RawFormOf<DataType::OBJ> {
    static constexpr std::string_view Name = "Kavra.Data.Table.Data.MatchRandom";
};

// Guards both directions: Reader uses it for input that doesn't fit, Writer for records that have
// no id.
void Expect(bool isExpected) {
    if (!isExpected) throw IOException("These bytes are no such message.");
}

// Turns fields into bytes. Called like a function, it writes the compact form without names; Field
// and Raw write the form that describes itself. Travel is found through the namespace of this
// class when the templates are used, so its overloads may stand further down.
class Writer {
public:
    explicit Writer(PlainWriter<false>& output) : output_(output) {}

    // The fold over the comma runs from left to right, so the order of the arguments is the order
    // of the bytes.
    template <class... Fields>
    void operator()(const Fields&... fields) {
        (Put(fields), ...);
    }

    // Writes a field in raw form.
    template <class T>
    void Field(std::string_view name, const T& value) {
        // Types that can't be compared with nullptr, such as int, skip this test and are always
        // written. A null field leaves no trace, not even its name, and Reader::Field relies on
        // that.
        if constexpr (requires { value == nullptr; })
            if (value == nullptr) return;
        PutText(name);
        Raw(value);
    }
    template <class T>
    void Raw(const T& value) {
        // Raw form has no mark for null, so a reference that comes here without passing through
        // Field must be set.
        output_.Put(RawForm<T>::Kind);
        PutRaw(value);
    }

private:
    void Put(Number auto number) { output_.Put(number); }
    void Put(Enumeration auto value) { output_.Put(static_cast<std::int32_t>(value)); }
    void Put(const DateTime& time) { output_.Put(time.ToBinary()); }
    void Put(const Text& text) {
        // -1 keeps null apart from empty text, which has the count 0 and no bytes after it.
        if (text.IsNull()) return output_.Put<std::int16_t>(-1);
        PutText(text);
    }
    void PutText(std::string_view text) {
        // The count is known only after encoding, so room is taken for one unit of two bytes per
        // byte of text, and the count is filled in afterwards. "IDLE" takes 2 + 2 * 4 = 10 bytes.
        // If encoding gives fewer units than the text has bytes, Pass moves on by the units really
        // written.
        std::uint8_t* const place = output_.Room(2 + 2 * text.size());
        const auto count = static_cast<std::int16_t>(IO::Utf16Bytes::Encode(text, place + 2));
        std::memcpy(place, &count, 2);
        output_.Pass(2 + 2 * static_cast<std::size_t>(count));
    }

    template <class T>
    void Put(const Ref<ArrayList<T>>& list) {
        PutElements(list);
    }
    template <class T>
    void Put(const Ref<Array<T>>& array) {
        PutElements(array);
    }
    // Lists and arrays share this form: a count of 32 bits, then the elements without gaps. -1
    // stands for null and 0 for an empty one.
    void PutElements(const auto& elements) {
        if (elements == nullptr) return output_.Put(-1);
        output_.Put(elements->Count());
        for (const auto& element : elements->AsSpan()) Put(element);
    }
    template <class K, class V>
    void Put(const Ref<HashMap<K, V>>& map) {
        if (map == nullptr) return output_.Put(-1);
        output_.Put(map->Count());
        // Entries go out in the order in which the map yields them, key before value.
        for (const auto& [key, value] : *map) (*this)(key, value);
    }
    template <class T>
    void Put(const Ref<T>& record) {
        if (record == nullptr) return output_.Put(-1);
        // A record of a type without an id can be written as null alone. Anything else throws
        // here, before an id of 0 gets into the output.
        Expect(kId<T> != 0);
        output_.Put(kId<T>);
        // The condition is needed at compile time too: types without an id have no overload of
        // Travel, and the call wouldn't compile for them.
        if constexpr (kId<T> != 0) Travel(*this, *record);
    }

    void PutRaw(const auto& value) { Put(value); }
    // The enum goes out by name: the value 1 becomes the type name followed by "PREPARE".
    void PutRaw(GameTeamMemeberState value) {
        PutText(RawForm<GameTeamMemeberState>::Name);
        PutText(RawForm<GameTeamMemeberState>::Members[static_cast<std::int32_t>(value)]);
    }
    // After both names come the total, the rank and the length of the one dimension. An array of 7
    // and 9 gives 2, 1, 2, and then each number with its kind in front.
    void PutRaw(const Ref<Array<std::int32_t>>& array) {
        PutText(RawForm<Ref<Array<std::int32_t>>>::Name);
        PutText(RawForm<std::int32_t>::Name);
        (*this)(array->Count(), 1, array->Count());
        for (const std::int32_t element : array->AsSpan()) Raw(element);
    }
    template <class T>
    void PutRaw(const Ref<ArrayList<Ref<T>>>& list) {
        PutText(RawForm<Ref<ArrayList<Ref<T>>>>::Name);
        PutText(RawForm<Ref<T>>::Name);
        output_.Put(list->Count());
        for (const Ref<T>& element : list->AsSpan()) Raw(element);
    }
    // Writes the type name, then name, kind and value of the fields that aren't null. The fields
    // aren't counted, so "." marks their end.
    template <class T>
    requires(RawForm<Ref<T>>::Kind == DataType::OBJ) void PutRaw(const Ref<T>& record) {
        PutText(RawForm<Ref<T>>::Name);
        TravelByName(*this, *record);
        PutText(".");
    }

    PlainWriter<false>& output_;
};

// The mirror of Writer: its overloads must take exactly the bytes that their counterparts write,
// since nothing in the compact form allows it to find its place again. Null lists, maps and
// records are left as they are, so the targets must be null beforehand, as in a new message.
class Reader {
public:
    explicit Reader(PlainReader<false>& input) : input_(input) {}

    template <class... Fields>
    void operator()(Fields&... fields) {
        (Get(fields), ...);
    }

    // Reads a field in raw form. Fields come in their order, but null ones are missing.
    template <class T>
    void Field(std::string_view name, T& value) {
        // The name was read ahead, so a missing field costs no input. In a room without
        // GameMembers, name_ already holds the name of a later field, and this call returns and
        // leaves it for the call that fits.
        if (name_ != name) return;
        Raw(value);
        // Reads ahead for the next call. It must follow Raw, because a nested record uses name_
        // for its own fields and leaves "." in it; this line replaces that with the next name of
        // the outer record.
        Get(name_);
    }
    template <class T>
    void Raw(T& value) {
        Expect(input_.Get<DataType>() == RawForm<T>::Kind);
        GetRaw(value);
    }

private:
    template <Number T>
    void Get(T& number) {
        number = input_.Get<T>();
    }
    // Preferred to the template for numbers. It reads a whole byte and takes anything but 0 as
    // true, so that no bool is made from another bit pattern.
    void Get(bool& value) { value = input_.Get<std::uint8_t>() != 0; }
    template <Enumeration T>
    void Get(T& value) {
        value = static_cast<T>(input_.Get<std::int32_t>());
    }
    void Get(DateTime& time) { time = DateTime::FromBinary(input_.Get<std::int64_t>()); }
    void Get(Text& text) {
        // The count is in units of two bytes, so 4 stands for 8 bytes of text.
        const auto count = input_.Get<std::int16_t>();
        if (count < 0)
            text = nullptr;
        else
            text = IO::Utf16Bytes::Decode(input_.GetBytes(2 * static_cast<std::size_t>(count)));
    }

    template <class T>
    void Get(Ref<ArrayList<T>>& list) {
        const auto count = input_.Get<std::int32_t>();
        if (count < 0) return;
        list = MakeRef<ArrayList<T>>(count);
        for (std::int32_t i = 0; i < count; ++i) Get(list->AddPlace());
    }
    template <class T>
    void Get(Ref<Array<T>>& array) {
        const auto count = input_.Get<std::int32_t>();
        if (count < 0) return;
        array = MakeRef<Array<T>>(count);
        for (T& element : array->AsSpan()) Get(element);
    }
    template <class K, class V>
    void Get(Ref<HashMap<K, V>>& map) {
        const auto count = input_.Get<std::int32_t>();
        if (count < 0) return;
        map = MakeRef<HashMap<K, V>>(count);
        for (std::int32_t i = 0; i < count; ++i) {
            // Both are made anew for each entry. A null value is left as it is, so a shared
            // variable would carry over the value of the entry before.
            K key{};
            V value{};
            (*this)(key, value);
            map->Put(std::move(key), std::move(value));
        }
    }
    template <class T>
    void Get(Ref<T>& record) {
        const auto id = input_.Get<std::int32_t>();
        if (id == -1) return;
        // The second condition is for types without an id: their kId is 0, and an id of 0 in the
        // input would otherwise match it.
        Expect(id == kId<T> && id != 0);
        // The record is stored in its field before its own fields are read.
        if constexpr (kId<T> != 0) Travel(*this, *(record = MakeRef<T>()));
    }

    void GetRaw(auto& value) { Get(value); }
    void GetRaw(GameTeamMemeberState& value) {
        using Form = RawForm<GameTeamMemeberState>;
        Text type, member;
        (*this)(type, member);
        // The place of the name is the value: "PREPARE" is found at index 1. An unknown name gives
        // the end of the list, which must be ruled out before the conversion below.
        const auto* const found = std::ranges::find(Form::Members, member.View());
        Expect(type == Form::Name && found != std::end(Form::Members));
        value = static_cast<GameTeamMemeberState>(found - Form::Members);
    }
    void GetRaw(Ref<Array<std::int32_t>>& array) {
        Text type, element;
        std::int32_t total, rank, length;
        (*this)(type, element, total, rank, length);
        // Just one dimension is supported, so its length has to repeat the total.
        Expect(type == RawForm<Ref<Array<std::int32_t>>>::Name && rank == 1 && length == total);
        array = MakeRef<Array<std::int32_t>>(total);
        for (std::int32_t& place : array->AsSpan()) Raw(place);
    }
    template <class T>
    void GetRaw(Ref<ArrayList<Ref<T>>>& list) {
        Text type, element;
        std::int32_t count;
        (*this)(type, element, count);
        // The name of the element type is read but not compared here, since each element brings
        // its own kind and name, which Raw checks.
        Expect(type == RawForm<Ref<ArrayList<Ref<T>>>>::Name);
        list = MakeRef<ArrayList<Ref<T>>>(count);
        for (std::int32_t i = 0; i < count; ++i) Raw(list->AddPlace());
    }
    // Reads the type together with the first field name, because Field expects a name to be
    // waiting. A record without fields has "." there at once.
    template <class T>
    requires(RawForm<Ref<T>>::Kind == DataType::OBJ) void GetRaw(Ref<T>& record) {
        Text type;
        (*this)(type, name_);
        Expect(type == RawForm<Ref<T>>::Name);
        record = MakeRef<T>();
        TravelByName(*this, *record);
        // Also catches names that are unknown or out of order: no call of Field takes them, so
        // they stay in name_ to the end.
        Expect(name_ == ".");
    }

    PlainReader<false>& input_;
    Text name_;  // the name of the next field
};

// The order of the fields here and in the overloads below is the format itself. Swapping two of
// them changes both directions alike, so writing and reading back would still succeed and not
// reveal the change.
void Travel(auto& travel, ClientUseItemRequest& message) {
    travel(message.itemId, message.index, message.num, message.para);
}
void Travel(auto& travel, CLInviteReq& message) {
    travel(message.RoleId, message.AccountId, message.TeamId, message.GameMode, message.GameTeamType);
    travel(message.GameTeamTemplateId);
}
void Travel(auto& travel, ServerRoleInfoNotify& message) {
    travel(message.role, message.fields);
}
void Travel(auto& travel, CL_GetFriendListRsp& message) {
    travel(message.s2c_code, message.s2c_msg, message.InnerResponse, message.FriendList);
}
void Travel(auto& travel, ClientGetBagInfoResponse& message) {
    travel(message.s2c_code, message.s2c_msg, message.InnerResponse, message.s2c_args, message.InnerArg);
    travel(message.Map);
}
void Travel(auto& travel, CLLeaveMatchReq& message) {
    // Goes to Raw directly, so the room has a kind but no field name in front, and it must not be
    // null. UUid follows in compact form.
    travel.Raw(message.GameMatchRoomData);
    travel(message.UUid);
}

void Travel(auto& travel, Gate::Data::RoleSnap& snap) {
    travel(snap.uuid, snap.digitID, snap.name, snap.session_name, snap.account_uuid, snap.role_template_id);
    travel(snap.server_id, snap.level, snap.vip_level, snap.create_time, snap.last_login_time);
    travel(snap.onlineState, snap.privilege, snap.isRecharge, snap.extra_data);
}
void Travel(auto& travel, QuenRoleInfo& role) {
    travel(role.server_id, role.uuid, role.digitID, role.name, role.account_uuid, role.role_template_id);
    travel(role.local_code, role.Level, role.create_time, role.last_login_time, role.last_logout_time);
    travel(role.privilege, role.onlineState, role.isRecharge);
    travel(role.isNew, role.sex, role.iconId, role.iconFrameId, role.club_uuid, role.location, role.Avatar);
    travel(role.role_sign, role.tags, role.exp, role.show_avatars, role.show_bg, role.show_title);
    travel(role.is_hide_data, role.nameColorId, role.drawcard, role.diamond, role.gold, role.trophy);
    travel(role.crown, role.loginDayNum, role.rechargeLimit, role.shopLimit);
}
void Travel(auto& travel, AvatarInfo& info) {
    travel(info.avatar, info.skins, info.OutfitSaving, info.SlotSex, info.UnlockedOutfitSlot, info.Sex);
    travel(info.OtherAvatar);
}
void Travel(auto& travel, FriendInfo& entry) {
    travel(entry.RoleId, entry.AccountId, entry.RoleSnap, entry.QuenRoleInfo, entry.State);
    travel(entry.SegmentScore, entry.Achieve, entry.Like, entry.WeekLike);
}
void Travel(auto& travel, ItemSnap& stack) {
    travel(stack.uuid, stack.template_id, stack.num, stack.created_time, stack.life_time, stack.isNew);
    travel(stack.end_time);
}

// The names are part of the bytes. Reader goes through them once, from top to bottom, so they must
// stand in the order in which they are written, and a new field needs its line in the right place.
void TravelByName(auto& travel, GameMatchRoomData& room) {
    travel.Field("RoomId", room.RoomId);
    travel.Field("GameMembers", room.GameMembers);
    travel.Field("MatchInfoTemplate", room.MatchInfoTemplate);
    travel.Field("MatchRandomTemplate", room.MatchRandomTemplate);
    travel.Field("FixedMap", room.FixedMap);
    travel.Field("RandomSeed", room.RandomSeed);
    travel.Field("DetsimAppId", room.DetsimAppId);
    travel.Field("IsOut", room.IsOut);
}
// Runs for each member while the room is still being read, which is why the room's next name is
// fetched only after the whole list.
void TravelByName(auto& travel, GameMember& member) {
    travel.Field("Role", member.Role);
    travel.Field("RoleLogicService", member.RoleLogicService);
    travel.Field("RoleSessionService", member.RoleSessionService);
    travel.Field("RoleState", member.RoleState);
    travel.Field("GameTeamId", member.GameTeamId);
    travel.Field("IsLeader", member.IsLeader);
    travel.Field("RoleSegmentScore", member.RoleSegmentScore);
    travel.Field("ELO", member.ELO);
    travel.Field("IsAI", member.IsAI);
    travel.Field("DetsimFightTeamId", member.DetsimFightTeamId);
}
void TravelByName(auto& travel, T_MatchInfo& row) {
    travel.Field("Id", row.Id);
    travel.Field("MatchCount", row.MatchCount);
}
void TravelByName(auto& travel, MatchRandom& row) {
    travel.Field("Id", row.Id);
    travel.Field("Level", row.Level);
    travel.Field("Elo", row.Elo);
    travel.Field("InsertAI", row.InsertAI);
    travel.Field("WaitTime", row.WaitTime);
    travel.Field("RankWaitTime", row.RankWaitTime);
    travel.Field("RankRange1", row.RankRange1);
    travel.Field("RankRange2", row.RankRange2);
    travel.Field("BotLim", row.BotLim);
    travel.Field("EnterNum", row.EnterNum);
    travel.Field("MatchMapId", row.MatchMapId);
}

// Picks the message type by id at run time. The ids in the list must differ, since the first match
// ends the search.
template <class... Messages>
struct AnyOf {
    static void Write(PlainWriter<false>& output, Object& message) {
        // The id comes from the object itself, not from its static type, and it decides which cast
        // below is valid.
        const std::int32_t id = message.GetType().Id();
        output.Put(id);
        Writer writer(output);
        // The fold stops at the first match, and the comma makes the result true after Travel. If
        // no id matches, Expect throws with the id already in the output.
        const bool isKnown =
            ((id == kId<Messages> && (Travel(writer, static_cast<Messages&>(message)), true)) || ...);
        Expect(isKnown);
    }
    static Ref<Object> Read(PlainReader<false>& input) {
        const auto id = input.Get<std::int32_t>();
        Reader reader(input);
        Ref<Object> message;
        // Hands the message over only after all its fields are read, so a throw on the way
        // discards it.
        const auto read = [&]<class Message>(Ref<Message> made) {
            Travel(reader, *made);
            message = std::move(made);
            return true;
        };
        // MakeRef runs for the matching type alone, because && skips it for the others.
        const bool isKnown = ((id == kId<Messages> && read(MakeRef<Messages>())) || ...);
        Expect(isKnown);
        return message;
    }
};
using Lobby = AnyOf<ClientUseItemRequest, CLInviteReq, ServerRoleInfoNotify, CL_GetFriendListRsp,
                    ClientGetBagInfoResponse, CLLeaveMatchReq>;

}  // namespace

void Write(PlainWriter<false>& output, Object& message) {
    Lobby::Write(output, message);
}
// Stops right after the last field of the message, so another one may follow in the same input.
Ref<Object> Read(PlainReader<false>& input) {
    return Lobby::Read(input);
}

}  // namespace Samples

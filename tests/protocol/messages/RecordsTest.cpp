/*
 * Checks the small rules that records keep about their own data: who leads a team, who sits first,
 * what a snapshot shares or copies, how members are split into two sides, and how reports are
 * worded. Each test builds its records in memory and depends on no other test. Many cases start
 * with an empty or half-filled record, since the result for missing data is part of the rule.
 */
#include <gtest/gtest.h>

#include "framework/core/collections/ArrayList.h"
#include "framework/core/collections/ArrayND.h"
#include "protocol/messages/activity/Activities.schema.h"
#include "protocol/messages/analytics/Analytics.schema.h"
#include "protocol/messages/analytics/BIExtensions.h"
#include "protocol/messages/club/ClubServices.schema.h"
#include "protocol/messages/club/Clubs.schema.h"
#include "protocol/messages/gate/GateRecords.schema.h"
#include "protocol/messages/match/MatchRooms.schema.h"
#include "protocol/messages/match/Matches.schema.h"
#include "protocol/messages/role/Roles.schema.h"
#include "protocol/messages/shop/Items.schema.h"
#include "protocol/messages/team/GameTeamProto.h"
#include "protocol/messages/team/Teams.schema.h"
#include "tests/protocol/data/Tables.h"

using namespace Varnis;
using namespace Kavra::Data;
using namespace Kavra::Data::Info;

namespace {

using AvatarMap = IMatchTables::AvatarMap;
using Table::Data::AvatarPart;

// Readiness is held in RoleState, so the flag is turned into PREPARE or IDLE.
Ref<GameMember> MakeMember(bool isAI, bool isReady = false, bool isLeader = false) {
    auto member = MakeRef<GameMember>();
    member->IsAI = isAI;
    member->RoleState = isReady ? GameTeamMemeberState::PREPARE : GameTeamMemeberState::IDLE;
    member->IsLeader = isLeader;
    return member;
}

}  // namespace

TEST(Records, GameTeamsAndRoomsAnswerForTheirMembers) {
    GameTeamData team;
    // A team without members counts as ready and has no leader.
    EXPECT_TRUE(team.IsAllReady());
    EXPECT_EQ(team.GetLeader(), nullptr);
    team.GameTeamMembers->Add(0, MakeMember(false, true));
    // The keys have a gap, so the leader has to be found by its flag and not by position.
    team.GameTeamMembers->Add(3, MakeMember(false, true, true));
    EXPECT_TRUE(team.IsAllReady());
    EXPECT_EQ(team.GetLeader(), team.GameTeamMembers->Get(3));
    team.GameTeamMembers->Add(4, MakeMember(false));
    EXPECT_FALSE(team.IsAllReady());
    team.GameMode = GameMode::CLUBCURLING;
    EXPECT_TRUE(team.IsClubMode());

    GameMatchRoomData room;
    room.GameMembers = MakeRef<ArrayList<Ref<GameMember>>>();
    EXPECT_TRUE(room.IsAllAI());
    for (const bool isAI : {false, true, true}) room.GameMembers->Add(MakeMember(isAI));
    // One human among bots still counts as all AI; only the second human, added below, changes the
    // answer.
    EXPECT_TRUE(room.IsAllAI());
    EXPECT_EQ(room.GetAICount(), 2);
    room.GameMembers->Add(MakeMember(false));
    EXPECT_FALSE(room.IsAllAI());
}

TEST(Records, TheFirstMemberOfATeamHasTheLowestSeat) {
    Members members;
    EXPECT_EQ(members.GetFirstMemberRoleId(), nullptr);
    const auto add = [&](const char* role, int seat) {
        members.AddMember("name", role, 0, 0, 0, seat, nullptr, nullptr, nullptr, 0, nullptr);
    };
    add("a", 2);
    add("b", 0);
    // "b" and "c" share seat 0, and the one added first wins.
    add("c", 0);
    EXPECT_EQ(members.GetFirstMemberRoleId(), "b");
    // Adding a known role again moves it to the new seat instead of adding a second entry, so "c"
    // is now first and the length stays 3.
    add("b", 5);
    EXPECT_EQ(members.GetFirstMemberRoleId(), "c");
    EXPECT_EQ(members.Length(), 3);
}

TEST(Records, SnapsShareWhatTheRoleWears) {
    QuenRoleInfo role;
    role.sex = 1;
    role.Level = 7;
    // A role without an avatar gives an empty map, not null.
    EXPECT_EQ(role.ToSnap()->avatar->Count(), 0);
    role.Avatar = MakeRef<AvatarInfo>();
    role.Avatar->avatar = MakeRef<AvatarMap>();
    // The override is also called through the base class.
    const auto snap = static_cast<const Gate::Data::ServerRoleData&>(role).ToSnap().Cast<QuenRoleSnap>();
    // Both refer to the same map, so a later change to what the role wears also shows in the snap.
    EXPECT_EQ(snap->avatar, role.Avatar->avatar);
    EXPECT_EQ(snap->gender, 1u);
    EXPECT_EQ(snap->level, 7);
}

TEST(Records, SnapsOfClubs) {
    ClubData club;
    club.Member = MakeRef<ArrayList<Text>>(ArrayList<Text>{"a", "b"});
    // A missing notice becomes an empty array.
    EXPECT_EQ(club.ToSnap()->Notice->Count(), 0);
    // ToSnap also writes the number of members back into the club itself.
    EXPECT_EQ(club.CurrMemberCount, 2u);
    club.Notice = "é";
    const auto notice = club.ToSnap()->Notice;
    // The notice travels as UTF-8, in which this letter takes two bytes.
    EXPECT_EQ(std::vector(notice->begin(), notice->end()), (std::vector<std::uint8_t>{0xC3, 0xA9}));
}

TEST(Records, TheServiceFoundsAClubForTheSender) {
    ClientCreateClubRequest request;
    // The leader named in the request is dropped, and the sender takes that place.
    request.Leader = "somebody else";
    request.Name = "club";
    const auto passed = L2S_ClientCreateClubRequest::Create("server", "sender", "session", "logic", request);
    EXPECT_EQ(passed->Leader, "sender");
    EXPECT_EQ(passed->Name, "club");
    EXPECT_EQ(passed->Session, "session");
}

TEST(Records, NewBagsListTheMainOneFirst) {
    const auto bag = Bag::Create();
    // The order of the keys is part of the check, so the main bag has to be added first.
    const auto keys = bag->Map->Keys();
    EXPECT_EQ(std::vector<Text>(keys.begin(), keys.end()), (std::vector<Text>{"bag_main", "bag_virtual"}));
}

TEST(Records, MembersThatFillGapsComeOutOfTheTables) {
    const auto member = GameTeamProto::CreateGameMemberAI(Tables(), "100001");
    EXPECT_TRUE(member->IsAI);
    EXPECT_EQ(member->RoleSegmentScore, 20);
    EXPECT_EQ(member->ELO, 100);
    EXPECT_EQ(member->Role->uuid, "100001");
    EXPECT_EQ(member->Role->digitID, "100001");
    // The test accepts either sex, but the name has to be the one the tables give for it.
    EXPECT_EQ(member->Role->name, member->Role->sex == 0 ? "Ann" : "Bob");
    EXPECT_EQ(member->Role->Avatar->avatar->Get(AvatarPart::Skeleton), 100'000u);
}

// The sides differ by at most one, and side 2 takes the extra member: 11 members give 6 and 5, a
// single one goes to side 2. In "aaabbbcc" each side has room for 4 and already holds 3, so team c
// is split. Bots fill what is left, side 1 first.
TEST(Records, TeamsStandOnOneSideAsFarAsItHasRoom) {
    // A letter for each member of a team, "-" for somebody alone, "*" for a bot.
    for (const auto& [members, sides] :
         std::initializer_list<std::pair<std::string, std::string>>{{"aabb****", "22111122"},
                                                                    {"a-a-****", "12121122"},
                                                                    {"aaabccc-", "22221111"},
                                                                    {"aaaabbb****", "22221111122"},
                                                                    {"aaabbbcc", "22211112"},
                                                                    {"*", "2"}}) {
        std::vector<Ref<GameMember>> all;
        for (const char team : members) {
            all.push_back(MakeRef<GameMember>());
            all.back()->IsAI = team == '*';
            // Only letters become a team id; "-" and "*" leave it unset.
            if (std::isalpha(team)) all.back()->GameTeamId = std::string(1, team);
        }
        std::string split;
        // The sides come back in the order of the members, so each digit stands below its letter.
        for (const std::int32_t side : GameTeamProto::SplitIntoSides(all)) split += std::to_string(side);
        EXPECT_EQ(split, sides) << members;
    }
}

TEST(Records, ReportsOfACharacter) {
    const auto utc = [](auto... parts) { return DateTime(parts..., DateTimeKind::Utc); };
    // The result is in milliseconds since 1970, so 1 second and 500 milliseconds give 1500.
    EXPECT_EQ(BI::BIInfo::ConvertDateTimeLong(utc(1970, 1, 1, 0, 0, 1, 500)), 1500);
    // A moment just before 1970 is cut towards zero and does not become -1.
    EXPECT_EQ(BI::BIInfo::ConvertDateTimeLong(utc(1970, 1, 1, 0, 0, 0, 0) - TimeSpan(5000)), 0);
    const auto extra =
        MakeRef<HashMap<Text, Value>>(HashMap<Text, Value>{{"a", 1}, {"b", nullptr}, {"c", "x\n"}});
    // Entries with a null value are left out, and the line break is written as an escape.
    EXPECT_EQ(BI::BIInfo::GetString(extra), R"({"a":1,"c":"x\u000a"})");

    QuenRoleInfo role;
    role.Level = 12;
    role.create_time = utc(2024, 3, 5, 6, 7, 8, 0);
    Gate::Data::GateClientInfo client;
    client.OS = "linux";
    const auto character = BI::BICharacter::FormRoleInfo(role, client);
    EXPECT_EQ(character->Level, "12");
    // Month and day have no leading zeros, while the time has them.
    EXPECT_EQ(character->CreateTime, "2024-3-5 06:07:08");
    // The login takes over the client's data from the character but gets a type and a message id
    // of its own.
    const auto login = BI::BIExtensions::Create<BI::BILogin>(*character);
    EXPECT_EQ(login->OS, "linux");
    EXPECT_EQ(login->Type, "role.login");
    EXPECT_NE(login->MsgID, character->MsgID);
    EXPECT_EQ(login->MsgID.View().size(), 36u);
}

TEST(Records, Sources) {
    const LogSource log;
    // The type of an empty source is the word "null", not a null text.
    EXPECT_EQ(log.SourceType, "null");
    EXPECT_EQ(log.SourceUuid, "");
    const CustomSource custom("shop", "hat", "7", 12, nullptr, Source_ESourceType::Pay, "id");
    // The count is kept as text among the parameters, and the null passed for the extra data
    // becomes an empty map.
    EXPECT_EQ(custom.Params->Get("itemCount"), "12");
    EXPECT_EQ(custom.Ext->Count(), 0);
    // Only part of the source is taken over: the type is copied, the parameters are not.
    const LogSource copy(custom);
    EXPECT_EQ(copy.SourceType, "shop");
    EXPECT_EQ(copy.Params->Count(), 0);
}

TEST(Records, TheMostBeautifulWearsTheMostParts) {
    using Proto::Match_MatchRoomMember;
    Array<Ref<Match_MatchRoomMember>> members(3);
    for (int i = 0; i < 3; ++i) {
        members[i] = MakeRef<Match_MatchRoomMember>();
        members[i]->DigitId = std::to_string(i + 1);
    }
    // If nobody wears anything the answer is "0", which is the id of none of the members.
    EXPECT_EQ(Proto::Match::GetTheMostBeautiful(members), "0");
    // Both wear one part, so this also checks that the first of equals wins.
    members[1]->Avatar = members[2]->Avatar = MakeRef<AvatarMap>(AvatarMap{{AvatarPart::Hair, 1u}});
    EXPECT_EQ(Proto::Match::GetTheMostBeautiful(members), "2");
}

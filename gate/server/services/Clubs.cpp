/*
 * Answers requests to list, found, join, run and leave clubs, and tells members who comes and
 * goes. Handlers check first and change last, and leave the founding, joining and leaving itself
 * to Clubs. CheckRight guards what takes a rank; once it returns OK the player has a club, so the
 * code after it uses Clubs::Of without a test for null. Changes of name, look and entry levels are
 * made on a copy of ClubData, which ChangeLook checks and writes back whole. AddClubs connects the
 * handlers, and the end of a role takes the player out of clubs and applications.
 */
#include "gate/server/Clubs.h"

#include <algorithm>
#include <string>

#include "framework/core/collections/ArrayOf.h"
#include "framework/core/util/NumberText.h"
#include "framework/core/util/TextUtils.h"
#include "framework/core/util/Utf16.h"
#include "gate/server/Goods.h"
#include "gate/server/Mails.h"
#include "gate/server/News.h"
#include "gate/server/Services.h"
#include "gate/server/Words.h"
#include "protocol/messages/race/Seasons.schema.h"
#include "tables/sheets/KnownNumbers.h"

using namespace Varnis;
using namespace Kavra::Data::Info;
using Kavra::Data::ItemSourceEnum;
using Kavra::Data::Proto::QuenRaceInfo;
using Kavra::Data::Table::Data::ClubIconType;

namespace Gate::Server {

namespace {

using Code = KavraResponse;

// Both limits are included and count UTF-16 units: 2 and 8 pass, 1 and 9 do not.
constexpr std::size_t kShortestName = 2;
constexpr std::size_t kLongestName = 8;
constexpr std::size_t kLongestPlace = 20;
// Limits only those who wait for an answer. Players who may join at once are not held up by a full
// list.
constexpr int kMostApplicants = 30;
constexpr std::size_t kMostListed = 200;

// ---- What a club may be like. 200, or why not.

std::int32_t CheckName(const Lobby& lobby, const Text& name) {
    const std::size_t length = LengthUtf16(name);
    if (length < kShortestName || length > kLongestName || !Words::IsName(name) ||
        lobby.UnkindWords.Contains(name))
        return Code::CODE_ERROR_NEW_NAME;
    // Compares by Words::AreSameName and not by equality, so that function decides which spellings
    // count as the same name.
    const auto is = [&](const Ref<KeptClub>& club) { return Words::AreSameName(club->Data->Name, name); };
    return std::ranges::any_of(Clubs::All(lobby), is) ? Code::CODE_ERROR_ClubNameIsAlreadyInUsed : OK;
}

// Used for new clubs and for changed ones, so both obey the same rules. The name is not looked at
// here; callers run CheckName for it.
std::int32_t CheckLook(const Lobby& lobby, const ClubData& data) {
    // The type matters as well as the id: a background has a row in the same table, but must not
    // pass as a logo.
    const auto isOf = [&](std::int32_t id, ClubIconType type) {
        const auto row = lobby.Tables().ClubLogoDicTemplate.Get(id);
        return row != nullptr && row->type == static_cast<std::int32_t>(type);
    };
    // The row found must carry the very level that was asked for; one of another level does not
    // count.
    const auto isRank = [&](std::int32_t level) { return lobby.Tables().GetSegmentByLv(level)->Lv == level; };
    // The two levels are not compared with each other. Should AutoJoinLevel be 3 and JoinLevel 5,
    // Apply still refuses a rank of 4, because it tests JoinLevel first.
    if (!isOf(data.Logo, ClubIconType::logoIcon) || !isOf(data.LogoBg, ClubIconType::logoBg) ||
        !isRank(data.JoinLevel) || !isRank(data.AutoJoinLevel))
        return Code::CODE_ERROR_TEMPLATE;
    return LengthUtf16(data.Location) <= kLongestPlace ? OK : Code::CODE_ERROR;
}

// With room for 30 and 28 members this gives 2. Callers ask whether it is less than what they
// need, so a result below 0 refuses too.
int FreePlaces(const Lobby& lobby, const KeptClub& club) {
    return lobby.Tables().GetClubByLevel(club.Data->Level)->max_member - club.Data->Member->Count();
}

// 200, or why the player may not do what takes this rank.
std::int32_t CheckRight(const Player& player, ClubPositions rank) {
    const auto club = Clubs::Of(player);
    if (club == nullptr) return Code::CODE_ERROR_ClubNotFind;
    // Relies on higher values of ClubPositions meaning more rights, as do PutOut and the notice in
    // Apply. Keep that order when adding a position.
    return Clubs::MemberOf(*club, player.Id())->Power >= rank ? OK
                                                              : Code::CODE_ERROR_Insufficient_Permissions;
}

// ---- Finding and founding

std::int32_t GetList(Player& player, const ClientQueryClubListRequest& request,
                     ClientQueryClubListResponse& answer) {
    // Must come before the numbers become std::size_t, where -1 would turn into a huge one.
    if (request.c2s_offset < 0 || request.c2s_count < 0) return answer.CODE_ERROR;
    std::vector<Ref<ClubSnap>> page;
    const auto clubs = Clubs::All(player.Lobby());
    // A count of 0 asks for as many as allowed: 0 and 500 both give up to 200, and 20 gives up to
    // 20.
    const std::size_t most =
        request.c2s_count == 0 ? kMostListed : std::min<std::size_t>(request.c2s_count, kMostListed);
    // An offset past the last club gives an empty page and no error, so a client can read on until
    // nothing comes.
    for (std::size_t i = request.c2s_offset; i < clubs.size() && page.size() < most; ++i)
        page.push_back(Clubs::SumUp(player.Lobby(), *clubs[i]));
    answer.s2c_list = ArrayOf(page);
    return OK;
}

std::int32_t GetDetail(Player& player, const ClientGetClubDetailRequest& request,
                       ClientGetClubDetailResponse& answer) {
    // Open to everyone, members or not.
    const auto club = Clubs::Find(player.Lobby(), request.uuid);
    if (club == nullptr) return answer.CODE_ERROR_ClubNotFind;
    answer.s2c_data = Clubs::Show(player.Lobby(), *club);
    return OK;
}

std::int32_t Create(Player& player, const ClientCreateClubRequest& request,
                    ClientCreateClubResponse& answer) {
    const Lobby& lobby = player.Lobby();
    if (Clubs::Of(player) != nullptr) return answer.CODE_ERROR_AlreadyJoinedAClub;
    const Text name = CUtils::Trim(request.Name);
    if (const auto code = CheckName(lobby, name); code != OK) return code;
    // Filled before anything is paid, so that CheckLook can judge it as it would a finished club.
    // When it fails, the data is simply dropped.
    auto data = MakeRef<ClubData>();
    data->Name = name;
    data->Logo = request.Logo;
    data->LogoBg = request.LogoBg;
    data->JoinLevel = request.RequireRank;
    data->AutoJoinLevel = request.AutoJoinRank;
    data->Location = request.Location;
    if (const auto code = CheckLook(lobby, *data); code != OK) return code;
    // Here Value1 is the amount and Value2 the item as text, the other way round than for
    // RenameCost in Characters.cpp.
    const auto cost = lobby.Tables().GetCommon("CludCost");
    std::int64_t item = 0;
    if (cost == nullptr || !TryParseNumber(cost->Value2, item)) return answer.CODE_ERROR_TEMPLATE;
    if (!Bags::Take(player, Goods(static_cast<std::int32_t>(item), cost->Value1), ItemSourceEnum::CostNone))
        return answer.CODE_ERROR_ItemNotEnough;
    // The uuid is read only after this call, since nothing above sets one.
    Clubs::Found(player, data);
    answer.uuid = data->uuid;
    return OK;
}

// ---- Joining

std::int32_t Apply(Player& player, const ClientApplyClubRequest& request, ClientApplyClubResponse& answer) {
    const Lobby& lobby = player.Lobby();
    if (Clubs::Of(player) != nullptr) return answer.CODE_ERROR_AlreadyJoinedAClub;
    const auto club = Clubs::Find(lobby, request.uuid);
    if (club == nullptr) return answer.CODE_ERROR_ClubNotFind;
    if (club->Applicants->Contains(player.Id())) return answer.CODE_ERROR_DuplicateApply;
    // The rank comes from the player's race points at this moment. Those who wait are not measured
    // again when a manager accepts them.
    const std::int32_t rank = lobby.Tables().GetSegment(player.Get<QuenRaceInfo>().segmentScore)->Lv;
    if (rank < club->Data->JoinLevel) return answer.CODE_ERROR_LessThenConditions;
    // Tested before both ways in, so a full club takes no applications either.
    if (FreePlaces(lobby, *club) < 1) return answer.CODE_ERROR_ClubMembershipIsFull;
    // With JoinLevel 3 and AutoJoinLevel 6, a rank of 2 is refused, 4 has to wait for an answer,
    // and 6 joins at once.
    if (rank >= club->Data->AutoJoinLevel) {
        Clubs::Join(player, *club);
        return OK;
    }
    if (club->Applicants->Count() >= kMostApplicants) return answer.CODE_ERROR_TooManyApplicants;
    club->Applicants->Add(player.Id());
    auto notify = MakeRef<ServerClubNewApplyNotify>();
    notify->s2c_data = player.Snap();
    // Only those who may answer applications hear of a new one.
    for (const Ref<ClubMemberData>& member : club->Data->MemberData->Values())
        if (member->Power >= ClubPositions::Manager) lobby.Players.Find(member->uuid)->Push(notify);
    return OK;
}

std::int32_t GetApplicants(Player& player, const ClientGetApplyListRequest&,
                           ClientGetApplyListResponse& answer) {
    if (const auto code = CheckRight(player, ClubPositions::Manager); code != OK) return code;
    answer.s2c_list = MakeRef<HashMap<Text, Ref<QuenRoleSnap>>>();
    // Find is used without a test. That holds because Forget removes the applications of a role
    // that ends.
    for (const Text& roleId : *Clubs::Of(player)->Applicants)
        answer.s2c_list->Add(roleId, player.Lobby().Players.Find(roleId)->Snap());
    return OK;
}

std::int32_t AnswerApplicants(Player& player, const ClientOperateApplyRequest& request,
                              ClientOperateApplyResponse& answer) {
    if (const auto code = CheckRight(player, ClubPositions::Manager); code != OK) return code;
    const Lobby& lobby = player.Lobby();
    const auto club = Clubs::Of(player);
    const auto& ids = *request.c2s_uuid_list;
    // Checks the whole list before anyone joins. An id that is there twice is refused, as the loop
    // below would otherwise let the same player join twice.
    for (const Text& id : ids)
        if (!club->Applicants->Contains(id) || std::ranges::count(ids, id) > 1)
            return answer.CODE_ERROR_MemberNotFound;
    // All or none: three ids with two free places let nobody in. Turning players down needs no
    // places.
    if (request.c2s_accept && FreePlaces(lobby, *club) < ids.Count())
        return answer.CODE_ERROR_ClubMembershipIsFull;
    for (const Text& id : ids) {
        // Taken off the list whether accepted or not. Only those who are accepted get a letter.
        club->Applicants->Remove(id);
        if (!request.c2s_accept) continue;
        Player& applicant = *lobby.Players.Find(id);
        Clubs::Join(applicant, *club);
        Mails::Send(applicant, Kavra::Data::Letters::kClubIn, {}, {club->Data->Name});
    }
    return OK;
}

// ---- Members

std::int32_t Quit(Player& player, const ClientQuitClubRequest&, ClientQuitClubResponse& answer) {
    // Needed for the answer only; Forget calls Leave without asking first.
    if (Clubs::Of(player) == nullptr) return answer.CODE_ERROR_ClubNotFind;
    Clubs::Leave(player);
    return OK;
}

std::int32_t PutOut(Player& player, const ClientKickMemberRequest& request,
                    ClientKickMemberResponse& answer) {
    const auto club = Clubs::Of(player);
    if (club == nullptr) return answer.CODE_ERROR_ClubNotFind;
    const auto member = Clubs::MemberOf(*club, request.RoleID);
    if (member == nullptr) return answer.CODE_ERROR_MemberNotFound;
    // Takes the place of CheckRight. Equal rank is refused, so plain members can put out nobody,
    // managers cannot put out each other, and no one can put out himself.
    if (member->Power >= Clubs::MemberOf(*club, player.Id())->Power)
        return answer.CODE_ERROR_Insufficient_Permissions;
    Player& other = *player.Lobby().Players.Find(request.RoleID);
    Clubs::Leave(other);
    // The club's name is still at hand, because this player stays a member and club refers to it,
    // not to the other player.
    Mails::Send(other, Kavra::Data::Letters::kClubOut, {}, {club->Data->Name});
    return OK;
}

// A leader who makes another member the leader becomes a manager.
std::int32_t SetPosition(Player& player, const ClientAdjustClubPositionsRequest& request,
                         ClientAdjustClubPositionsResponse& answer) {
    if (const auto code = CheckRight(player, ClubPositions::Leader); code != OK) return code;
    // The position comes from the client as a number, so it may lie outside the known ones.
    if (request.pos < ClubPositions::Member || request.pos > ClubPositions::Leader) return answer.CODE_ERROR;
    const auto club = Clubs::Of(player);
    const auto member = Clubs::MemberOf(*club, request.roleID);
    if (member == nullptr) return answer.CODE_ERROR_MemberNotFound;
    // A leader cannot step down directly, which would leave the club without one. He has to name
    // another.
    if (member->uuid == player.Id()) return answer.CODE_ERROR_Insufficient_Permissions;
    member->Power = request.pos;
    // Three values must agree on who leads: the Power of the new leader, that of the old one, and
    // CaptainID. Change them together, or a club could have two leaders.
    if (request.pos == ClubPositions::Leader) {
        Clubs::MemberOf(*club, player.Id())->Power = ClubPositions::Manager;
        club->Data->CaptainID = member->uuid;
    }
    Clubs::TellAll(player.Lobby(), *club);
    return OK;
}

// ---- Settings

// Takes over changed data of the club. All of them are checked first, so that nothing changes when one is
// wrong.
std::int32_t ChangeLook(const Player& player, const ClubData& changed) {
    if (const auto code = CheckLook(player.Lobby(), changed); code != OK) return code;
    // Callers must have passed CheckRight, since the club is used without a test. They must also
    // start from a copy of the current data: everything is overwritten, scores included.
    const auto club = Clubs::Of(player);
    *club->Data = changed;
    Clubs::TellAll(player.Lobby(), *club);
    return OK;
}

// What is not to change arrives as -1 or empty.
std::int32_t ChangeData(Player& player, const ClientModifyClubDataRequest& request,
                        ClientModifyClubDataResponse&) {
    if (const auto code = CheckRight(player, ClubPositions::Leader); code != OK) return code;
    // A copy, so that a wrong value found later leaves the club as it was.
    ClubData data = *Clubs::Of(player)->Data;
    // CheckName goes through all clubs, this one among them, so a client leaves an unchanged name
    // empty. A name of spaces is not empty here, but is after Trim, and fails for its length.
    if (!request.name.IsNullOrEmpty()) {
        data.Name = CUtils::Trim(request.name);
        if (const auto code = CheckName(player.Lobby(), data.Name); code != OK) return code;
    }
    // Only -1 is skipped. A 0 is taken as a real value and has to pass CheckLook.
    if (request.logo != -1) data.Logo = request.logo;
    if (request.logo_bg != -1) data.LogoBg = request.logo_bg;
    if (request.RequireRank != -1) data.JoinLevel = request.RequireRank;
    if (request.AutoJoinRank != -1) data.AutoJoinLevel = request.AutoJoinRank;
    if (!request.location.IsNullOrEmpty()) data.Location = request.location;
    return ChangeLook(player, data);
}

// A notice can change a few times a week. An empty one changes nothing.
std::int32_t ChangeNotice(const Player& player, const Text& notice) {
    // Rights come first, so a member without them is refused even for an empty notice.
    if (const auto code = CheckRight(player, ClubPositions::Leader); code != OK) return code;
    if (notice.IsNullOrEmpty()) return OK;
    const auto& tables = player.Lobby().Tables();
    // The length is unsigned and Value1 is not; std::cmp_greater compares them by value, where a
    // plain comparison could turn a negative limit into a huge one.
    if (std::cmp_greater(LengthUtf16(notice), tables.GetCommon("ClubNoticeLength")->Value1))
        return Code::CODE_ERROR;
    if (player.Lobby().UnkindWords.Contains(notice)) return Code::CODE_ERROR_NEW_SIGN;
    const auto club = Clubs::Of(player);
    // With 3 changes allowed, the fourth is refused. CloseWeek in ClubGames.cpp sets the number
    // back to 0.
    if (club->Data->NoticeChangeNum >= tables.GetCommon("ClubNoticeChanges")->Value1)
        return Code::CODE_ERROR_ModifyCountNotEnough;
    // Counted after all checks, so a refused notice does not use up a change.
    ++club->Data->NoticeChangeNum;
    club->Data->Notice = notice;
    Clubs::TellAll(player.Lobby(), *club);
    return OK;
}

// Each request changes one setting.
std::int32_t ChangeSetting(Player& player, const ClientChangeAllianceInfoRequest& request,
                           ClientChangeAllianceInfoResponse& answer) {
    // The order is part of the protocol: operateType is compared with these numbers, from Notice
    // as 0 to Banner as 4. New settings belong at the end.
    enum Setting { Notice, Icon, JoinLevel, AutoJoinLevel, Banner };
    // Set before any return, so that the client can tell which setting an error belongs to.
    answer.operateType = request.operateType;
    // Handled apart from the switch, because ChangeNotice checks the rights itself and has limits
    // of its own.
    if (request.operateType == Notice) return ChangeNotice(player, request.sNotice);
    if (const auto code = CheckRight(player, ClubPositions::Leader); code != OK) return code;
    ClubData data = *Clubs::Of(player)->Data;
    switch (request.operateType) {
        case Icon:
            data.Logo = request.iIconId;
            break;
        case JoinLevel:
            data.JoinLevel = request.iJoinLevel;
            break;
        case AutoJoinLevel:
            data.AutoJoinLevel = request.iAutoJoinLevel;
            break;
        case Banner:
            data.LogoBg = request.iBannerIcon;
            break;
        default:
            return answer.CODE_ERROR;
    }
    return ChangeLook(player, data);
}

// ---- News

void TellState(Player& player, bool isThere) {
    // Many players have no club; for them there is nobody to tell.
    const auto club = Clubs::Of(player);
    if (club == nullptr) return;
    auto notify = MakeRef<S2C_MemberStateChangeNotify>();
    notify->uid = player.Id();
    notify->onlineState = isThere;
    Clubs::Tell(player.Lobby(), *club, notify);
}

// Other code here looks up members and applicants without a test for null, so a role that ends
// must be gone from both lists.
void Forget(Player& player) {
    Clubs::Leave(player);
    Clubs::ForgetApplications(player);
}

}  // namespace

void AddClubs(Services& services) {
    services.Handle(GetList);
    services.Handle(GetDetail);
    services.Handle(Create);
    services.Handle(Apply);
    services.Handle(GetApplicants);
    services.Handle(AnswerApplicants);
    services.Handle(Quit);
    services.Handle(PutOut);
    services.Handle(SetPosition);
    services.Handle(ChangeData);
    // Wrapped because ChangeNotice takes just the text. That way this message and ChangeSetting
    // share one set of checks and one weekly count.
    services.Handle([](Player& player, const ClientModifyClubNoticeRequest& request,
                       ClientModifyClubNoticeResponse&) { return ChangeNotice(player, request.notice); });
    services.Handle(ChangeSetting);
    services.Lobby.On<EnteredGame>().Add([](Player& player, const EnteredGame&) {
        Clubs::Push(player);
        TellState(player, true);
    });
    services.Lobby.On<LeftGame>().Add([](Player& player, const LeftGame&) { TellState(player, false); });
    services.Lobby.On<RoleEnds>().Add([](Player& player, const RoleEnds&) { Forget(player); });
}

}  // namespace Gate::Server

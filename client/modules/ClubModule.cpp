/*
 * Keeps the state of the player's club and sends the club requests. GetSelfClub loads Detail,
 * ClubData and ClubLog; the push handlers then update them and raise the events. Both ways point
 * Detail->Data and ClubData at one object, so a change through either is seen in both. Most
 * requests fill a last_ object that the next call uses again, and the kept answers serve later
 * lookups, such as Search in the last club list. The rank functions send nothing and need loaded
 * data.
 */
#include "client/modules/ClubModule.h"

#include <algorithm>
#include <functional>
#include <string>
#include <vector>

#include "client/modules/CharacterModule.h"
#include "framework/core/collections/ArrayOf.h"

using namespace Varnis;
using namespace Kavra::Data::Info;

namespace Kavra::Client::Modules {

ClubModule::ClubModule(KavraClient& client) : ServiceModule(client) {
    GameSession.Listen<L2C_ClubChangeNotify>([this](const auto& push) { OnClubChangeNotify(push); });
    GameSession.Listen<ServerClubNewApplyNotify>([this](const auto&) { OnClubApplyNotify(); });
    GameSession.Listen<L2C_ClubMemberChangedNotify>(
        [this](const auto& push) { OnMemberChangedNotify(push); });
    GameSession.Listen<ServerClubScoreNotify>(
        [this](const auto& push) { OnClubOrMemberScoreChangedNotify(push); });
    GameSession.Listen<S2C_MemberStateChangeNotify>(
        [this](const auto& push) { OnClubMemberStateChangeNotify(push); });
}

void ClubModule::Disposing() {
    Drop(last_ClientGetClubDetailRequest, last_ClientQueryClubListRequest,
         last_ClientChangeAllianceInfoRequest, last_ClientApplyClubRequest, last_ClientQuitClubRequest,
         last_ClientGetApplyListRequest, last_ClientKickMemberRequest, last_ClientOperateApplyRequest);
    Drop(last_ClientGetClubDetailResponse, last_ClientQueryClubListResponse,
         last_ClientChangeAllianceInfoResponse, last_ClientApplyClubResponse, last_ClientQuitClubResponse,
         last_ClientGetApplyListResponse, last_ClientKickMemberResponse);
}

// ---- What the server pushes

void ClubModule::BeginLog(const Text& clubUuid) {
    ClubLog = MakeRef<LocalLogInfo>();
    ClubLog->FileName = clubUuid;
}

// Takes over a whole new state of the club; null data means that there is none any more. An
// existing Detail is kept and given the new data, so its holders follow the change. The event
// comes last, when the fields are set.
void ClubModule::OnClubChangeNotify(const Ref<L2C_ClubChangeNotify>& push) {
    ClubData = push->s2c_data;
    if (ClubData != nullptr) {
        if (Detail == nullptr) Detail = MakeRef<ClubDetail>();
        Detail->Data = ClubData;
        Detail->SetDirty();
        Client.CharacterModule->RoleInfo->club_uuid = ClubData->uuid;
        BeginLog(ClubData->uuid);
    } else {
        Detail = nullptr;
        ClubLog = nullptr;
    }
    OnClubStateChanged();
}

// Listeners hear of new applicants only when the player leads the club. The push is not passed on,
// so they have to fetch the list with ClientGetApplyList.
void ClubModule::OnClubApplyNotify() {
    if (ClubData != nullptr && ClubData->CaptainID == Client.CharacterModule->GetUuid()) FireApplyChanged();
}

void ClubModule::OnMemberChangedNotify(const Ref<L2C_ClubMemberChangedNotify>& push) {
    if (Detail == nullptr || ClubData == nullptr) return;
    for (const Text& uuid : *push->uuids) {
        // Remove is repeated until it finds nothing, so duplicates go too: [a, b, a] without a
        // becomes [b]. Joining checks first, so a repeated push adds no second entry.
        if (!push->operation)
            while (ClubData->Member->Remove(uuid)) {
            }
        else if (!ClubData->Member->Contains(uuid))
            ClubData->Member->Add(uuid);
        // Leaving does not delete the record, so the name can still be found here. A role without
        // a record changes the member list but gets no log entry.
        const auto member = ClubData->MemberData->Get(uuid);
        if (member == nullptr) continue;
        auto entry = MakeRef<ClubOperationInfo>();
        entry->Type = push->operation ? ClubOperateType::Approval : ClubOperateType::Exit;
        entry->PlayerName = member->RoleSnap->name;
        ClubLog->Log(entry);
    }
    Detail->Data = ClubData;
    Detail->SetDirty();
    // The event is raised twice, first without an argument and then with the push. Neither call is
    // awaited, so this handler does not wait for slow listeners.
    FireApplyChanged();
    static_cast<void>(OnClubApplyChanged.InvokeAsync(push));
}

void ClubModule::OnClubOrMemberScoreChangedNotify(const Ref<ServerClubScoreNotify>& push) {
    if (Detail == nullptr || ClubData == nullptr) return;
    Data::Info::ClubData& data = *Detail->Data;
    // 0 stands for no change.
    const auto take = [](auto& field, auto value) {
        // Level 3 stays 3 when the push brings 0, and becomes 4 when it brings 4. Negative values
        // are ignored as well.
        if (value > 0) field = value;
    };
    take(data.WeekScore, push->WeekClubScore);
    take(data.TotalScore, push->TotalClubScore);
    take(data.Level, push->Clublevel);
    take(data.TotalGamePoints, push->TotalClubGamePoint);
    take(data.WeekGamePoints, push->WeekClubGamePoint);
    data.MemberData->Put(push->clubMemberData->uuid, push->clubMemberData);
    OnClubScoreChanged();
}

// Changes the cached snap directly, without SetDirty, so no new request follows. The event is
// raised even when the role is not in the cache.
void ClubModule::OnClubMemberStateChangeNotify(const Ref<S2C_MemberStateChangeNotify>& push) {
    if (Detail != nullptr && Detail->members != nullptr)
        if (const auto member = Detail->members->Get(push->uid))
            member->onlineState = push->onlineState ? Gate::Data::RoleState::STATE_ONLINE
                                                    : Gate::Data::RoleState::STATE_OFFLINE;
    FireApplyChanged();
}

// ---- The own club

Task<Ref<ClubDetail>> ClubModule::GetSelfClub() {
    const auto client = Client.shared_from_this();
    // A copy, since a push can change club_uuid during the wait, and the log must get the uuid
    // that was asked for.
    const Text uuid = Client.CharacterModule->RoleInfo->club_uuid;
    if (uuid.IsNullOrEmpty()) {
        ClubLog = nullptr;
        co_return nullptr;
    }
    Detail = co_await ClientGetClubDetail(uuid);
    if (Detail == nullptr) co_return nullptr;
    BeginLog(uuid);
    ClubData = Detail->Data;
    co_return Detail;
}

// Goes through GetSelfClub, so with a club each call asks the server again and, once answered,
// replaces Detail and begins a new ClubLog.
Task<bool> ClubModule::IsClubMember(Text uuid) {
    const auto client = Client.shared_from_this();
    const auto detail = co_await GetSelfClub();
    if (detail == nullptr) co_return false;
    const auto members = co_await detail->Members(*Client.CharacterModule);
    co_return members != nullptr && members->ContainsKey(uuid);
}

Ref<Data::Table::Data::Club> ClubModule::GetClubCurLvTemplate() const {
    // The uuid in RoleInfo decides, not ClubData. Once the role has a club, ClubData must have
    // been loaded before this call.
    if (Client.CharacterModule->RoleInfo->club_uuid.IsNullOrEmpty()) return nullptr;
    return Data::GameDataManager::Instance().GetClubByLevel(ClubData->Level);
}

Ref<ClubMemberData> ClubModule::GetClubMemberInfo(const Text& roleid) const {
    const auto record = Detail == nullptr ? nullptr : Detail->Data->MemberData->Get(roleid);
    return record != nullptr && Detail->Data->Member->Contains(roleid) ? record : nullptr;
}

std::vector<Ref<ClubMemberData>> ClubModule::MemberRecords() const {
    std::vector<Ref<ClubMemberData>> records;
    for (const auto& [roleId, record] : *ClubData->MemberData)
        if (ClubData->Member->Contains(roleId)) records.push_back(record);
    return records;
}

// Counts the members with more points and adds 1: scores of 30, 20, 20 and 10 give the places 1,
// 2, 2 and 4. A role that is no member is ranked as if it had 0 points.
std::int32_t ClubModule::GetMemberRank(const Text& roleid) const {
    const auto own = GetClubMemberInfo(roleid);
    return 1 + static_cast<Int32>(std::ranges::count_if(MemberRecords(), [&](const auto& member) {
               return member->WeekScore > (own == nullptr ? 0 : own->WeekScore);
           }));
}

Task<Text> ClubModule::GetClubMemberByGamePointRank(Int32 rank) {
    auto members = MemberRecords();
    // Sorts from high to low; equal points keep the order of MemberRecords. With 50, 80 and 80
    // points, place 1 is the first member with 80 and place 3 the one with 50.
    std::ranges::stable_sort(members, std::greater(),
                             [](const auto& member) { return member->TotalGamePoint; });
    if (rank < 1 || rank > std::ssize(members)) co_return nullptr;
    co_return members[rank - 1]->uuid;
}

Task<> ClubModule::QuitClubRequest() {
    co_await Ask(last_ClientQuitClubRequest, last_ClientQuitClubResponse);
}

Task<bool> ClubModule::ModifyClubRequest(Text name, Int32 logo, Int32 bg, Text /*notice*/, Int32 RequireRank,
                                         Int32 AutoJoinRank, Text location) {
    // The request object is reused, so each field must be set on each call, or an earlier value
    // would go out again. An unchanged value is replaced by a marker, -1 or an empty text: with
    // logo 5 in ClubData, 5 is sent as -1 and 7 as 7.
    const auto changed = [](auto value, const auto& current, auto unchanged) {
        return value == current ? unchanged : value;
    };
    ClientModifyClubDataRequest& request = *last_ClientModifyClubDataRequest;
    request.name = changed(name, ClubData->Name, Text(""));
    request.logo = changed(logo, ClubData->Logo, -1);
    request.logo_bg = changed(bg, ClubData->LogoBg, -1);
    request.RequireRank = changed(RequireRank, ClubData->JoinLevel, -1);
    request.AutoJoinRank = changed(AutoJoinRank, ClubData->AutoJoinLevel, -1);
    request.location = changed(location, ClubData->Location, Text(""));
    co_return (co_await Ask(last_ClientModifyClubDataRequest, last_ClientModifyClubDataResponse)).IsSuccess();
}

Task<bool> ClubModule::ModityClubNotice(Text notice) {
    auto request = MakeRef<ClientModifyClubNoticeRequest>();
    request->notice = notice.IsNullOrEmpty() || notice == ClubData->Notice ? "" : notice;
    co_return (co_await Ask<ClientModifyClubNoticeResponse>(request)).IsSuccess();
}

Task<> ClubModule::RequestServerModifyClubNotice(Int32 opCode, Text noticeValue, Int32 iconId,
                                                 Int32 bottomIconId, Int32 joinLevel, Int32 autoJoinLevel) {
    ClientChangeAllianceInfoRequest& request = *last_ClientChangeAllianceInfoRequest;
    request.operateType = opCode;
    request.sNotice = std::move(noticeValue);
    request.iIconId = iconId;
    request.iJoinLevel = joinLevel;
    request.iAutoJoinLevel = autoJoinLevel;
    request.iBannerIcon = bottomIconId;
    co_await Ask(last_ClientChangeAllianceInfoRequest, last_ClientChangeAllianceInfoResponse);
}

Task<> ClubModule::RequestServerKickOutClub(Text roleID) {
    const auto target = ClubData->MemberData->Get(roleID);
    const auto own = ClubData->MemberData->Get(Client.CharacterModule->GetUuid());
    // Equal power is not enough, which also keeps players from kicking themselves, as both lookups
    // then give the same record. The caller is not told that nothing was sent.
    if (target == nullptr || own == nullptr || target->Power >= own->Power) co_return;
    last_ClientKickMemberRequest->RoleID = std::move(roleID);
    co_await Ask(last_ClientKickMemberRequest, last_ClientKickMemberResponse);
}

Task<> ClubModule::AdjustMemberPosition(Text targetID, ClubPositions pos) {
    const Text& own = Client.CharacterModule->GetUuid();
    if (!ClubData->MemberData->ContainsKey(targetID) || !ClubData->MemberData->ContainsKey(own)) co_return;
    ClientAdjustClubPositionsRequest& request = *last_ClientAdjustClubPositionRequest;
    request.clubID = Detail->Data->uuid;
    request.roleID = std::move(targetID);
    request.OpID = own;
    request.pos = pos;
    co_await Ask(last_ClientAdjustClubPositionRequest, last_ClientAdjustClubPositionsResponse);
}

Task<Ref<Array<Ref<QuenRoleSnap>>>> ClubModule::ClientGetApplyList() {
    if (Detail == nullptr || Detail->Data == nullptr) co_return nullptr;
    last_ClientGetApplyListRequest->uuid = ClubData->uuid;
    const auto reply = co_await Ask(last_ClientGetApplyListRequest, last_ClientGetApplyListResponse);
    if (!reply.IsSuccess()) co_return nullptr;
    const auto applicants = reply->s2c_list->Values();
    co_return ArrayOf(std::vector<Ref<QuenRoleSnap>>(applicants.begin(), applicants.end()));
}

Task<Reply<ClientOperateApplyResponse>> ClubModule::RequestServerLookRequestOperateList(
    bool operate, Ref<Array<Text>> operateList) {
    // One c2s_accept goes out for the whole list, so accepting some applicants and refusing others
    // takes two calls.
    last_ClientOperateApplyRequest->c2s_uuid_list = std::move(operateList);
    last_ClientOperateApplyRequest->c2s_accept = operate;
    co_return co_await Ask(last_ClientOperateApplyRequest, last_ClientOperateApplyResponse);
}

// ---- All clubs

Task<Ref<ClubModule::Snaps>> ClubModule::ClientGetClubListRequest(Int32 offset, Int32 count) {
    // The answer stays in last_ClientQueryClubListResponse, so each call replaces the list that
    // Search and GetClubSnapByClubUid look in.
    last_ClientQueryClubListRequest->c2s_offset = offset;
    last_ClientQueryClubListRequest->c2s_count = count;
    co_return (co_await Ask(last_ClientQueryClubListRequest, last_ClientQueryClubListResponse))->s2c_list;
}

// Sends no request. The text may stand anywhere: 12 finds the number 3125 as well as a name with
// 12 in it. Case matters, and an empty text finds every club in the list.
Ref<ClubModule::Snaps> ClubModule::Search(const Text& uuidOrName) const {
    std::vector<Ref<ClubSnap>> found;
    const auto& last = last_ClientQueryClubListResponse;
    if (last != nullptr && last->s2c_list != nullptr)
        std::ranges::copy_if(*last->s2c_list, std::back_inserter(found), [&](const Ref<ClubSnap>& club) {
            if (club == nullptr) return false;
            const std::string& text = uuidOrName.Str();
            return std::to_string(club->digitid).find(text) != std::string::npos ||
                   club->name.Str().find(text) != std::string::npos;
        });
    return ArrayOf(found);
}

Task<Ref<ClubSnap>> ClubModule::GetClubSnapByClubUid(Text uid) {
    const auto& last = last_ClientQueryClubListResponse;
    Ref<Snaps> clubs = last == nullptr ? nullptr : last->s2c_list;
    // Asks only when no list has been kept. A club that an existing list lacks gives null without
    // a request.
    if (clubs == nullptr) clubs = co_await ClientGetClubListRequest(0, 0);
    if (clubs == nullptr) co_return nullptr;
    const auto found = std::ranges::find_if(*clubs, [&](const auto& club) { return club->uuid == uid; });
    co_return found == clubs->end() ? nullptr : *found;
}

Task<Ref<ClubDetail>> ClubModule::ClientGetClubDetail(Text uuid) {
    last_ClientGetClubDetailRequest->uuid = std::move(uuid);
    const auto reply = co_await Ask(last_ClientGetClubDetailRequest, last_ClientGetClubDetailResponse);
    if (!reply.IsSuccess()) co_return nullptr;
    const auto detail = MakeRef<ClubDetail>();
    detail->Data = reply->s2c_data;
    // These two calls fill the caches before anyone gets the detail, so later calls can do without
    // a request until SetDirty. An error raised by Members ends this function, too.
    co_await detail->Members(*Client.CharacterModule);
    co_await detail->CaptainInfo(*Client.CharacterModule);
    co_return detail;
}

Task<Reply<ClientApplyClubResponse>> ClubModule::RequestServerJoinClub(Text uuid) {
    last_ClientApplyClubRequest->uuid = std::move(uuid);
    co_return co_await Ask(last_ClientApplyClubRequest, last_ClientApplyClubResponse);
}

Task<> ClubModule::CreateClubRequest(Text clubName, Int32 requestLevel, Int32 autoRequestLevel, Int32 iconId,
                                     Int32 bottomIconId, Text location) {
    ClientCreateClubRequest& request = *last_ClientCreateClubRequest;
    request.Name = std::move(clubName);
    request.Logo = iconId;
    request.LogoBg = bottomIconId;
    request.RequireRank = requestLevel;
    request.AutoJoinRank = autoRequestLevel;
    request.Location = std::move(location);
    co_await Ask(last_ClientCreateClubRequest, last_ClientCreateClubResponse);
}

// ---- Club games

Task<ClubGameType> ClubModule::GetClubGameType() {
    co_return (co_await Ask<StartClubGameResponse>(MakeRef<StartClubGameRequest>()))->clubGameType;
}

Task<Ref<ClubSnap>> ClubModule::GetClubPointWeekRankAndLastWeekChampoin() {
    const auto reply =
        co_await Ask<GetClubWeekGamePointRankResponse>(MakeRef<GetClubWeekGamePointRankRequest>());
    // Kept for GetMyClubRank, which returns 0 until a ranking is stored here.
    CurrentWeekRank = reply->Clubs;
    LastWeekChampoinClub = reply->LastWeekChampionClub;
    co_return LastWeekChampoinClub;
}

std::int32_t ClubModule::GetMyClubRank() const {
    if (CurrentWeekRank == nullptr) return 0;
    const auto ranking = CurrentWeekRank->AsSpan();
    const auto isOwn = [&](const auto& club) { return club->uuid == ClubData->uuid; };
    // A club that is not found gives the end of the ranking. Among 10 clubs, index 2 becomes place
    // 3, and a missing club gets place 11.
    return 1 + static_cast<Int32>(std::ranges::find_if(ranking, isOwn) - ranking.begin());
}

}  // namespace Kavra::Client::Modules

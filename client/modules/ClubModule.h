#pragma once

#include <cstdint>
#include <vector>

#include "client/core/EventHandle.h"
#include "client/modules/ClubDetail.h"
#include "client/modules/LocalLogInfo.h"
#include "protocol/data/ClubEnums.schema.h"
#include "tables/sheets/GameDataManager.h"

namespace Kavra::Client::Modules {

// The player's own club, and all other clubs. Changes to the own club arrive as pushes; most requests that
// cause them return nothing.
//
// Most functions about the own club raise NullReferenceException as long as ClubData is null.
class ClubModule : public ServiceModule {
public:
    using Int32 = std::int32_t;
    using Text = Varnis::Text;
    template <class T>
    using Ref = Varnis::Ref<T>;
    template <class T = void>
    using Task = Varnis::Task<T>;
    using ClubSnap = Data::Info::ClubSnap;
    using QuenRoleSnap = Data::Info::QuenRoleSnap;
    using ClubPositions = Data::Info::ClubPositions;
    using Snaps = Varnis::Array<Ref<ClubSnap>>;

    explicit ClubModule(KavraClient& client);

    // Null without a club, and before it was asked for.
    Ref<Data::Info::ClubData> ClubData;
    Ref<ClubDetail> Detail;
    // Who has joined and left since the club was last asked for, or null.
    Ref<LocalLogInfo> ClubLog;

    Varnis::Event<> OnClubStateChanged;
    Varnis::Event<> OnClubScoreChanged;
    // Raised when members or applicants have come or gone, and when a member goes online or offline. The
    // argument, if any, tells who has joined or left.
    EventHandle<Ref<Data::Info::L2C_ClubMemberChangedNotify>> OnClubApplyChanged;

    // ---- The own club

    // Asks the server for the player's club. Null when there is none.
    Task<Ref<ClubDetail>> GetSelfClub();
    Task<bool> IsClubMember(Text uuid);
    Ref<Data::Table::Data::Club> GetClubCurLvTemplate() const;
    // The records of those who are members now. ClubData also keeps records of former ones.
    std::vector<Ref<Data::Info::ClubMemberData>> MemberRecords() const;
    // Null for roles that are no members, and without a club.
    Ref<Data::Info::ClubMemberData> GetClubMemberInfo(const Text& roleid) const;
    // The place by the points of this week, from 1. Members with equal points have the same place.
    Int32 GetMemberRank(const Text& roleid) const;
    // The role on a place by the points of all club games. Places begin at 1; null behind the last one.
    Task<Text> GetClubMemberByGamePointRank(Int32 rank);

    Task<> QuitClubRequest();
    // Only the leader can do this. Returns whether the server has agreed. Unchanged values are not sent, and
    // neither is `notice`: see ModityClubNotice.
    Task<bool> ModifyClubRequest(Text name, Int32 logo, Int32 bg, Text notice, Int32 RequireRank,
                                 Int32 AutoJoinRank, Text location);
    Task<bool> ModityClubNotice(Text notice);
    Task<> RequestServerModifyClubNotice(Int32 opCode, Text noticeValue, Int32 iconId, Int32 bottomIconId,
                                         Int32 joinLevel, Int32 autoJoinLevel);
    // Sends nothing unless the player has a higher position than the other member.
    Task<> RequestServerKickOutClub(Text roleID);
    Task<> AdjustMemberPosition(Text targetID, ClubPositions pos);
    // Null when the server refuses.
    Task<Ref<Varnis::Array<Ref<QuenRoleSnap>>>> ClientGetApplyList();
    Task<Reply<Data::Info::ClientOperateApplyResponse>> RequestServerLookRequestOperateList(
        bool operate, Ref<Varnis::Array<Text>> operateList);

    // ---- All clubs

    Task<Ref<Snaps>> ClientGetClubListRequest(Int32 offset, Int32 count);
    // The clubs of the last list whose number or name contains the text.
    Ref<Snaps> Search(const Text& uuidOrName) const;
    // Looks in the last list, or in a new one if there is none. Null for an unknown club.
    Task<Ref<ClubSnap>> GetClubSnapByClubUid(Text uid);
    Task<Ref<ClubDetail>> ClientGetClubDetail(Text uuid);
    Task<Reply<Data::Info::ClientApplyClubResponse>> RequestServerJoinClub(Text uuid);
    Task<> CreateClubRequest(Text clubName, Int32 requestLevel, Int32 autoRequestLevel, Int32 iconId,
                             Int32 bottomIconId, Text location);

    // ---- Club games

    Task<Data::Info::ClubGameType> GetClubGameType();
    // Returns the champion of the last week, or null, and fills the two fields below.
    Task<Ref<ClubSnap>> GetClubPointWeekRankAndLastWeekChampoin();
    Ref<Varnis::ArrayList<Ref<ClubSnap>>> CurrentWeekRank;
    Ref<ClubSnap> LastWeekChampoinClub;
    // The place of the own club in CurrentWeekRank. When the club is not in there, the place behind the last
    // one; 0 before the ranking has arrived.
    Int32 GetMyClubRank() const;

    // ---- What was last sent and answered

    Ref<Data::Info::ClientGetClubDetailRequest> last_ClientGetClubDetailRequest =
        Varnis::MakeRef<Data::Info::ClientGetClubDetailRequest>();
    Ref<Data::Info::ClientGetClubDetailResponse> last_ClientGetClubDetailResponse;
    Ref<Data::Info::ClientQueryClubListRequest> last_ClientQueryClubListRequest =
        Varnis::MakeRef<Data::Info::ClientQueryClubListRequest>();
    Ref<Data::Info::ClientQueryClubListResponse> last_ClientQueryClubListResponse;
    Ref<Data::Info::ClientChangeAllianceInfoRequest> last_ClientChangeAllianceInfoRequest =
        Varnis::MakeRef<Data::Info::ClientChangeAllianceInfoRequest>();
    Ref<Data::Info::ClientChangeAllianceInfoResponse> last_ClientChangeAllianceInfoResponse;
    Ref<Data::Info::ClientApplyClubRequest> last_ClientApplyClubRequest =
        Varnis::MakeRef<Data::Info::ClientApplyClubRequest>();
    Ref<Data::Info::ClientApplyClubResponse> last_ClientApplyClubResponse;
    Ref<Data::Info::ClientCreateClubRequest> last_ClientCreateClubRequest =
        Varnis::MakeRef<Data::Info::ClientCreateClubRequest>();
    Ref<Data::Info::ClientCreateClubResponse> last_ClientCreateClubResponse;
    Ref<Data::Info::ClientKickMemberRequest> last_ClientKickMemberRequest =
        Varnis::MakeRef<Data::Info::ClientKickMemberRequest>();
    Ref<Data::Info::ClientKickMemberResponse> last_ClientKickMemberResponse;
    Ref<Data::Info::ClientOperateApplyRequest> last_ClientOperateApplyRequest =
        Varnis::MakeRef<Data::Info::ClientOperateApplyRequest>();
    Ref<Data::Info::ClientOperateApplyResponse> last_ClientOperateApplyResponse;
    Ref<Data::Info::ClientQuitClubRequest> last_ClientQuitClubRequest =
        Varnis::MakeRef<Data::Info::ClientQuitClubRequest>();
    Ref<Data::Info::ClientQuitClubResponse> last_ClientQuitClubResponse;
    Ref<Data::Info::ClientGetApplyListRequest> last_ClientGetApplyListRequest =
        Varnis::MakeRef<Data::Info::ClientGetApplyListRequest>();
    Ref<Data::Info::ClientGetApplyListResponse> last_ClientGetApplyListResponse;
    Ref<Data::Info::ClientModifyClubDataRequest> last_ClientModifyClubDataRequest =
        Varnis::MakeRef<Data::Info::ClientModifyClubDataRequest>();
    Ref<Data::Info::ClientModifyClubDataResponse> last_ClientModifyClubDataResponse;
    Ref<Data::Info::ClientAdjustClubPositionsRequest> last_ClientAdjustClubPositionRequest =
        Varnis::MakeRef<Data::Info::ClientAdjustClubPositionsRequest>();
    Ref<Data::Info::ClientAdjustClubPositionsResponse> last_ClientAdjustClubPositionsResponse;

protected:
    void Disposing() override;

private:
    void OnClubChangeNotify(const Ref<Data::Info::L2C_ClubChangeNotify>& push);
    void OnClubApplyNotify();
    void OnMemberChangedNotify(const Ref<Data::Info::L2C_ClubMemberChangedNotify>& push);
    void OnClubOrMemberScoreChangedNotify(const Ref<Data::Info::ServerClubScoreNotify>& push);
    void OnClubMemberStateChangeNotify(const Ref<Data::Info::S2C_MemberStateChangeNotify>& push);

    void BeginLog(const Text& clubUuid);
    void FireApplyChanged() { static_cast<void>(OnClubApplyChanged.InvokeAsync()); }
};

}  // namespace Kavra::Client::Modules

#pragma once

#include <cstdint>
#include <vector>

#include "client/core/EventHandle.h"
#include "client/modules/ClubDetail.h"
#include "client/modules/LocalLogInfo.h"
#include "protocol/data/ClubEnums.schema.h"
#include "tables/sheets/GameDataManager.h"

namespace Kavra::Client::Modules {

// The player's club, and all others. Changes reach the own club by what the server pushes; the requests that
// cause them tell nothing, unless they say so.
//
// What asks about the own club is an error as long as there is none here.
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
    // Who came and went since the club was last asked for, or null.
    Ref<LocalLogInfo> ClubLog;

    Varnis::Event<> OnClubStateChanged;
    Varnis::Event<> OnClubScoreChanged;
    // Members or applicants have changed. With an argument, who has come or gone.
    EventHandle<Ref<Data::Info::L2C_ClubMemberChangedNotify>> OnClubApplyChanged;

    // ---- The own club

    // Null when there is none.
    Task<Ref<ClubDetail>> GetSelfClub();
    Task<bool> IsClubMember(Text uuid);
    Ref<Data::Table::Data::Club> GetClubCurLvTemplate() const;
    // Of those who are in it. Whoever has left keeps a record in the data, which no longer counts.
    std::vector<Ref<Data::Info::ClubMemberData>> MemberRecords() const;
    // Null for who is not in it, and without a club.
    Ref<Data::Info::ClubMemberData> GetClubMemberInfo(const Text& roleid) const;
    // By the points of the week. Who has as many is on the same place.
    Int32 GetMemberRank(const Text& roleid) const;
    // Who has the place by the points of all club games, from 1; null behind the last one.
    Task<Text> GetClubMemberByGamePointRank(Int32 rank);

    Task<> QuitClubRequest();
    // Only the leader can, and the server says whether he did. What stays as it is, is not sent.
    Task<bool> ModifyClubRequest(Text name, Int32 logo, Int32 bg, Text notice, Int32 RequireRank,
                                 Int32 AutoJoinRank, Text location);
    Task<bool> ModityClubNotice(Text notice);
    Task<> RequestServerModifyClubNotice(Int32 opCode, Text noticeValue, Int32 iconId, Int32 bottomIconId,
                                         Int32 joinLevel, Int32 autoJoinLevel);
    // Nothing is sent when the player's position is not above the other's.
    Task<> RequestServerKickOutClub(Text roleID);
    Task<> AdjustMemberPosition(Text targetID, ClubPositions pos);
    // Null when the server does not tell.
    Task<Ref<Varnis::Array<Ref<QuenRoleSnap>>>> ClientGetApplyList();
    Task<Reply<Data::Info::ClientOperateApplyResponse>> RequestServerLookRequestOperateList(
        bool operate, Ref<Varnis::Array<Text>> operateList);

    // ---- All clubs

    Task<Ref<Snaps>> ClientGetClubListRequest(Int32 offset, Int32 count);
    // Those of the last list whose number or name contains the text.
    Ref<Snaps> Search(const Text& uuidOrName) const;
    // In the last list, or in a new one if there is none. Null for an unknown one.
    Task<Ref<ClubSnap>> GetClubSnapByClubUid(Text uid);
    Task<Ref<ClubDetail>> ClientGetClubDetail(Text uuid);
    Task<Reply<Data::Info::ClientApplyClubResponse>> RequestServerJoinClub(Text uuid);
    Task<> CreateClubRequest(Text clubName, Int32 requestLevel, Int32 autoRequestLevel, Int32 iconId,
                             Int32 bottomIconId, Text location);

    // ---- Club games

    Task<Data::Info::ClubGameType> GetClubGameType();
    // Gives the champion of the last week, or null, and fills both of these.
    Task<Ref<ClubSnap>> GetClubPointWeekRankAndLastWeekChampoin();
    Ref<Varnis::ArrayList<Ref<ClubSnap>>> CurrentWeekRank;
    Ref<ClubSnap> LastWeekChampoinClub;
    // The one behind the last when it is not in the ranking; 0 before that has come.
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
    Ref<Data::Info::ClientCreateClubRequest> last_ClientCreateClubRequest =
        Varnis::MakeRef<Data::Info::ClientCreateClubRequest>();
    Ref<Data::Info::ClientCreateClubResponse> last_ClientCreateClubResponse;
    Ref<Data::Info::ClientKickMemberRequest> last_ClientKickMemberRequest =
        Varnis::MakeRef<Data::Info::ClientKickMemberRequest>();
    Ref<Data::Info::ClientKickMemberResponse> last_ClientKickMemberResponse;
    Ref<Data::Info::ClientOperateApplyRequest> last_ClientOperateApplyRequest =
        Varnis::MakeRef<Data::Info::ClientOperateApplyRequest>();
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

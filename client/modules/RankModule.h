#pragma once

#include <cstdint>

#include "client/modules/ServiceModule.h"
#include "framework/core/collections/ArrayND.h"
#include "framework/core/collections/HashMap.h"
#include "protocol/data/GameEnums.schema.h"
#include "protocol/messages/friend/Friends.schema.h"
#include "protocol/messages/rank/Rankings.schema.h"

namespace Kavra::Client::Modules {

// The rankings of all players, and of friends, as the server has sent them last.
class RankModule : public ServiceModule {
public:
    using Int32 = std::int32_t;
    using Text = Varnis::Text;
    template <class T>
    using Ref = Varnis::Ref<T>;
    template <class T = void>
    using Task = Varnis::Task<T>;
    template <class K, class V>
    using Map = Ref<Varnis::HashMap<K, V>>;
    using RankingType = Data::Info::RankingType;
    using Board = Ref<Varnis::Array<Ref<Data::Info::RankPersonInfo>>>;

    using ServiceModule::ServiceModule;

    // By the kind of ranking: those of all players, and those of friends.
    Map<RankingType, Board> RankingList = Varnis::MakeRef<Varnis::HashMap<RankingType, Board>>();
    Map<RankingType, Board> FriendRankingList = Varnis::MakeRef<Varnis::HashMap<RankingType, Board>>();
    // Time trials by the id of the map. Those of friends are under the id plus FriendMapKey.
    Map<Int32, Board> TimeRank = Varnis::MakeRef<Varnis::HashMap<Int32, Board>>();
    Int32 FriendMapKey = 90'000;
    // The last answer for each list, also one that reports a failure.
    Map<Int32, Ref<Data::Info::ClientQueryRankListResponse>> RankListData =
        Varnis::MakeRef<Varnis::HashMap<Int32, Ref<Data::Info::ClientQueryRankListResponse>>>();
    // The player's own score in each list.
    Map<Int32, Int32> Data = Varnis::MakeRef<Varnis::HashMap<Int32, Int32>>();

    // These return the code of the answer.
    Task<Int32> GetRanking(RankingType t);
    // Sorted by score, the highest first.
    Task<Int32> GetFriendRanking(RankingType t);
    Task<Int32> GetTimeRank(Int32 mapId);
    Task<Int32> GetFriendTimeRank(Int32 mapId);
    Task<Int32> SubmitRankingScore(float score);

    Task<> SubmitTimingRaceScore(float score, Int32 mapId);
    // The likes of a role; null when the server refuses.
    Task<Ref<Data::Info::QuenRankInfo>> GetRankInfo(Text roleId);
    Task<bool> RequestPlayerRankingData(Int32 typeId);
    // Asks for the ranking of the course that is selected in the BattleModule.
    Task<> GetLevelRank();
    Task<> GetMyLevelRank();

    Ref<Data::Info::ClientQueryRankListRequest> last_ClientQueryRankListRequest =
        Varnis::MakeRef<Data::Info::ClientQueryRankListRequest>();
    Ref<Data::Info::ClientQueryRankListResponse> last_ClientQueryRankListResponse;
    Ref<Data::Info::ClientQueryRankScoreRequest> last_ClientQueryRankScoreRequest =
        Varnis::MakeRef<Data::Info::ClientQueryRankScoreRequest>();
    Ref<Data::Info::ClientQueryRankScoreResponse> last_ClientQueryRankScoreResponse;
    Ref<Data::Info::CLGetTimeRankReq> last_CLGetTimeRankReq = Varnis::MakeRef<Data::Info::CLGetTimeRankReq>();
    Ref<Data::Info::CLSubTimeScoreReq> last_CLSubTimeScoreReq =
        Varnis::MakeRef<Data::Info::CLSubTimeScoreReq>();
    Ref<Data::Info::CLGetRankingReq> last_CLGetRankingReq = Varnis::MakeRef<Data::Info::CLGetRankingReq>();
    Ref<Data::Info::CLSubmitRankingReq> last_CLSubmitRankingReq =
        Varnis::MakeRef<Data::Info::CLSubmitRankingReq>();
    Ref<Data::Info::CLGetRankInfoReq> last_CLGetRankInfoReq = Varnis::MakeRef<Data::Info::CLGetRankInfoReq>();
    Ref<Data::Info::CLGetFriendRankingReq> last_CLGetFriendRankingReq =
        Varnis::MakeRef<Data::Info::CLGetFriendRankingReq>();
    Ref<Data::Info::CLGetFriendTimeRankReq> last_CLGetFriendTimeRankReq =
        Varnis::MakeRef<Data::Info::CLGetFriendTimeRankReq>();

protected:
    void Disposing() override;
};

}  // namespace Kavra::Client::Modules

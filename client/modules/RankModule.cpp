#include "client/modules/RankModule.h"

#include <algorithm>
#include <functional>
#include <utility>

#include "client/modules/BattleModule.h"
#include "client/modules/CharacterModule.h"
#include "framework/core/collections/ArrayOf.h"

using namespace Varnis;
using namespace Kavra::Data::Info;

namespace Kavra::Client::Modules {

// ---- Boards

Task<std::int32_t> RankModule::GetRanking(RankingType t) {
    last_CLGetRankingReq->RankingType = t;
    const auto reply = co_await Ask<CLGetRankingRsp>(last_CLGetRankingReq);
    if (reply.IsSuccess()) RankingList->Put(t, co_await Client.CharacterModule->WithSnaps(reply->Members));
    co_return reply.Code();
}

Task<std::int32_t> RankModule::GetFriendRanking(RankingType t) {
    last_CLGetFriendRankingReq->RankingType = t;
    const auto reply = co_await Ask<CLGetFriendRankingRsp>(last_CLGetFriendRankingReq);
    if (reply.IsSuccess()) {
        const Board sorted = ArrayOf(*co_await Client.CharacterModule->WithSnaps(reply->Members));
        std::ranges::stable_sort(*sorted, std::greater(), [](const auto& one) { return one->score; });
        FriendRankingList->Put(t, sorted);
    }
    co_return reply.Code();
}

Task<std::int32_t> RankModule::GetTimeRank(Int32 mapId) {
    last_CLGetTimeRankReq->mapId = mapId;
    const auto reply = co_await Ask<CLGetTimeRankRsp>(last_CLGetTimeRankReq);
    if (reply.IsSuccess()) TimeRank->Put(mapId, co_await Client.CharacterModule->WithSnaps(reply->Members));
    co_return reply.Code();
}

Task<std::int32_t> RankModule::GetFriendTimeRank(Int32 mapId) {
    last_CLGetFriendTimeRankReq->mapId = mapId;
    const auto reply = co_await Ask<CLGetFriendTimeRankRsp>(last_CLGetFriendTimeRankReq);
    if (reply.IsSuccess())
        TimeRank->Put(mapId + FriendMapKey, co_await Client.CharacterModule->WithSnaps(reply->Members));
    co_return reply.Code();
}

// ---- Scores

Task<> RankModule::SubmitTimingRaceScore(float score, Int32 mapId) {
    last_CLSubTimeScoreReq->score = score;
    last_CLSubTimeScoreReq->mapId = mapId;
    co_await Ask<CLSubTimeScoreRsp>(last_CLSubTimeScoreReq);
}

// `score` is not sent: the server knows the scores, and only hears that somebody asks.
Task<std::int32_t> RankModule::SubmitRankingScore(float) {
    co_return (co_await Ask<CLSubmitRankingRsp>(last_CLSubmitRankingReq)).Code();
}

Task<Ref<QuenRankInfo>> RankModule::GetRankInfo(Text roleId) {
    last_CLGetRankInfoReq->RoleId = std::move(roleId);
    co_return (co_await Ask<CLGetRankInfoRsp>(last_CLGetRankInfoReq)).Data(&CLGetRankInfoRsp::QuenRankInfo);
}

Task<bool> RankModule::RequestPlayerRankingData(Int32 typeId) {
    last_ClientQueryRankListRequest->rank_id = typeId;
    const auto reply = co_await Ask<ClientQueryRankListResponse>(last_ClientQueryRankListRequest);
    RankListData->Put(typeId, reply);
    co_return reply.IsSuccess();
}

Task<> RankModule::GetLevelRank() {
    last_ClientQueryRankListRequest->rank_id = Client.BattleModule->SelectLevel;
    co_await Ask(last_ClientQueryRankListRequest, last_ClientQueryRankListResponse);
}

Task<> RankModule::GetMyLevelRank() {
    last_ClientQueryRankScoreRequest = MakeRef<ClientQueryRankScoreRequest>();
    const auto reply = co_await Ask<ClientQueryRankScoreResponse>(last_ClientQueryRankScoreRequest);
    if (!reply.IsSuccess()) co_return;
    last_ClientQueryRankScoreResponse = reply;
    for (const Ref<RankScore>& own : *reply->rank_score) Data->Put(own->rank_id, own->score);
}

void RankModule::Disposing() {
    Drop(last_ClientQueryRankListRequest, last_ClientQueryRankListResponse, last_ClientQueryRankScoreRequest,
         last_ClientQueryRankScoreResponse, last_CLGetTimeRankReq, last_CLSubTimeScoreReq,
         last_CLGetRankingReq, last_CLSubmitRankingReq, last_CLGetRankInfoReq, last_CLGetFriendRankingReq,
         last_CLGetFriendTimeRankReq, Data);
}

}  // namespace Kavra::Client::Modules

#include <algorithm>
#include <vector>

#include "framework/core/collections/ArrayOf.h"
#include "gate/server/Boards.h"
#include "gate/server/Friends.h"
#include "gate/server/Services.h"
#include "protocol/messages/race/Seasons.schema.h"

using namespace Varnis;
using namespace Kavra::Data::Info;

namespace Gate::Server {

namespace {

constexpr std::size_t kPlaces = 100;

std::size_t PlacesOf(const Lobby& lobby, RankingType type) {
    const auto row = lobby.Tables().GetRankTemplate(static_cast<std::int32_t>(type));
    return row == nullptr ? kPlaces : static_cast<std::size_t>(row->LeaderboardDisplay);
}

// In the order of all players, so that equals stand in every list alike.
std::vector<Player*> WithFriends(const Player& player) {
    const std::vector<Player*> friends = Friends::Of(player);
    std::vector<Player*> all = player.Lobby().Players.All();
    std::erase_if(all, [&](Player* one) { return one != &player && std::ranges::count(friends, one) == 0; });
    return all;
}

// ---- By type

std::int32_t GetBoard(Player& player, const CLGetRankingReq& request, CLGetRankingRsp& answer) {
    const Lobby& lobby = player.Lobby();
    const Boards::Score score = Boards::ByType(lobby, request.RankingType);
    if (!score) return answer.CODE_ERROR;
    answer.Members = Boards::Make(lobby.Players.All(), score, PlacesOf(lobby, request.RankingType));
    return OK;
}

std::int32_t GetFriendBoard(Player& player, const CLGetFriendRankingReq& request,
                            CLGetFriendRankingRsp& answer) {
    const Boards::Score score = Boards::ByType(player.Lobby(), request.RankingType);
    if (!score) return answer.CODE_ERROR;
    answer.Members = Boards::Make(WithFriends(player), score, kPlaces);
    return OK;
}

// The server knows all scores already.
std::int32_t TakeScore(Player&, const CLSubmitRankingReq&, CLSubmitRankingRsp&) {
    return OK;
}

// ---- Of time trials

std::int32_t GetTimes(Player& player, const CLGetTimeRankReq& request, CLGetTimeRankRsp& answer) {
    answer.Members = Boards::Make(player.Lobby().Players.All(), Boards::ByTime(request.mapId), kPlaces);
    return OK;
}

std::int32_t GetFriendTimes(Player& player, const CLGetFriendTimeRankReq& request,
                            CLGetFriendTimeRankRsp& answer) {
    answer.Members = Boards::Make(WithFriends(player), Boards::ByTime(request.mapId), kPlaces);
    return OK;
}

// The server has measured the time itself.
std::int32_t TakeTime(Player&, const CLSubTimeScoreReq&, CLSubTimeScoreRsp&) {
    return OK;
}

// ---- By number: a type of board, or a map

std::int32_t GetList(Player& player, const ClientQueryRankListRequest& request,
                     ClientQueryRankListResponse& answer) {
    const Lobby& lobby = player.Lobby();
    answer.rank_id = request.rank_id;
    const auto type = static_cast<RankingType>(request.rank_id);
    const bool isMap = lobby.Tables().GetMapTemplate(request.rank_id) != nullptr;
    const Boards::Score score = isMap ? Boards::ByTime(request.rank_id) : Boards::ByType(lobby, type);
    if (!score) return answer.CODE_ERROR;
    answer.person_rank = Boards::Make(lobby.Players.All(), score, isMap ? kPlaces : PlacesOf(lobby, type));
    answer.role_score = score.Of(player);
    for (const Ref<RankPersonInfo>& row : *answer.person_rank)
        if (row->member->role_id == player.Id()) answer.role_order = row->order;
    return OK;
}

// Answers with the player's best times, by the map.
std::int32_t GetScores(Player& player, const ClientQueryRankScoreRequest&,
                       ClientQueryRankScoreResponse& answer) {
    std::vector<Ref<RankScore>> scores;
    for (const auto& [map, time] :
         *player.Get<Kavra::Data::Proto::QuenRaceInfo>().TimeTrial->TimeTrialResult) {
        scores.push_back(MakeRef<RankScore>());
        scores.back()->rank_id = map;
        scores.back()->score = static_cast<std::int32_t>(time);
    }
    answer.rank_score = ArrayOf(scores);
    return OK;
}

}  // namespace

void AddRankings(Services& services) {
    services.Handle(GetBoard);
    services.Handle(GetFriendBoard);
    services.Handle(TakeScore);
    services.Handle(GetTimes);
    services.Handle(GetFriendTimes);
    services.Handle(TakeTime);
    services.Handle(GetList);
    services.Handle(GetScores);
}

}  // namespace Gate::Server

#include "gate/server/Boards.h"

#include <algorithm>
#include <utility>

#include "framework/core/collections/ArrayOf.h"
#include "gate/server/Flags.h"
#include "gate/server/Lobby.h"
#include "protocol/messages/friend/Friends.schema.h"
#include "protocol/messages/race/Seasons.schema.h"
#include "protocol/messages/role/Progress.schema.h"

using namespace Varnis;
using namespace Kavra::Data::Info;
using Kavra::Data::Proto::QuenRaceInfo;

namespace Gate::Server::Boards {

namespace {

std::int64_t LikesOfWeek(const Player& player) {
    const auto& likes = player.Look<QuenRankInfo>();
    return ServerClock::WeekOf(likes.LikeWeekTime) == player.Lobby().Clock.Week() ? likes.LikeWeek : 0;
}

Ref<RankPersonInfo> RowOf(const Player& player, std::int64_t score, int order) {
    const QuenRoleInfo& role = *player.Role;
    auto row = MakeRef<RankPersonInfo>();
    row->roleSnap = player.Snap();
    row->roleSnap->account_uuid = nullptr;
    row->member = MakeRef<RankPersonItem>();
    row->member->role_id = role.uuid;
    row->member->player_id = role.digitID;
    row->member->role_name = role.name;
    row->member->icon_id = role.iconId;
    row->member->frame_id = role.iconFrameId;
    row->member->role_sex = static_cast<std::int32_t>(role.sex);
    row->score = score;
    row->order = order;
    return row;
}

}  // namespace

Score ByType(const Lobby& lobby, RankingType type) {
    switch (type) {
        case RankingType::Segment:
            return {[](const Player& player) { return player.Look<QuenRaceInfo>().segmentScore; }};
        case RankingType::Level:
            return {[](const Player& player) { return player.Role->exp; }};
        case RankingType::Achieve:
            return {[](const Player& player) { return player.Look<AchievementData>().AchievePoint; }};
        case RankingType::Like:
            return {[](const Player& player) { return player.Look<QuenRankInfo>().Like; }};
        case RankingType::LikeWeek:
            return {LikesOfWeek};
        default:
            break;
    }
    // All other types begin with the id of a cup. Their last digit tells the period.
    const auto cup = lobby.Tables().PrixGameTemplates.Get(static_cast<std::int32_t>(type) / 10);
    return cup == nullptr ? Score() : ByCup(*cup);
}

Score ByTime(std::int32_t mapId) {
    return {[mapId](const Player& player) {
                return player.Look<QuenRaceInfo>().TimeTrial->TimeTrialResult->Get(mapId);
            },
            true};
}

Score ByCup(const Kavra::Data::Table::Data::PrixGame& cup) {
    return {[flag = cup.pointsFlag](const Player& player) { return Flags::Get(player, flag); }};
}

Rows Make(const std::vector<Player*>& players, const Score& score, std::size_t places) {
    std::vector<std::pair<std::int64_t, const Player*>> scores;
    for (const Player* const player : players)
        if (const std::int64_t own = score.Of(*player); own != 0) scores.emplace_back(own, player);
    std::ranges::stable_sort(scores, [&](const auto& a, const auto& b) {
        return score.IsLowBest ? a.first < b.first : a.first > b.first;
    });
    if (scores.size() > places) scores.resize(places);
    std::vector<Ref<RankPersonInfo>> rows;
    for (const auto& [own, player] : scores)
        rows.push_back(RowOf(*player, own, static_cast<int>(rows.size()) + 1));
    return ArrayOf(rows);
}

}  // namespace Gate::Server::Boards

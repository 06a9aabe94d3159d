#include <algorithm>
#include <cstdint>
#include <utility>

#include "gate/server/Clubs.h"
#include "gate/server/Flags.h"
#include "gate/server/Mails.h"
#include "gate/server/News.h"
#include "gate/server/Services.h"
#include "tables/sheets/KnownNumbers.h"

using namespace Varnis;
using namespace Kavra::Data::Info;
using Kavra::Data::ItemSourceEnum;

namespace Gate::Server {

namespace {

constexpr std::size_t kMostRanked = 100;

// ---- Points. All stars count for the club and its level, and also for the week, unless they come by letter:
// most of those belong to a week that is over. Those of races make the ranking.

void CountStars(Player& player, const GoodsGained& news) {
    const bool isRace = news.Source == ItemSourceEnum::GAME_REWARD;
    const bool isOfThisWeek = news.Source != ItemSourceEnum::EMAIL;
    const auto stars = static_cast<std::uint32_t>(news.Gained.Count(Kavra::Data::Items::kClubBadges));
    const auto club = Clubs::Of(player);
    if (stars == 0 || club == nullptr) return;
    const Lobby& lobby = player.Lobby();
    ClubData& data = *club->Data;
    ClubMemberData& member = *Clubs::MemberOf(*club, player.Id());
    for (std::uint32_t* const sum : {&data.TotalScore, &member.TotalScore}) *sum += stars;
    if (isOfThisWeek)
        for (std::uint32_t* const sum : {&data.WeekScore, &member.WeekScore}) *sum += stars;
    data.Level = lobby.Tables().GetLevelByScore(data.TotalScore);
    if (isRace) {
        for (std::uint32_t* const sum :
             {&data.TotalGamePoints, &data.WeekGamePoints, &member.TotalGamePoint, &member.WeekGamePoint})
            *sum += stars;
        ++member.WeekGameCount;
    }
    Clubs::TellPoints(lobby, *club, member);
    for (const Text& roleId : *data.Member)
        Flags::Set(*lobby.Players.Find(roleId), "wCount_clubStars",
                   static_cast<std::int32_t>(data.WeekScore));
}

// ---- Weeks

using Ranking = std::vector<Ref<KeptClub>>;

// The clubs with points, those with the most first. Among equals, the one that was founded first wins.
Ranking RankBy(const Lobby& lobby, std::uint32_t ClubData::*points) {
    Ranking ranking = Clubs::All(lobby);
    const auto pointsOf = [&](const Ref<KeptClub>& club) { return (*club->Data).*points; };
    std::erase_if(ranking, [&](const auto& club) { return pointsOf(club) == 0; });
    std::ranges::sort(ranking, {}, [&](const auto& club) {
        return std::pair(-std::int64_t{pointsOf(club)}, club->Data->DigitID);
    });
    return ranking;
}

void Reward(const Lobby& lobby) {
    std::int32_t place = 0;
    for (const Ref<KeptClub>& club : RankBy(lobby, &ClubData::WeekGamePoints)) {
        const auto row = lobby.Tables().GetConfigByRank(++place);
        if (row == nullptr) return;
        for (const Text& roleId : *club->Data->Member)
            Mails::Send(*lobby.Players.Find(roleId), Kavra::Data::Letters::kClubWeek, Goods(row->Reward),
                        {club->Data->WeekGamePoints, place});
    }
}

// Ends the last week, if nobody has done so. Nobody may be in the game when a week ends, so the first player
// who enters later does it.
void CloseWeek(const Lobby& lobby) {
    auto& book = lobby.Players.Get<ClubBook>();
    const std::int64_t ended = std::exchange(book.Week, lobby.Clock.Week());
    // 0 in a new lobby, and where the file has lost it. The points then count for this week.
    if (ended == book.Week || ended == 0) return;
    Reward(lobby);
    const auto end = [&](std::uint32_t& week, std::uint32_t& lastWeek) {
        lastWeek = ended == book.Week - 1 ? week : 0;
        week = 0;
    };
    for (const Ref<KeptClub>& club : Clubs::All(lobby)) {
        Clubs::Touch(lobby, *club);
        ClubData& data = *club->Data;
        end(data.WeekScore, data.LastWeekScore);
        end(data.WeekGamePoints, data.LastWeekGamePoints);
        data.NoticeChangeNum = 0;
        for (const Ref<ClubMemberData>& member : data.MemberData->Values()) {
            end(member->WeekScore, member->LastWeekScore);
            end(member->WeekGamePoint, member->LastWeekGamePoint);
            member->WeekGameCount = 0;
        }
        Clubs::TellAll(lobby, *club);
    }
}

std::int32_t GetRanking(Player& player, const GetClubWeekGamePointRankRequest&,
                        GetClubWeekGamePointRankResponse& answer) {
    const Lobby& lobby = player.Lobby();
    const Ranking lastWeek = RankBy(lobby, &ClubData::LastWeekGamePoints);
    if (!lastWeek.empty()) answer.LastWeekChampionClub = Clubs::SumUp(lobby, *lastWeek.front());
    Ranking ranking = RankBy(lobby, &ClubData::WeekGamePoints);
    ranking.resize(std::min(ranking.size(), kMostRanked));
    answer.Clubs = MakeRef<ArrayList<Ref<ClubSnap>>>();
    for (const Ref<KeptClub>& club : ranking) answer.Clubs->Add(Clubs::SumUp(lobby, *club));
    return OK;
}

// ---- The game of the day

// Finds the first game that is open today and that the player has not used up; otherwise the first open one.
std::int32_t GetGame(Player& player, const StartClubGameRequest&, StartClubGameResponse& answer) {
    const Lobby& lobby = player.Lobby();
    std::int32_t game = 0;
    for (const auto& row : lobby.Tables().QuenClubMatchTemplate.Values()) {
        if (std::ranges::count(*row->OpenDate, lobby.Clock.Weekday()) == 0) continue;
        const bool isLeft = Flags::Get(player, row->Flag) < row->Opportunity;
        if (game == 0 || isLeft) game = row->Id;
        if (isLeft) break;
    }
    answer.clubGameType = static_cast<ClubGameType>(game);
    return game == 0 ? answer.CODE_ERROR : OK;
}

// Null for modes that are no games of clubs.
Ref<Kavra::Data::Table::Data::QuenClubMatch> RowOf(const Player& player, GameMode mode) {
    const auto game = mode == GameMode::CLUB          ? ClubGameType::normalMode
                      : mode == GameMode::CLUBCURLING ? ClubGameType::oneturnMode
                                                      : ClubGameType();
    return player.Lobby().Tables().QuenClubMatchTemplate.Get(static_cast<std::int32_t>(game));
}

// Games of clubs are for members, a few times a day.
void CheckMatch(Player& player, const MatchWanted& news) {
    const auto row = RowOf(player, news.GameMode);
    if (row == nullptr) return;
    const bool isMember = Clubs::Of(player) != nullptr;
    if (isMember && Flags::Get(player, row->Flag) < row->Opportunity) return;
    news.Refusal =
        isMember ? KavraResponse::CODE_ERROR_GameCountNotEnough : KavraResponse::CODE_ERROR_ClubNotFind;
}

void CountGame(Player& player, const RaceBegan& news) {
    if (const auto row = RowOf(player, news.GameMode)) Flags::Add(player, row->Flag, 1);
}

}  // namespace

void AddClubGames(Services& services) {
    services.Handle(GetRanking);
    services.Handle(GetGame);
    Lobby& lobby = services.Lobby;
    lobby.On<GoodsGained>().Add(CountStars);
    lobby.On<MatchWanted>().Add(CheckMatch);
    lobby.On<RaceBegan>().Add(CountGame);
    lobby.On<EnteredGame>().Add([](Player& player, const EnteredGame&) { CloseWeek(player.Lobby()); });
    lobby.On<DayBegan>().Add([](Player& player, const DayBegan&) { CloseWeek(player.Lobby()); });
}

}  // namespace Gate::Server

#include <algorithm>
#include <exception>
#include <vector>

#include "framework/core/collections/ArrayOf.h"
#include "framework/core/util/NumberText.h"
#include "gate/server/Boards.h"
#include "gate/server/Cups.schema.h"
#include "gate/server/Flags.h"
#include "gate/server/Mails.h"
#include "gate/server/News.h"
#include "gate/server/Services.h"
#include "protocol/messages/race/GrandPrix.schema.h"
#include "protocol/messages/race/Seasons.schema.h"
#include "tables/sheets/GrandPrix.h"

using namespace Varnis;
using namespace Kavra::Data::Entry;
using namespace Kavra::Data::Proto;
using Kavra::Data::EntryOf;
using Kavra::Data::GameDataManager;
using Kavra::Data::IsGrandPrix;
using Kavra::Data::ItemSourceEnum;
using Kavra::Data::Info::GameMode;
using PrixGame = Kavra::Data::Table::Data::PrixGame;

namespace Gate::Server {

namespace {

constexpr std::size_t kPlaces = 50;

// ---- When a cup is open. Its hours are in UTC, and its days in UTC+8.

bool IsOpenAt(const Text& hours, TimeSpan time) {
    const std::string_view text = hours.View();
    if (text == "-1") return true;
    const std::size_t line = text.find('-');
    DateTime from, to;
    if (line == text.npos || !DateTime::TryParse(text.substr(0, line), from) ||
        !DateTime::TryParse(text.substr(line + 1), to))
        return false;
    const bool hasBegun = time >= from.TimeOfDay(), isOver = time >= to.TimeOfDay();
    // Hours of the morning in UTC+8 can begin before midnight in UTC, and end after it.
    return from <= to ? hasBegun && !isOver : hasBegun || !isOver;
}

bool IsOpen(const Lobby& lobby, const PrixGame& cup) {
    const ServerClock& clock = lobby.Clock;
    std::int64_t begin = 0, end = 0;
    TryParseNumber(cup.PrixStartTime, begin);
    TryParseNumber(cup.PrixEndTime, end);
    return begin <= clock.Seconds() && clock.Seconds() < end &&
           std::ranges::count(*cup.OpenDate, clock.Weekday()) > 0 &&
           IsOpenAt(cup.OpenTime, clock.Now().TimeOfDay());
}

// ---- Entries

// Below 0 when there is no limit.
std::int32_t TriesLeft(const Player& player, const PrixGame& cup) {
    return cup.Opportunity < 0 ? cup.Opportunity : cup.Opportunity - Flags::Get(player, cup.OpportunityFlag);
}

// True for players who race in the cup now, and for those with points, until its winners are paid.
bool IsIn(const Player& player, const PrixGame& cup) {
    return Flags::Get(player, EntryOf(cup)) == kRacing || Flags::Get(player, cup.pointsFlag) != 0;
}

std::int32_t Enter(Player& player, const ClientApplyPrixGameInfoRequest& request,
                   ClientApplyPrixGameInfoResponse& answer) {
    const Lobby& lobby = player.Lobby();
    const auto cup = lobby.Tables().PrixGameTemplates.Get(request.Id);
    if (cup == nullptr) return answer.CODE_ERROR;
    if (!IsOpen(lobby, *cup)) return answer.CODE_ERROR_OPEN_ACTIVITY;
    // A paid entry stays valid until a race begins, also when nobody was found to race with.
    if (Flags::Get(player, EntryOf(*cup)) == kPaid) return OK;
    if (TriesLeft(player, *cup) == 0) return answer.CODE_ERROR_GameCountNotEnough;
    if (!Bags::Take(player, Goods(cup->Ticket, cup->Number), ItemSourceEnum::ApplyPrixGame))
        return answer.CODE_ERROR_ItemNotEnough;
    Flags::Add(player, cup->OpportunityFlag, 1);
    Flags::Set(player, EntryOf(*cup), kPaid);
    return OK;
}

// ---- Races

void CheckEntry(Player& player, const MatchWanted& news) {
    const auto cup = CupOf(player.Lobby().Tables(), news.TeamTemplate);
    if (cup == nullptr && !IsGrandPrix(news.GameMode)) return;
    if (cup == nullptr || !IsGrandPrix(news.GameMode) || Flags::Get(player, EntryOf(*cup)) != kPaid)
        news.Refusal = Protocol::Response::CODE_ERROR;
}

Ref<PrixGame> CupOf(const Player& player, const RaceBegan& race) {
    return IsGrandPrix(race.GameMode) ? Kavra::Data::CupOf(player.Lobby().Tables(), race.TeamTemplate)
                                      : nullptr;
}

void Begin(Player& player, const RaceBegan& race) {
    const auto cup = CupOf(player, race);
    if (cup == nullptr) return;
    const std::string entry = EntryOf(*cup);
    Flags::Set(player, entry, Flags::Get(player, entry) == kPaid ? kRacing : kNone);
}

// The entry stays valid for who has not left by his own will.
void Miss(Player& player, const RaceMissed& news) {
    const auto cup = CupOf(player, news.Race);
    if (cup == nullptr || Flags::Get(player, EntryOf(*cup)) != kRacing) return;
    Flags::Set(player, EntryOf(*cup), news.IsExcused ? kPaid : kNone);
}

// Gives points for the board, and a letter with the reward.
void End(Player& player, const RaceOver& news) {
    const Lobby& lobby = player.Lobby();
    const auto cup = CupOf(player, news.Race);
    if (cup == nullptr || Flags::Get(player, EntryOf(*cup)) != kRacing) return;
    Flags::Set(player, EntryOf(*cup), kNone);
    const auto reward = lobby.Tables().GetPrixSigngleRewards(cup->Id, news.Rank);
    if (reward == nullptr) return;
    Flags::Add(player, cup->pointsFlag, reward->GainPoint);
    Mails::Send(player, reward->MailID, Goods(reward->Reward),
                {Value(lobby.Lang(player, cup->Des)), Value(news.Rank)});
}

// No race goes on when the server starts. Whoever was in one when the last server was killed, may race anew.
void ReturnEntries(const Lobby& lobby) {
    for (Player* const player : lobby.Players.All()) {
        // What is wrong with one player must not keep the others out.
        try {
            for (const auto& cup : lobby.Tables().PrixGameTemplates.Values())
                if (Flags::Get(*player, EntryOf(*cup)) == kRacing) Flags::Set(*player, EntryOf(*cup), kPaid);
        } catch (const std::exception&) {
            LogFailure(std::current_exception());
        }
    }
}

// ---- The boards, and what the first ones get when a day, a week or a month is over

std::int64_t PeriodOf(const ServerClock& clock, const PrixGame& cup) {
    using Kavra::Data::Table::Data::PrixSettleType;
    switch (static_cast<PrixSettleType>((*cup.Settle)[0])) {
        case PrixSettleType::week:
            return clock.Week();
        case PrixSettleType::month:
            return clock.Here().Year() * 12 + clock.Here().Month();
        default:
            return clock.Day();
    }
}

void PayWinners(Lobby& lobby, const PrixGame& cup) {
    const auto board = Boards::Make(lobby.Players.All(), Boards::ByCup(cup), kPlaces);
    for (const auto& row : *board) {
        Player& winner = *lobby.Players.Find(row->member->role_id);
        for (const auto& reward : lobby.Tables().GetPrixRewards(cup.Id, row->order))
            Mails::Send(winner, reward->MailID, Goods(reward->Reward),
                        {Value(lobby.Lang(winner, cup.Des)), Value(row->order)});
    }
    for (Player* const player : lobby.Players.All())
        if (Flags::Get(*player, cup.pointsFlag) != 0) Flags::Set(*player, cup.pointsFlag, 0);
}

// Pays the winners of periods that are over. The first player who enters afterwards brings it about, so that
// nothing is lost when the server was off at that time.
void Settle(Player& player) {
    Lobby& lobby = player.Lobby();
    auto& last = *lobby.Players.Get<CupPeriods>().Last;
    for (const auto& cup : lobby.Tables().PrixGameTemplates.Values()) {
        const std::int64_t period = PeriodOf(lobby.Clock, *cup);
        if (last.Get(cup->Id) == period) continue;
        last.Put(cup->Id, period);
        PayWinners(lobby, *cup);
    }
}

// See Lobby::WasAhead.
void EndLaterPeriods(const Lobby& lobby) {
    auto& last = *lobby.Players.Get<CupPeriods>().Last;
    for (const auto& cup : lobby.Tables().PrixGameTemplates.Values())
        last.Put(cup->Id, std::min(last.Get(cup->Id), PeriodOf(lobby.Clock, *cup)));
}

std::int32_t GetCups(Player& player, const ClientGetPrixGameInfoRequest&,
                     ClientGetPrixGameInfoResponse& answer) {
    const Lobby& lobby = player.Lobby();
    const std::vector<Player*> all = lobby.Players.All();
    std::vector<Ref<PrixGameInfo>> cups;
    for (const auto& row : lobby.Tables().PrixGameTemplates.Values()) {
        auto cup = MakeRef<PrixGameInfo>();
        cup->TemplateId = row->Id;
        cup->IsOpen = IsOpen(lobby, *row);
        cup->RemainCount = TriesLeft(player, *row);
        // Clients do not enter a cup when no try is left, so a paid entry counts as one.
        if (cup->RemainCount == 0 && Flags::Get(player, EntryOf(*row)) == kPaid) cup->RemainCount = 1;
        cup->AttendNum = static_cast<std::int32_t>(
            std::ranges::count_if(all, [&](const Player* one) { return IsIn(*one, *row); }));
        cup->code = lobby.Tables().GetPrixGameCodeByGameId(row->Id);
        cup->Record = MakeRef<HashMap<std::int32_t, Ref<RecordInfo>>>();
        cups.push_back(cup);
    }
    answer.PrixGameInfo = ArrayOf(cups);
    return OK;
}

std::int32_t GetCupBoard(Player& player, const ClientGetPrixGameRankRequest& request,
                         ClientGetPrixGameRankResponse& answer) {
    const Lobby& lobby = player.Lobby();
    const auto cup = lobby.Tables().PrixGameTemplates.Get(request.Id);
    if (cup == nullptr) return answer.CODE_ERROR;
    answer.Members = Boards::Make(lobby.Players.All(), Boards::ByCup(*cup), kPlaces);
    return OK;
}

// Whether the player can go straight to the finals. That takes points of ranked races, and a ticket.
std::int32_t IsQualified(Player& player, const GetPrixZTCInfoReq&, GetPrixZTCInfoRes& answer) {
    const auto demands = player.Lobby().Tables().GetThroughCar();
    answer.isHaveQualified = demands != nullptr && Bags::Count(player, demands->ItemReq) > 0 &&
                             player.Get<QuenRaceInfo>().segmentScore >= demands->RankReq;
    return OK;
}

}  // namespace

void AddCups(Services& services) {
    if (services.Lobby.WasAhead()) EndLaterPeriods(services.Lobby);
    ReturnEntries(services.Lobby);
    services.Handle(Enter);
    services.Handle(GetCups);
    services.Handle(GetCupBoard);
    services.Handle(IsQualified);
    services.Lobby.On<MatchWanted>().Add(CheckEntry);
    services.Lobby.On<RaceBegan>().Add(Begin);
    services.Lobby.On<RaceMissed>().Add(Miss);
    services.Lobby.On<RaceOver>().Add(End);
    services.Lobby.On<EnteredGame>().Add([](Player& player, const EnteredGame&) { Settle(player); });
    services.Lobby.On<DayBegan>().Add([](Player& player, const DayBegan&) { Settle(player); });
}

}  // namespace Gate::Server

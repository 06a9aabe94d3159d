#include "app/screens/profile/SeasonPage.h"

#include "app/core/GameGlobal.h"
#include "app/core/Log.h"
#include "app/ui/Refusals.h"
#include "app/ui/content/Dates.h"
#include "client/modules/CharacterModule.h"
#include "client/modules/EventConstants.h"
#include "client/modules/RaceModule.h"
#include "framework/uikit/nodes/ComboBox.h"

namespace Quen {

using Kavra::Data::GameDataManager;
using Varnis::Format;
using Varnis::Task;

namespace {

// Not a method, since it runs when the page closes.
Task<> HideRaces(bool isHidden) {
    Refusals::Instance().Forget();
    co_await GameGlobal::CharacterModule()->ChangeHideDataRequest(isHidden);
    Refusals::Instance().Tell();
}

}  // namespace

void SeasonPage::OnAwake() {
    Part("select_season")->On(Kui::Events::Changed).Add([this] { Begin(ShowSeason()); });
    OnTap("againBtn", [this] { return ShowSeason(); });
    OnEvent(Kavra::Client::EventConstants::OnReconnectSuccess, [this] {
        if (!known_.contains(Chosen())) Begin(ShowSeason());
    });
}

Task<> SeasonPage::Refresh() {
    if (std::exchange(knownOf_, Shown()) != Shown()) known_.clear();
    isHidden_ = Role().is_hide_data;
    Part<Kui::Button>("btn_check")->SetSelected(isHidden_);
    SetPage("others", IsOwn() ? "own" : "other");
    SetPage("isHide", !IsOwn() && isHidden_);
    Part("likeCount")->SetText(std::to_string(Shown()->LikeCount));
    seasons_.clear();
    if (ListSeasons()) Begin(ShowSeason());
    // A new season may have begun since the last request.
    co_await Here(GameGlobal::RaceModule()->C2S_GetSeasonId());
    if (ListSeasons()) co_await Here(ShowSeason());
}

void SeasonPage::ShowRole() {
    // The box only follows changes by the server, so a tick that is not stored yet stays.
    const bool isHidden = Role().is_hide_data;
    if (std::exchange(isHidden_, isHidden) != isHidden) Part<Kui::Button>("btn_check")->SetSelected(isHidden);
}

void SeasonPage::OnHide() {
    badge_.SkeloObjDispose();
    const bool isHidden = Part<Kui::Button>("btn_check")->IsSelected();
    const auto& client = GameGlobal::Client();
    if (client && client->GameSession().IsConnected() && IsOwn() && isHidden != isHidden_)
        Begin(HideRaces(isHidden));
}

// ---- Seasons

bool SeasonPage::ListSeasons() {
    const auto& rows = GameDataManager::Instance().SeasonTemplate;
    std::vector<std::int32_t> seasons;
    for (const std::int32_t id : rows.Keys())
        if (id <= GameGlobal::RaceModule()->SeasonRaceId) seasons.push_back(id);
    std::ranges::sort(seasons, std::ranges::greater());
    if (seasons == seasons_) return false;
    std::vector<std::string> names;
    for (const std::int32_t id : seasons) names.push_back(Lang(rows.Get(id)->NameChs));
    seasons_ = std::move(seasons);
    const auto box = Part<Kui::ComboBox>("select_season");
    box->SetEntries(std::move(names));
    box->Choose(0);
    return true;
}

std::int32_t SeasonPage::Chosen() const {
    const int index = Part<Kui::ComboBox>("select_season")->Chosen();
    return index >= 0 ? seasons_.at(static_cast<std::size_t>(index)) : 0;
}

Task<> SeasonPage::ShowSeason() {
    const std::int32_t id = Chosen();
    const auto season = GameDataManager::Instance().SeasonTemplate.Get(id);
    Part("timeTxt")->SetText(season ? Lang("{0}——{1}", DateText(season->StartTime), DateText(season->EndTime))
                                    : "");
    SetPage("state", "waiting");
    const auto known = known_.find(id);
    ShowNumbers(known != known_.end() ? known->second : nullptr);
    if (known != known_.end() || !season) co_return;
    if (!IsOwn() && Role().is_hide_data) {
        // The player hides the results, but the current rank is also on the main page.
        if (id == seasons_.front()) ShowRank(Shown()->CurrentSegment);
        co_return;
    }

    Numbers numbers;
    try {
        numbers =
            co_await Here(GameGlobal::CharacterModule()->MatchDetailInfoRequest(id, Role().account_uuid));
    } catch (const Varnis::Exception& error) {
        Log().Warn("Nobody tells how a season went", error);
    }
    if (numbers) known_[id] = numbers;
    if (id != Chosen()) co_return;
    SetPage("state", numbers ? "there" : "failed");
    ShowNumbers(numbers);
}

// Null shows a dash in place of each number.
void SeasonPage::ShowNumbers(const Numbers& numbers) {
    const auto number = [&](Key key) { return numbers->Get(key); };
    const auto show = [&](const char* part, const auto& text) {
        Part(part)->SetText(numbers ? text() : std::string("-"));
    };
    const auto count = [&](const char* part, Key key) {
        show(part, [&] { return std::to_string(number(key)); });
    };
    // The server sends average places in ten-thousandths.
    const auto place = [&](const char* part, Key key) {
        show(part, [&] { return Format("{0:0.##}", static_cast<float>(number(key)) / 10'000); });
    };
    using enum Kavra::Data::SeasonInfoEnum;
    show("winRate/value", [&] { return Format("{0}%", static_cast<float>(number(winRate)) / 100); });
    place("avgRank/value", avgRank);
    show("forwardDistance/value", [&] {
        const std::int32_t metres = number(forwardDistance);
        return metres < 1000 ? Format("{0}m", metres)
                             : Format("{0:0.##}", static_cast<float>(metres) / 1000) + "km";
    });
    count("speed/count", speedRaceCount);
    place("speed/middle", speedAvgRank);
    count("speed/best", speedRaceChampionCount);
    count("survival/count", survivalRaceCount);
    place("survival/middle", survivalAvgRank);
    count("survival/best", survivalRaceChampionCount);
    count("team/count", teamRaceCount);
    count("team/middle", teamRaceScore);
    count("team/best", teamRaceWinCount);
    if (numbers) return ShowRank(number(segmentScore));
    Part("currentLevel")->SetText("");
    badge_.SkeloObjDispose();
}

void SeasonPage::ShowRank(std::int32_t score) {
    const auto rank = GameDataManager::Instance().GetSegment(score);
    Part("currentLevel")->SetText(Lang(rank->Name));
    Begin(ShowBadge(std::string(rank->SkeloName)));
}

Task<> SeasonPage::ShowBadge(std::string name) {
    badge_.AddTo(Part<Kui::Graph>("TierGraph"));
    co_await Here(badge_.Refresh(std::move(name)));
    badge_.PlayLoop("idle");
}

}  // namespace Quen

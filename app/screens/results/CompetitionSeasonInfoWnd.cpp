#include <numbers>
#include <numeric>

#include "app/core/GameGlobal.h"
#include "app/core/UITag.h"
#include "app/screens/results/RaceRow.h"
#include "app/ui/UIManager.h"
#include "app/ui/Utilities.h"
#include "app/ui/content/Dates.h"
#include "app/ui/content/Rows.h"
#include "base/geometry/numbers/Trigonometry.h"
#include "client/modules/EventConstants.h"
#include "client/modules/RaceModule.h"
#include "framework/core/util/Format.h"

namespace Quen {

using Varnis::Format;
using Varnis::Ref;
using Varnis::Task;
using Race = Ref<Kavra::Data::Proto::SeasonRaceItem>;

namespace {

constexpr std::int32_t kRaces = 10;
constexpr int kPoints = 20;

// Heights of the chart's points, in units: rank 0, rank 16, and rank 32. Between them the height grows
// evenly.
constexpr float kFirst = 715, kSixteenth = 885, kLast = 960;

float HeightOf(std::int32_t rank) {
    const auto place = static_cast<float>(rank);
    return rank < 16 ? kFirst + (kSixteenth - kFirst) * 0.0625F * place
                     : kSixteenth + (kLast - kSixteenth) * 0.0625F * (place - 16);
}

// The player's last races: each of them, their totals, and a chart of the ranks.
class CompetitionSeasonInfoWnd final : public UIBaseWnd {
public:
    void Close() override { CloseForGood(); }

protected:
    void OnAwake() override {
        races_.Begin(Part<Kui::List>("CompetitionSeason/RecordList"), ShowRace);
        LeadTo("CompetitionSeason/backBtn", UITag::RankingRace);
        LeadTo("CompetitionSeason/raceBtn", UITag::RaceMode);
        OnEvent(Kavra::Client::EventConstants::OnReconnectSuccess, [this] {
            if (races_.Data().empty()) Begin(Refresh());
        });
    }
    Task<> Refresh() override {
        const auto module = GameGlobal::RaceModule();
        co_await Here(module->GetLastRace(kRaces));
        if (!module->RaceList) co_return;
        races_.Fill({module->RaceList->begin(), module->RaceList->end()});
        Season()->Controller("hasRaces")->Select(races_.Data().empty() ? "no" : "yes");
        ShowSelf();
        ShowSums();
        ShowPoints();
        DrawLine();
    }

private:
    static void ShowRace(const Race& race, Kui::Component& row) {
        Quen::ShowRace(*race, row);
        row.Child("timeTxt")->SetText(DayText(Utilities::GetTime(race->time)));
        row.Controller("ShowGlod")->Select(race->isChampion);
    }

    // The figure looks over the panels. Its mood is that of the last race.
    void ShowSelf() {
        const Race last = races_.Data().empty() ? nullptr : races_.Data().front();
        ShowOwnFigure(Season()->Child<Kui::Graph>("figure"), !last || last->isWin ? Mood::Glad : Mood::Brave);
    }

    void ShowSums() const {
        const std::vector<Race>& races = races_.Data();
        if (races.empty()) return;
        const auto count = static_cast<std::int64_t>(races.size());
        const auto sum = [&](auto member) {
            return std::accumulate(races.begin(), races.end(), std::int64_t{0},
                                   [&](std::int64_t all, const Race& race) { return all + (*race).*member; });
        };
        using Item = Kavra::Data::Proto::SeasonRaceItem;
        const auto text = [&](const char* field, const std::string& value) {
            Season()->Child(field)->SetText(value);
        };
        text("mk3Txt", std::to_string(sum(&Item::mileage)));
        text("mk0Txt", Format("{0}%", sum(&Item::isWin) * 100 / count));
        text("mk2Txt", Format("{0:F1}", static_cast<float>(sum(&Item::rank)) / static_cast<float>(count)));
        text("mk4Txt", std::to_string(sum(&Item::isChampion)));
    }

    // ---- The chart

    Kui::Ref<Kui::Component> Season() const { return Part<Kui::Component>("CompetitionSeason"); }
    Kui::Ref<Kui::Component> Point(int index) const {
        return Season()->Child<Kui::Component>("star" + std::to_string(index));
    }

    void ShowPoints() const {
        const std::vector<Race>& races = races_.Data();
        for (int i = 0; i < kPoints; ++i) {
            const auto point = Point(i);
            const bool isThere = i < static_cast<int>(races.size());
            point->SetVisible(isThere);
            if (!isThere) continue;
            const Race& race = races[static_cast<std::size_t>(i)];
            point->SetPosition({point->Position().X, HeightOf(race->rank)});
            point->Controller("ShowGlod")->Select(race->isChampion);
        }
    }

    void DrawLine() const {
        constexpr Kui::Vector2 kBegin(18, 10);
        for (int i = 1; i < kPoints; ++i) {
            const auto from = Point(i - 1), to = Point(i);
            const auto line = Season()->Child("line" + std::to_string(i - 1) + "Img");
            line->SetVisible(to->IsVisible());
            if (!to->IsVisible()) continue;
            const Kui::Vector2 way = to->Position() - from->Position();
            line->SetPosition(from->Position() + kBegin);
            line->SetSize({way.Length(), line->Size().Y});
            line->SetRotation(
                static_cast<float>(Varnis::Trigonometry::Atan2(way.Y, way.X) * 180 / std::numbers::pi));
        }
    }

    Rows<Race> races_;
};

}  // namespace

Ref<UIBaseWnd> MakeCompetitionSeasonInfoWnd() {
    return Varnis::MakeRef<CompetitionSeasonInfoWnd>();
}

}  // namespace Quen

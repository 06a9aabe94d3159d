#include "app/screens/profile/RacesPage.h"

#include "app/screens/results/RaceRow.h"
#include "app/ui/content/Dates.h"

namespace Quen {

using Kavra::Data::Proto::SeasonRaceItem;

namespace {

void ShowRow(const SeasonRaceItem& race, Kui::Component& row) {
    constexpr std::int32_t kFirstHalf = 8, kThreeQuarters = 16;
    ShowRace(race, row);
    row.Child("timeTxt")->SetText(MomentText(Utilities::GetTime(race.time)));
    row.Controller("showCrown")->Select(race.rank == 1);
    row.Controller("level")->Select(race.rank > kThreeQuarters ? 2 : race.rank > kFirstHalf ? 1 : 0);
}

}  // namespace

void RacesPage::OnAwake() {
    races_.Begin(Part<Kui::List>("race_list"),
                 [](const auto& race, Kui::Component& row) { ShowRow(*race, row); });
}

Varnis::Task<> RacesPage::Refresh() {
    std::vector<Varnis::Ref<SeasonRaceItem>> races;
    const bool isHidden = !IsOwn() && Role().is_hide_data;
    if (!isHidden && Shown()->RaceList)
        for (const auto& race : *Shown()->RaceList)
            if (race) races.push_back(race);
    SetPage("why", isHidden ? "hidden" : races.empty() ? "nobody" : "nothing");
    races_.Fill(std::move(races));
    co_return;
}

}  // namespace Quen

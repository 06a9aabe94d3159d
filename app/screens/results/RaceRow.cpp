#include "app/screens/results/RaceRow.h"

#include "app/core/Lang.h"
#include "app/core/UITag.h"
#include "app/ui/Utilities.h"
#include "client/modules/RaceModule.h"
#include "tables/sheets/KnownNumbers.h"

namespace Quen {

void ShowRace(const Kavra::Data::Proto::SeasonRaceItem& race, Kui::Component& row) {
    const auto map = Kavra::Data::GameDataManager::Instance().GetMapTemplate(race.mapId);
    const auto time = static_cast<std::int32_t>(race.recordTime);
    row.Child("mapIconLoader")->SetIcon(map ? Utilities::GetItemUrl(UITag::Common, map->RandomPic) : "");
    row.Child("modeTxt")->SetText(Lang(Kavra::Client::Modules::RaceModule::GetModeStr(race)));
    // All who are left on a survival course share a place, unless only one is.
    const bool hasSurvived =
        race.isWin && race.rank > 1 && map && map->MapType == Kavra::Data::MapTypes::kSurvival;
    row.Child("rankTxt")->SetText(hasSurvived ? Lang("坚持到底") : Lang("第{0}名", race.rank));
    row.Child("recordTxt")->SetText(Lang("记录 {0}", Utilities::GetFormatTime(time, false)));
}

}  // namespace Quen

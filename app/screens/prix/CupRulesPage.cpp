#include "app/screens/prix/CupRulesPage.h"

#include "app/ui/Utilities.h"
#include "app/ui/content/Dates.h"
#include "tables/sheets/Calendar.h"
#include "tables/sheets/GrandPrix.h"

namespace Quen {

using Kavra::Data::GameDataManager;
using Kavra::Data::Rows::PrixReward;
using Kavra::Data::Rows::PrixSettleType;
namespace Calendar = Kavra::Data::Calendar;

namespace {

void ShowPrize(const PrixReward& prize, const Kui::Component& cell) {
    const std::string first = std::to_string(prize.Rank1), last = std::to_string(prize.Rank2);
    const std::string places = first == last ? first : first + "-" + last;
    cell.Child("place")->SetText(Lang("第{0}名", places));
    const auto goods = cell.Child<Kui::List>("goods");
    goods->SetCount(prize.Reward->Count());
    for (int i = 0; i < goods->Count(); ++i) {
        const auto& item = (*prize.Reward)[i];
        goods->RowAt(i)->Child("icon")->SetIcon(Utilities::GetItemIconUrl(item->id));
        goods->RowAt(i)->Child("num")->SetText(std::to_string(item->num));
    }
}

// When the prizes for the first places are sent next, as the player's clock shows it.
std::string TellWhen(PrixSettleType ends) {
    std::int64_t day = Calendar::Today() + 1;
    if (ends == PrixSettleType::week)
        day = Calendar::MondayOf(Calendar::WeekOf(Calendar::BeginOf(day - 1)) + 1);
    if (ends == PrixSettleType::month)
        while (Calendar::DateOf(day).Day() != 1) ++day;
    const Varnis::DateTime moment = Utilities::GetTime(Calendar::BeginOf(day));
    const std::string date = DayText(moment), time = moment.ToString("HH:mm");
    switch (ends) {
        case PrixSettleType::week:
            return Lang("{0} {1}，本周的奖品寄到信箱：", date, time);
        case PrixSettleType::month:
            return Lang("{0} {1}，本月的奖品寄到信箱：", date, time);
        default:
            return Lang("每天 {0}，奖品寄到信箱：", time);
    }
}

}  // namespace

void CupRulesPage::OnAwake() {
    prizes_.Begin(Part<Kui::List>("prizes"),
                  [](const auto& prize, Kui::Component& cell) { ShowPrize(*prize, cell); });
}

void CupRulesPage::Open(std::int32_t cup) {
    const GameDataManager& tables = GameDataManager::Instance();
    const auto row = tables.PrixGameTemplates.Get(cup);
    Part("bg")->SetText(Lang(row->Des));
    SetPage("kind", Kavra::Data::KindOfCup(cup) - 1);
    const auto entry = tables.GetItemDetail(row->Ticket);
    Part("picture_1")->SetIcon(Utilities::GetItemIconUrl(entry));
    Part("what_1")->SetText(entry ? Varnis::Format("{0} X{1}", Lang(entry->Name), row->Number) : "");
    Part("when")->SetText(TellWhen(static_cast<PrixSettleType>((*row->Settle)[0])));
    const auto& prizes = tables.PrixRewards.Get(cup);
    prizes_.Fill({prizes.begin(), prizes.end()});
    Show();
}

}  // namespace Quen

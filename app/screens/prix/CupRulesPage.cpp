#include "app/screens/prix/CupRulesPage.h"

#include <algorithm>

#include "app/ui/Utilities.h"
#include "tables/sheets/GrandPrix.h"

namespace Quen {

using Kavra::Data::GameDataManager;
using Kavra::Data::Rows::PrixReward;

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
    SetPage(
        "ends",
        std::max((*row->Settle)[0] - static_cast<std::int32_t>(Kavra::Data::Rows::PrixSettleType::day), 0));
    const auto& prizes = tables.PrixRewards.Get(cup);
    prizes_.Fill({prizes.begin(), prizes.end()});
    Show();
}

}  // namespace Quen

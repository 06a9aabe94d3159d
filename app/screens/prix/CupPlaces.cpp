#include "app/screens/prix/CupPlaces.h"

#include <algorithm>
#include <string>
#include <utility>

#include "app/core/GameGlobal.h"
#include "app/core/Lang.h"
#include "app/ui/Utilities.h"
#include "app/ui/content/PlayerNames.h"
#include "app/ui/widgets/CharacterHeader.h"
#include "client/modules/CharacterModule.h"
#include "client/modules/PrixGameModule.h"

namespace Quen {

using Kavra::Data::Info::QuenRoleSnap;

namespace {

constexpr int kMedals = 3;
// A row of the design table "Common": the last place that is shown as a number, counted from 0.
constexpr std::int32_t kLastPlace = 45;

void ShowWho(const QuenRoleSnap& player, const Kui::Component& view) {
    PlayerNames::Show(*view.Child<Kui::TextField>("PlayerNameTxt"), player.name, player.nameColorId);
    view.Child<CharacterHeader>("playerIcon")->ShowFace(player);
}

}  // namespace

Varnis::Task<std::vector<RankedPlayer>> BestInCup(const Kavra::Data::Rows::PrixGame& cup) {
    co_return RankedPlayers(
        co_await GameGlobal::Client()->PrixGameModule->GetPrixGameRank(cup.Id, (*cup.Settle)[0]));
}

void CupPlaces::Begin(Kui::Ref<Kui::List> list, Kui::Ref<Kui::Component> own) {
    own_ = std::move(own);
    places_.Begin(std::move(list), [](const RankedPlayer& one, Kui::Component& row, int index) {
        row.Controller("ShowRankIndex")->Select(std::min(index, kMedals));
        row.Child("RankIndexTxt")->SetText(std::to_string(index + 1));
        row.Child("PlayerTimeTxt")->SetText(std::to_string(one.Score));
        ShowWho(*one.Player, row);
    });
}

void CupPlaces::Fill(std::vector<RankedPlayer> players) {
    places_.Fill(std::move(players));
    const auto& all = places_.Data();
    const auto own = FindOwn(all);
    const auto place = static_cast<int>(own - all.begin());
    const auto last = Kavra::Data::GameDataManager::Instance().GetCommon(kLastPlace);
    const bool isListed = own != all.end() && last && place <= last->Value1;
    own_->Controller("ShowRankIndex")->Select(isListed ? std::min(place, kMedals) : kMedals);
    own_->Child("RankingSortTxt")->SetText(isListed ? std::to_string(place + 1) : Lang("未上榜"));
    own_->Child("PlayerRecordTxt")->SetText(std::to_string(own != all.end() ? own->Score : 0));
    ShowWho(*GameGlobal::CharacterModule()->GetRoleSnap(), *own_);
}

}  // namespace Quen

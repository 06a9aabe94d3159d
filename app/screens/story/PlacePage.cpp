#include "app/screens/story/PlacePage.h"

#include <algorithm>

#include "app/battle/session/StoryConditions.h"
#include "app/core/GameGlobal.h"
#include "app/core/UITag.h"
#include "app/ui/Utilities.h"
#include "app/ui/widgets/BaseItem.h"
#include "client/modules/StoryModeModule.h"

namespace Quen {

using Kavra::Data::GameDataManager;

void PlacePage::OnAwake() {
    OnTap("startBtn", [this] { Started(); });
    OnTap("watchBtn", [this] { AskedForScene(); });
    goals_.Begin(Part<Kui::List>("rewardCompList"),
                 [this](std::int32_t condId, Kui::Component& row) { ShowGoal(condId, row); });
}

void PlacePage::Open(StoryPlace place) {
    place_ = std::move(place);
    Show();
}

Varnis::Task<> PlacePage::Refresh() {
    Part("mapDescTxt")->SetText(Lang(place_->Desc));
    goals_.Fill({place_->RewardCond->begin(), place_->RewardCond->end()});
    const auto course = GameDataManager::Instance().GetMapTemplate(place_->MapId);
    Part("mapLoader")->SetIcon(course ? Utilities::GetItemUrl(UITag::Common, course->RandomPic) : "");
    Part("mapNameTxt")->SetText(Lang(place_->Name));
    Part<Kui::Component>("Stars")->Controller("ShowStar")->Select(course ? course->Star : 0);
    co_return;
}

void PlacePage::ShowGoal(std::int32_t condId, Kui::Component& row) const {
    const GameDataManager& tables = GameDataManager::Instance();
    const auto earned = GameGlobal::Client()->StoryModeModule->GetLevelPointStar(place_->Id);
    row.Child("infoTxt")->SetText(StoryConditions::TextOf(condId));
    row.Controller("showState")->Select(std::ranges::count(*earned, condId) > 0);
    const auto condition = tables.GetStoryClearCond(condId);
    const auto reward = condition ? tables.TryGetFlagRewardTemplate(condition->RewardId) : nullptr;
    const auto item =
        reward && reward->items_id->Count() > 0 ? tables.GetItemDetail((*reward->items_id)[0]) : nullptr;
    const auto cell = row.Child<BaseItem>("rewardItem");
    cell->SetVisible(item != nullptr);
    if (!item) return;
    cell->SetItemInfo(item);
    cell->SetCount((*reward->items_num)[0]);
}

}  // namespace Quen

#include "app/screens/hud/GameStart.h"

#include "app/battle/runtime/FightBase.h"
#include "app/battle/view/FightController.h"
#include "app/core/GameGlobal.h"
#include "app/core/Lang.h"
#include "app/screens/hud/CourseName.h"
#include "app/screens/results/WaysBack.h"
#include "client/modules/GameDataModule.h"
#include "client/modules/RaceModule.h"

namespace Quen {

using Kavra::Data::GameDataManager;
using PlayMode = Kavra::Client::Modules::RaceModule::GamePlayMode;

namespace {

const char* KindOf(const Kavra::Data::Rows::Map& map) {
    switch (static_cast<PlayMode>(map.MapType)) {
        case PlayMode::Speed:
            return "竞速赛";
        case PlayMode::Eliminate:
            return "生存赛";
        case PlayMode::integral:
            return "积分赛";
        default:
            return "团队赛";
    }
}

}  // namespace

void GameStart::Init() {
    const auto back = gComp->Child("backBtn");
    back->SetText(Lang("离开游戏"));
    back->OnClick().Add([] { LeaveBattle(); });
}

void GameStart::Refresh() {
    const std::int32_t mapId = GameGlobal::GameDataModule()->CurrentRoundData.CurrentMapId;
    const auto map = GameDataManager::Instance().GetMapTemplate(mapId);
    gComp->Child("mapNamTxt")->SetText(CourseName());
    gComp->Child("desTxt")->SetText(map ? Lang(map->Des) : "");
    gComp->Child("gameModeTxt")->SetText(map ? Lang(KindOf(*map)) : "");
    DoAnim();
    // Players who take part in the round cannot leave here.
    const Fight::FightController* const fight = Fight::FightBase::FightCtrl();
    gComp->Controller("showBack")->Select(fight == nullptr || !fight->IsJoin());
}

void GameStart::DoAnim() const {
    for (const char* const name : {"out1", "out2"}) gComp->Transition(name)->Play();
}

}  // namespace Quen

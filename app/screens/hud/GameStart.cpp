#include "app/screens/hud/GameStart.h"

#include "app/battle/runtime/FightBase.h"
#include "app/battle/runtime/FightController.h"
#include "app/core/GameGlobal.h"
#include "app/screens/hud/WaysBack.h"
#include "client/data/GameDataManager.h"
#include "client/modules/GameDataModule.h"

namespace Quen {

using Kavra::Data::GameDataManager;

void GameStart::Init() {
    const auto back = gContent->GetChild("backBtn");
    back->button->SetText(GameDataManager::Lang("离开游戏"));
    back->onClick().Add([] { LeaveBattle(); });
}

void GameStart::Refresh() {
    const std::int32_t mapId = GameGlobal::GameDataModule()->CurrentRoundData.CurrentMapId;
    const auto map = GameDataManager::Instance().GetMapTemplate(mapId);
    constexpr int kRace = 1;
    const char* const mode = map && map->MapType == kRace ? "竞速赛" : "团队赛";
    gContent->GetChild("mapNamTxt")->text(map ? GameDataManager::Lang(map->Name) : "");
    gContent->GetChild("desTxt")->text(map ? GameDataManager::Lang(map->Des) : "");
    gContent->GetChild("gameModeTxt")->text(map ? GameDataManager::Lang(mode) : "");
    DoAnim();
    // Whoever runs stays.
    const Fight::FightController* const fight = Fight::FightBase::FightCtrl();
    gContent->GetChild("showBack")->selectedIndex(fight != nullptr && fight->IsJoin() ? 0 : 1);
}

void GameStart::DoAnim() const {
    for (const char* const name : {"out1", "out2"}) gContent->GetChild(name)->transtion->Play();
}

}  // namespace Quen

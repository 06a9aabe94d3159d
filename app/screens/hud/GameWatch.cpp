#include "app/screens/hud/GameWatch.h"

#include <algorithm>

#include "app/battle/runtime/FightBase.h"
#include "app/battle/session/MatchManager.h"
#include "app/battle/view/FightController.h"
#include "app/core/Lang.h"
#include "app/core/UITag.h"
#include "app/screens/results/WaysBack.h"
#include "app/ui/UIManager.h"

namespace Quen {

void GameWatch::Init() {
    const auto back = gComp->Child("backBtn");
    back->SetText(Lang("离开游戏"));
    back->OnClick().Add([] {
        // A player who has passed would miss the next round, and is asked first.
        if (MatchManager::Instance().Results.isSuccess) return UIManager::Instance().OpenUI(UITag::GameExit);
        LeaveBattle();
    });
    const auto next = gComp->Child<Kui::Button>("fullscreen_bg_nextBtn");
    next->OnClick().Add<&GameWatch::OnNexeClick>(this);
    next->SetCallsForFocus(true);
}

void GameWatch::Refresh() {
    watchIndex_ = -1;
    OnNexeClick();
}

void GameWatch::OnUpdate(float seconds) {
    constexpr float kFarewell = 2;
    Fight::FightController* const fight = Fight::FightBase::FightCtrl();
    if (!IsVisible() || fight == nullptr) return;
    const std::vector<int>& runners = fight->Standings.RefreshNoPassPlayerRef();
    const bool runs = std::ranges::find(runners, fight->curLookPlayerIndex) != runners.end();
    gone_ = runs ? 0 : gone_ + seconds;
    if (gone_ > kFarewell) OnNexeClick();
}

void GameWatch::OnNexeClick() {
    const auto& client = MatchManager::Instance().Room.Client;
    Fight::FightController* const fight = Fight::FightBase::FightCtrl();
    if (!client || !client->IsConnected() || fight == nullptr) return;
    const std::vector<int>& runners = fight->Standings.RefreshNoPassPlayerRef();
    if (runners.empty()) return;
    ++watchIndex_;
    if (watchIndex_ >= static_cast<int>(runners.size())) watchIndex_ = 0;
    fight->SetLookPlayer(runners[static_cast<std::size_t>(watchIndex_)]);
}

}  // namespace Quen

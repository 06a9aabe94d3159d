#include "app/battle/session/MatchManager.h"
#include "app/core/GameGlobal.h"
#include "app/core/UITag.h"
#include "app/screens/results/WaysBack.h"
#include "app/ui/UIManager.h"
#include "client/modules/GameDataModule.h"

namespace Quen {

using Kavra::Client::EventConstants;
using Kavra::Data::Info::GameMode;
using Varnis::Ref;

namespace {

// Asks whether to leave a game that the player plays alone, or a match in which the player has passed and
// would miss the next round. The game goes on meanwhile.
class GameExitWnd final : public UIBaseWnd {
protected:
    void OnAwake() override {
        Part("backBtn")->SetText(Lang("退出"));
        Part("restartBtn")->SetText(Lang("重新开始"));
        OnTap("backBtn", [this] { GoBack(); });
        OnTap("stayBtn", [this] { Close(); });
        OnTap("restartBtn", [this] {
            Close();
            MatchManager::Instance().StartAgain();
        });
    }

    void OnShown() override { SetPage("game", IsWithOthers() ? "others" : "alone"); }

private:
    static bool IsWithOthers() {
        const MatchManager& match = MatchManager::Instance();
        return match.IsOn() && !match.IsSignle();
    }

    void GoBack() {
        if (IsWithOthers()) return LeaveBattle();
        GameGlobal::Fire(EventConstants::OnPlayerActiveExit);
        Close();
        const bool isStory = GameGlobal::GameDataModule()->GameMode == GameMode::STORY;
        UIManager::Instance().OpenUI(isStory ? UITag::StoryMode : UITag::TimingRace);
    }
};

}  // namespace

Ref<UIBaseWnd> MakeGameExitWnd() {
    return Varnis::MakeRef<GameExitWnd>();
}

}  // namespace Quen

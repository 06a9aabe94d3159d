#include "app/battle/session/MatchManager.h"
#include "app/core/GameGlobal.h"
#include "app/ui/UIManager.h"
#include "client/modules/GameDataModule.h"

namespace Quen {

using Kavra::Client::EventConstants;
using Kavra::Data::Info::GameMode;
using Varnis::Ref;

namespace {

// The way out of a game that one plays alone. The game goes on meanwhile.
class GameExitWnd final : public UIBaseWnd {
protected:
    void OnAwake() override {
        Part("backBtn")->SetText(Lang("退出"));
        Part("restartBtn")->SetText(Lang("重新开始"));
        OnTap("backBtn", [this] { GoBack(); });
        OnTap("restartBtn", [this] {
            Close();
            MatchManager::Instance().StartAgain();
        });
    }

private:
    void GoBack() {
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

#include "app/battle/session/MatchManager.h"
#include "app/core/GameGlobal.h"
#include "app/ui/UIManager.h"
#include "app/ui/Utilities.h"
#include "app/ui/tips/FloatingTipsManager.h"
#include "client/modules/GameDataModule.h"
#include "client/modules/MatchModule.h"

namespace Quen {

using Kavra::Client::EventConstants;
using Kavra::Data::Info::GameMode;
using Varnis::Ref;
using Varnis::Task;

namespace {

// The way out of a game that one plays alone. The game goes on meanwhile.
class GameExitWnd final : public UIBaseWnd {
protected:
    void OnAwake() override {
        Part("backBtn")->SetText(Lang("退出"));
        Part("restartBtn")->SetText(Lang("重新开始"));
        OnTap("backBtn", [this] { GoBack(); });
        OnTap("restartBtn", [this] {
            LeaveGame();
            return Restart(GameGlobal::Client());
        });
    }

private:
    void LeaveGame() {
        GameGlobal::Fire(EventConstants::OnPlayerActiveExit);
        Close();
    }
    void GoBack() {
        LeaveGame();
        const bool isStory = GameGlobal::GameDataModule()->GameMode == GameMode::STORY;
        UIManager::Instance().OpenUI(isStory ? UITag::StoryMode : UITag::TimingRace);
    }

    // Who has logged out by then plays no more.
    static Task<> Restart(Ref<GameGlobal::KavraClient> client) {
        constexpr float kWait = 1;
        co_await FloatingTipsManager::Instance().ShowLoading();
        co_await Utilities::Delay(kWait);
        if (client != GameGlobal::Client()) co_return;
        MatchManager& match = MatchManager::Instance();
        if (client->GameDataModule->GameMode == GameMode::STORY)
            match.StartStory(match.Solo.StoryPointId);
        else
            match.StartTimeTrial(client->GameDataModule->CurrentRoundData.CurrentMapId);
    }
};

}  // namespace

Ref<UIBaseWnd> MakeGameExitWnd() {
    return Varnis::MakeRef<GameExitWnd>();
}

}  // namespace Quen

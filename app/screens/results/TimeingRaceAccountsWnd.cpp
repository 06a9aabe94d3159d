#include <array>

#include "app/battle/session/MatchManager.h"
#include "app/core/GameGlobal.h"
#include "app/core/Log.h"
#include "app/core/UITag.h"
#include "app/ui/UIManager.h"
#include "app/ui/Utilities.h"
#include "client/modules/GameDataModule.h"
#include "client/modules/MatchModule.h"
#include "client/modules/RaceModule.h"
#include "client/modules/RankModule.h"

namespace Quen {

using Kavra::Data::GameDataManager;
using Varnis::Ref;
using Varnis::Task;

namespace {

// How a run has ended, as a page of "ShowTitleIndex". The first three are titles, by the numbers that the
// server gives them.
enum Outcome : std::int32_t { kRecord, kKing, kRun, kLate, kUntimed };

struct Title {
    const char* Graph;
    const char* Path;
    const char* Effect;
};
constexpr std::array kTitles = {Title{"newRecordEff", "vfx/ui/结算/新纪录", "ui_结算_新纪录"},
                                Title{"maxRecordEff", "vfx/ui/结算/赛道之王", "ui_结算_赛道之王"},
                                Title{"recordEff", "vfx/ui/结算/本次成绩", "ui_结算_本次成绩"}};

// The time of a trial, and the title that it has earned.
class TimeingRaceAccountsWnd final : public UIBaseWnd {
protected:
    void OnAwake() override {
        root_ = Part<Kui::Component>("AccountsMain");
        root_->Child("AgainBtn")->SetText(Lang("再次挑战"));
        root_->Child("ConfBtn")->SetText(Lang("确认"));
        root_->Child<Kui::Button>("ConfBtn")->SetCallsForFocus(true);
        OnTap(root_->Child("AgainBtn"), [this] {
            if (currentMap_) MatchManager::Instance().StartTimeTrial(currentMap_->Id);
        });
        for (const char* const button : {"ConfBtn", "backBtn"})
            OnTap(root_->Child(button), [this] {
                Close();
                UIManager::Instance().OpenUI(UITag::TimingRace);
            });
    }
    Task<> Refresh() override {
        if (!GameGlobal::RaceModule()->RaceInfo) co_await Here(GameGlobal::RaceModule()->Init());
        ShowRun();
    }

private:
    void ShowRun() {
        const auto client = GameGlobal::Client();
        const std::int32_t mapId = client->GameDataModule->CurrentRoundData.CurrentMapId;
        const auto& races = *client->RaceModule;
        currentMap_ = GameDataManager::Instance().GetMapTemplate(mapId);
        if (!currentMap_ || !races.RaceInfo) return;

        const std::int64_t best = races.RaceInfo->TimeTrial->TimeTrialResult->Get(mapId);
        root_->Child("BestHisTimeTxt")->SetText(Utilities::GetTimeTxt(static_cast<std::int32_t>(best)));
        const auto time = static_cast<std::int32_t>(races.RaceTime);
        root_->Child("LastCostTimeTxt")->SetText(Utilities::GetTimeTxt(time));
        root_->Child("MapNameTxt")->SetText(Lang(currentMap_->Name));
        const std::int32_t outcome = SoloGame::IsLate() ? kLate
                                     : !MatchManager::Instance().Solo.IsTimed
                                         ? kUntimed
                                         : client->MatchModule->TitleIndex;
        root_->Controller("ShowTitleIndex")->Select(outcome);
        Begin(ShowTitle(outcome));
        ShowOwnFigure(root_->Child<Kui::Graph>("RoleModelImg"), outcome == kKing  ? Mood::Best
                                                                : outcome <= kRun ? Mood::Glad
                                                                                  : Mood::Brave);
        Begin(client->RankModule->SubmitTimingRaceScore(static_cast<float>(time), mapId));
    }

    // If the effect cannot be loaded, the title is shown without it.
    Task<> ShowTitle(std::int32_t id) {
        // In units of the screen: the size of a metre, and how far the effect lies below its graph.
        constexpr float kScale = 330, kBelow = 220;
        if (id < 0 || id >= static_cast<std::int32_t>(kTitles.size())) co_return;
        const Title& title = kTitles[static_cast<std::size_t>(id)];
        const auto graph = root_->Child<Kui::Graph>(title.Graph);
        try {
            const auto object = co_await Here(
                Effect(graph).Show(graph, ModelManager::Instance().LoadEffect(title.Path, title.Effect)));
            if (!object) co_return;
            object->Transform().SetLocalScale(Engine::Vector3(kScale));
            object->Transform().SetLocalPosition({0, -kBelow, 0});
        } catch (const std::exception& error) {
            Log().Error("A title has no effect", error);
        }
    }

    Kui::Ref<Kui::Component> root_;
    Ref<Kavra::Data::Rows::Map> currentMap_;
};

}  // namespace

Ref<UIBaseWnd> MakeTimeingRaceAccountsWnd() {
    return Varnis::MakeRef<TimeingRaceAccountsWnd>();
}

}  // namespace Quen

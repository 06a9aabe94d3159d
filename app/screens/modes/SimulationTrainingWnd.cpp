#include "app/core/GameGlobal.h"
#include "app/core/UITag.h"
#include "app/screens/modes/Starts.h"
#include "app/ui/Utilities.h"
#include "app/ui/content/Rows.h"
#include "app/ui/tips/FloatingTipsManager.h"
#include "app/ui/widgets/CommonItem.h"
#include "client/modules/EventConstants.h"
#include "client/modules/SimulationTrainModule.h"
#include "tables/sheets/KnownNumbers.h"

namespace Quen {

using Kavra::Data::GameDataManager;
using Kavra::Data::Info::GameMode;
using Varnis::Ref;
using Varnis::Task;

namespace {

// The trainings, and how often each is possible today. All of them begin as a match of curling.
class SimulationTrainingWnd final : public StartWnd {
    struct Training {
        Ref<Kavra::Data::Rows::QuenIntensiveTraining> Row;
        Ref<Kavra::Data::Proto::SimulationTrainInfo> Today;
    };

protected:
    void OnAwake() override {
        trainings_.Begin(Part<Kui::List>("ModeList"), [this](const Training& training, Kui::Component& row) {
            ShowTraining(training, row);
        });
        rewards_.Begin(Part<Kui::List>("SelectModePopup/RewardList"),
                       [](const std::int32_t& item, CommonItem& cell) {
                           cell.InitCommonItem(item, 0);
                           cell.SetNumTextVisible(false);
                       });
        LeadTo("BackBtn", UITag::RaceMode);
        OnEvent(Kavra::Client::EventConstants::OnReconnectSuccess, [this] { return Refresh(); });
        OnTap(Part<Kui::Component>("SelectModePopup")->CloseButton(), [this] {
            GiveUpSearch();
            SetPage("SelectMode", "none");
        });
        OnTap("SelectModePopup/Btn_StartMatch", [this] { return TrainAlone(); });
        OnTap("SelectModePopup/Btn_EnterGroup", [this] {
            Close();
            OpenRoomFor(GameMode::CURLING);
        });
    }
    Task<> Refresh() override {
        const auto module = GameGlobal::Client()->SimulationTrainModule;
        co_await Here(module->C2S_GetSimulationTrainInfo());
        std::vector<Training> trainings;
        for (const auto& [id, today] : *module->SimulationTrainInfos)
            if (const auto row = GameDataManager::Instance().IntensiveTrainTemplate.Get(id))
                trainings.push_back({row, today});
        trainings_.Fill(std::move(trainings));
    }
    void OnHide() override { SetPage("SelectMode", "none"); }

private:
    static std::string BannerOf(const Training& training) {
        return Utilities::GetItemUrl(UITag::SimulationTraining, training.Row->BannerName);
    }

    void ShowTraining(const Training& training, Kui::Component& row) {
        using Kavra::Data::Rows::SimTrainOpenType;
        row.Controller("isOpen")->Select(training.Today->isOpen);
        row.Controller("isBinghu")->Select(training.Row->Id == Kavra::Data::Teams::kCurling);
        row.Controller("islimitedType")
            ->Select(training.Row->OpenType == static_cast<std::int32_t>(SimTrainOpenType::limited));
        for (const char* const name : {"binghuName", "otherName"})
            row.Child(name)->SetText(Lang(training.Row->Des));
        row.Child("OpenTimeType2")->SetText(Lang(training.Row->OpenDes));
        row.Child("remainTime")->SetText(std::to_string(training.Today->ChallengeTime));
        row.Child("ModeIcon")->SetIcon(BannerOf(training));
        OnTap(row.Child("btn_onclick"), [this, training] { Choose(training); });
    }

    void Choose(const Training& training) {
        if (!training.Today->isOpen)
            return FloatingTipsManager::Instance().Fire(std::string(training.Row->OpenDes));
        SetPage("SelectMode", "one");
        const auto popup = Part<Kui::Component>("SelectModePopup");
        popup->Frame()->SetText(Lang(training.Row->Des));
        popup->Child("mapIcon")->SetIcon(BannerOf(training));
        std::vector<std::int32_t> rewards;
        if (const auto row = GameDataManager::Instance().CurlingRewardTemplate.Get(1))
            for (const auto& item : *row->Reward) rewards.push_back(item->id);
        rewards_.Fill(std::move(rewards));
    }

    Task<> TrainAlone() {
        if (co_await Here(LookForMatch(GameMode::CURLING))) LeaveTo(UITag::Match);
    }

    Rows<Training> trainings_;
    Rows<std::int32_t, CommonItem> rewards_;
};

}  // namespace

Ref<UIBaseWnd> MakeSimulationTrainingWnd() {
    return Varnis::MakeRef<SimulationTrainingWnd>();
}

}  // namespace Quen

#include "app/core/GameGlobal.h"
#include "app/core/Lang.h"
#include "app/core/UITag.h"
#include "app/ui/UIManager.h"
#include "app/ui/Utilities.h"
#include "app/ui/content/Rows.h"
#include "app/ui/widgets/CommonLeftTabNew.h"
#include "client/modules/EventConstants.h"
#include "client/modules/FightAudioModule.h"
#include "tables/sheets/GameDataManager.h"

namespace Quen {

using Kavra::Client::Modules::FightAudioData;
using Kavra::Client::Modules::FightAudioModule;
using Varnis::Task;

namespace {

FightAudioModule& Voices() {
    return *GameGlobal::Client()->FightAudioModule;
}

// The voice that speaks to the player during races.
class FightAudioWnd final : public UIBaseWnd {
public:
    void Close() override { CloseForGood(); }

protected:
    void OnAwake() override {
        OnTap("closeBtn", [this] { Close(); });
        OnEvent(Kavra::Client::EventConstants::OnReconnectSuccess, [this] { return Refresh(); });
        Part<CommonLeftTabNew>("leftTab")->InitComp({{Lang("我的"), "icon/megaphone"}}, nullptr, 0, false);
        audioList_.Begin(Part<Kui::List>("audioList"),
                         [this](const FightAudioData& voice, Kui::Component& row) { ShowVoice(voice, row); });
    }
    // Shows the known voices at once, and again when the server has answered.
    Task<> Refresh() override {
        const Task<bool> asked = Voices().RefreshAudioData();
        audioList_.Fill(Voices().FightAudioData);
        co_await Here(asked);
        audioList_.ShowAgain();
    }

private:
    void ShowVoice(const FightAudioData& voice, Kui::Component& row) {
        const auto speech =
            Kavra::Data::GameDataManager::Instance().SpeechFightTemplate.Get(voice.TemplateId);
        if (!speech) return;
        const bool isUsed = Voices().FightUseAudioId == voice.TemplateId;
        row.Child("nameTxt")->SetText(Lang(speech->Name));
        row.Child("infoTxt")->SetText(Lang(speech->Info));
        row.Child("iconLoader")->SetIcon(Utilities::GetItemUrl(UITag::FightAudio, speech->Icon));
        row.Controller("isUsed")->Select(isUsed);
        row.Child<Kui::Component>("selectRadio")->Controller("isSelect")->Select(isUsed);
        OnTap(row, [this, id = voice.TemplateId] { return Choose(id); });
    }
    Task<> Choose(std::int32_t id) {
        if (co_await Here(Voices().ModifyFightAudio(id))) audioList_.ShowAgain();
    }

    Rows<FightAudioData> audioList_;
};

}  // namespace

Varnis::Ref<UIBaseWnd> MakeFightAudioWnd() {
    return Varnis::MakeRef<FightAudioWnd>();
}

}  // namespace Quen

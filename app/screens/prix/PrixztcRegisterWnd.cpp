#include <algorithm>

#include "app/core/GameGlobal.h"
#include "app/core/Lang.h"
#include "app/core/UITag.h"
#include "app/screens/results/RankDisplay.h"
#include "app/ui/PrixGameWndArgs.h"
#include "app/ui/UIManager.h"
#include "app/ui/Utilities.h"
#include "app/ui/tips/FloatingTipsManager.h"
#include "client/modules/BagModule.h"
#include "client/modules/EventConstants.h"
#include "client/modules/PrixGameModule.h"
#include "client/modules/RaceModule.h"
#include "framework/sdk/SimpleSDK.h"
#include "framework/uikit/nodes/Button.h"
#include "tables/sheets/GameDataManager.h"

namespace Quen {

using Global::Common::SDK::SimpleSDK;
using Kavra::Data::GameDataManager;
using Varnis::Task;

namespace {

// The cup in which players win tickets for the finals.
constexpr std::int32_t kTicketCup = 2001;

// The way to the finals, for players who have the needed rank and a ticket.
class PrixztcRegisterWnd final : public UIBaseWnd {
protected:
    void OnAwake() override {
        OnTap("BackTitleBtn", [this] { Close(); });
        OnTap("toZTCTaskBtn", [] {
            UIManager::Instance().OpenUI(UITag::PrixGame, Varnis::MakeRef<PrixGameWndArgs>(kTicketCup));
        });
        LeadTo("toSegmentTaskBtn", UITag::RankingRace);
        OnTap("goBtn", [this] { return Goto(); });
        OnEvent(Kavra::Client::EventConstants::OnReconnectSuccess, [this] { return ShowWhatHeHas(); });
        // Hides the button when the design table has no address for it.
        const auto leadOut = [this](const char* button, const Varnis::Text& address) {
            Part(button)->SetVisible(!address.IsNullOrEmpty());
            OnTap(button, [address = std::string(address)] { SimpleSDK::Instance().OpenUrl(address, ""); });
        };
        leadOut("commonBtn", through_ ? through_->url3 : Varnis::Text());
        leadOut("requireBtn", through_ ? through_->url2 : Varnis::Text());
    }
    Task<> Refresh() override {
        Part<Kui::Button>("goBtn")->SetEnabled(false);
        if (!through_) co_return;
        const auto item = GameDataManager::Instance().GetItemDetail(through_->ItemReq);
        Part("itemIcon")->SetIcon(Utilities::GetItemIconUrl(item));
        Part("itemText")->SetText(item ? Lang(item->Name) : "");
        Begin(ShowRankNeeded());
        co_await Here(ShowWhatHeHas());
    }
    void OnHide() override { badge_.SkeloObjDispose(); }

private:
    Task<> ShowWhatHeHas() {
        if (!through_) co_return;
        const std::int32_t score = co_await Here(GameGlobal::RaceModule()->GetSegment());
        const auto held = GameGlobal::Client()->BagModule->GetItemByTemplateID(through_->ItemReq);
        const bool hasItem = held && held->Count > 0;
        const bool hasRank = score >= through_->RankReq;
        SetPage("IsZTCReach", hasItem);
        SetPage("IsSegmentReach", hasRank);
        SetPage("IsHaveQualified", hasItem && hasRank);
        Part<Kui::Button>("goBtn")->SetEnabled(hasItem && hasRank);
    }
    Task<> ShowRankNeeded() {
        const auto rank = GameDataManager::Instance().GetSegment(through_->RankReq);
        SetPage("showStar", std::min(rank->Star, 5));
        Part("starNumTxt")->SetText(Varnis::Format("X{0}", rank->Star));
        Part("segmentText")->SetText(Lang("达到{0}", Lang(rank->Name)));
        co_await Here(ShowBadge(badge_, Part<Kui::Graph>("TierGraph"), *rank));
    }

    Task<> Goto() {
        if (through_->url.IsNullOrEmpty()) {
            FloatingTipsManager::Instance().Fire("暂未开放哦~");
        } else if (co_await Here(GameGlobal::Client()->PrixGameModule->GetPrixZTCInfo())) {
            SimpleSDK::Instance().OpenUrl(std::string(through_->url), std::string(through_->userAgent));
        } else {
            FloatingTipsManager::Instance().Fire("请勿重复报名参赛~");
        }
    }

    const Varnis::Ref<Kavra::Data::Rows::ThroughCar> through_ = GameDataManager::Instance().GetThroughCar();
    CommonSkelo badge_;
};

}  // namespace

Varnis::Ref<UIBaseWnd> MakePrixztcRegisterWnd() {
    return Varnis::MakeRef<PrixztcRegisterWnd>();
}

}  // namespace Quen

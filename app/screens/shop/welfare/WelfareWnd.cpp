#include "app/core/ClientEvents.h"
#include "app/core/GameGlobal.h"
#include "app/screens/shop/welfare/ConsumePage.h"
#include "app/screens/shop/welfare/MonthCardPage.h"
#include "app/screens/shop/welfare/PiggyBankPage.h"
#include "app/ui/UIBaseWnd.h"
#include "app/ui/Utilities.h"
#include "app/ui/WelfareWndArgs.h"
#include "app/ui/widgets/CommonLeftTabNew.h"
#include "app/ui/widgets/CommonTopCoinBar.h"
#include "client/modules/EventConstants.h"
#include "tables/sheets/KnownNumbers.h"

namespace Quen {

namespace {

// Everything that costs money.
class WelfareWnd final : public UIBaseWnd {
protected:
    void OnAwake() override {
        using namespace Kavra::Data::Items;
        OnTap("BackTitleBtn", [this] { Close(); });
        Part<CommonTopCoinBar>("topCoinBar")->SetItemId({kCoins, kDiamonds});
        pages_ = {&Page<ConsumePage>("ConsumePage"), &Page<MonthCardPage>("MonthCardPage"),
                  &Page<PiggyBankPage>("PiggyBankPage")};
        OnEvent(ClientEvents::Activities, [this](const auto&) { SelectTab(tab_); });
        OnEvent(Kavra::Client::EventConstants::OnReconnectSuccess, [this] { return AskActivities(); });
    }
    Varnis::Task<> Refresh() override {
        if (const auto wish = GetArgs<WelfareWndArgs>())
            tab_ = static_cast<int>(wish->openType);
        else if (tab_ == kNone)
            // A gift that waits is shown before things that cost money.
            tab_ = static_cast<int>(GameGlobal::ActivityModule()->HasMonthCardGift() ? OpenType::SubscribeCard
                                                                                     : OpenType::Consume);
        args = nullptr;
        Part<CommonLeftTabNew>("Toggle")->InitComp(
            {{Lang("充值"), "icon/diamond"},
             {Lang("特邀嘉宾"), "icon/ticket"},
             {Lang("储蓄罐"), "icon/piggy_bank", IsPigLocked()}},
            [this](int tab) { SelectTab(tab); }, tab_, true);
        co_return;
    }
    void OnShown() override { Begin(AskActivities()); }
    void OnHide() override { tab_ = kNone; }

private:
    using OpenType = WelfareWndArgs::OpenType;
    static constexpr int kNone = -1;

    static bool IsPigLocked() { return Utilities::IsUITagLock("PiggyBankPage", false); }

    void SelectTab(int tab) {
        tab_ = tab;
        SetPage("page", tab);
        IPage& page = *pages_[static_cast<std::size_t>(tab)];
        HideAllBut(page);
        page.Show();
    }
    // The piggy bank of a season only begins when the client asks for it.
    Varnis::Task<> AskActivities() {
        const auto activities = GameGlobal::ActivityModule();
        if (!IsPigLocked()) co_await Here(activities->C2S_SatrtPiggyActivity());
        co_await Here(activities->C2S_GetActivityInfo());
        SelectTab(tab_);
    }

    std::vector<IPage*> pages_;
    int tab_ = kNone;
};

}  // namespace

Varnis::Ref<UIBaseWnd> MakeWelfareWnd() {
    return Varnis::MakeRef<WelfareWnd>();
}

}  // namespace Quen

#include <algorithm>
#include <map>
#include <tuple>
#include <utility>

#include "app/core/GameGlobal.h"
#include "app/core/Log.h"
#include "app/core/UITag.h"
#include "app/screens/modes/Starts.h"
#include "app/screens/prix/CupPage.h"
#include "app/screens/prix/CupRulesPage.h"
#include "app/ui/PrixGameWndArgs.h"
#include "app/ui/UIManager.h"
#include "app/ui/Utilities.h"
#include "app/ui/tips/FloatingTipsManager.h"
#include "client/modules/CharacterModule.h"
#include "client/modules/EventConstants.h"
#include "client/modules/PrixGameModule.h"
#include "framework/core/collections/ArrayOf.h"
#include "tables/sheets/GrandPrix.h"

namespace Quen {

using Kavra::Data::GameDataManager;
using Kavra::Data::KindOfCup;
using Varnis::Task;

namespace {

Kavra::Client::Modules::PrixGameModule& Cups() {
    return *GameGlobal::Client()->PrixGameModule;
}

// Cups with prizes: first their kinds, then the cups of one kind, then the page of a cup.
class PrixGameWnd final : public StartWnd {
protected:
    void OnAwake() override {
        OnTap("closeButton", [this] { Close(); });
        OnEvent(Kavra::Client::EventConstants::OnReconnectSuccess, [this] { return Refresh(); });
        OnTap("SelectModePage/BackTitleBtn", [this] { GoBackTo(kKinds); });
        kinds_.Begin(Part<Kui::List>("ModeList"), [this](const CupInfo& cup, Kui::Component& card) {
            const std::int32_t kind = KindOfCup(cup->TemplateId);
            ShowCard(*cup, card);
            card.Controller("Islock")->Select("no");
            OnTap(card, [this, kind] { OpenKind(kind); });
        });
        cups_.Begin(Part<Kui::List>("SelectModePage/ModeList"),
                    [this](const CupInfo& cup, Kui::Component& card) {
                        ShowCard(*cup, card);
                        const auto banner = GameDataManager::Instance().GetPrixBannerByCode(cup->code);
                        card.Controller("hasSlogan")->Select(banner ? "yes" : "no");
                        card.Child("slogan")->SetText(banner ? Lang(banner->SecondTitle) : "");
                        card.Controller("Islock")->Select(!cup->IsOpen);
                        if (!cup->IsOpen) card.Controller("kind")->Select("closed");
                        OnTap(card, [this, cup] {
                            if (cup->IsOpen)
                                OpenCup(cup);
                            else
                                FloatingTipsManager::Instance().Fire("暂未开放哦~");
                        });
                    });
        pages_ = {&Page<CupPage>("ClassicGamePage"), &Page<RankedCupPage>("PrixInKindGamePage"),
                  &Page<RankedCupPage>("PrixTimingGamePage")};
        for (CupPage* const page : pages_) {
            page->Left.Add([this] { LeaveCup(); });
            page->AskedForRules.Add(
                [this, page] { Page<CupRulesPage>("PrixGameTips").Open(page->Cup()->TemplateId); });
            page->Enter = [this](CupInfo cup) { return Enter(std::move(cup)); };
        }
    }
    // If a page is open already, it stays, with new data.
    Task<> Refresh() override {
        const auto all = co_await Here(Cups().GetPrixGameInfo());
        if (!all) co_return;
        const auto wish = std::exchange(args, nullptr).As<PrixGameWndArgs>();
        Sort({all->begin(), all->end()});
        if (wish) isDirect_ = true;
        const CupPage* const page = Shown();
        if (!wish && !page) co_return;
        const std::int32_t id = wish ? wish->ShowGameId : page->Cup()->TemplateId;
        for (const CupInfo& cup : byKind_[KindOfCup(id)])
            if (cup->TemplateId == id) co_return OpenCup(cup);
    }
    void OnHide() override {
        args = nullptr;
        isDirect_ = false;
        SetPage("page_controller", kKinds);
        for (CupPage* const page : pages_) page->Hide();
    }

private:
    // Pages of "page_controller". The page of a cup has the number of its kind, 1 to 3.
    enum Shows : int { kKinds, kList = 4 };

    // The page of a cup that is visible, or null.
    CupPage* Shown() const {
        const int page = View()->Controller("page_controller")->Selected();
        return page == kKinds || page == kList ? nullptr : pages_[static_cast<std::size_t>(page) - 1];
    }

    // Sorts the cups by kind. In each kind, open ones come first, then the latest. Of neighbours of one type
    // only the first is offered.
    void Sort(std::vector<CupInfo> cups) {
        std::erase_if(cups, [](const CupInfo& cup) {
            const std::int32_t kind = KindOfCup(cup->TemplateId);
            const bool isKnown = kind >= 1 && kind < kList &&
                                 GameDataManager::Instance().PrixGameTemplates.ContainsKey(cup->TemplateId);
            if (!isKnown) Log().Warn("No sheet knows cup " + std::to_string(cup->TemplateId));
            return !isKnown;
        });
        std::ranges::sort(cups, {}, [](const CupInfo& cup) {
            return std::tuple(KindOfCup(cup->TemplateId), !cup->IsOpen, -cup->TemplateId);
        });
        byKind_.clear();
        const auto typeOf = [](const CupInfo& cup) {
            return GameDataManager::Instance().PrixGameTemplates.Get(cup->TemplateId)->PrixType;
        };
        std::vector<CupInfo> first;
        for (const CupInfo& cup : cups) {
            auto& kind = byKind_[KindOfCup(cup->TemplateId)];
            if (kind.empty()) first.push_back(cup);
            if (kind.empty() || typeOf(kind.back()) != typeOf(cup)) kind.push_back(cup);
        }
        kinds_.Fill(std::move(first));
        cups_.Fill(byKind_[kind_]);
    }

    static void ShowCard(const Kavra::Data::Proto::PrixGameInfo& cup, Kui::Component& card) {
        const auto row = GameDataManager::Instance().PrixGameTemplates.Get(cup.TemplateId);
        card.Controller("kind")->Select(KindOfCup(cup.TemplateId) - 1);
        card.Child("title")->SetText(Lang(row->Des));
        card.Child("opTimeDes")->SetText(HoursOf(*row));
        card.Child("icon")->SetIcon(Utilities::GetItemUrl(UITag::PrixGame, row->Banner1));
    }

    void OpenKind(std::int32_t kind) {
        args = nullptr;  // he goes his own way, whatever the window was opened for
        kind_ = kind;
        cups_.Fill(byKind_[kind]);
        SetPage("page_controller", kList);
    }
    void OpenCup(const CupInfo& cup) {
        const std::int32_t kind = KindOfCup(cup->TemplateId);
        SetPage("page_controller", kind);
        pages_[static_cast<std::size_t>(kind) - 1]->Open(cup);
    }
    void LeaveCup() {
        if (isDirect_) return Close();
        GiveUpSearch();
        Shown()->Hide();
        GoBackTo(kList);
    }
    // A cup may have opened or closed meanwhile.
    void GoBackTo(Shows page) {
        SetPage("page_controller", page);
        Begin(Refresh());
    }

    // ---- Into a race

    Task<> Enter(CupInfo cup) {
        // The page may be from yesterday, when there were other tries left.
        const auto all = co_await InSearch(Cups().GetPrixGameInfo());
        if (!all) co_return;
        for (const CupInfo& now : *all)
            if (now->TemplateId == cup->TemplateId) cup = now;
        const auto& tables = GameDataManager::Instance();
        const auto row = tables.PrixGameTemplates.Get(cup->TemplateId);
        const std::string price = Utilities::GetItemCountStr(row->Ticket, row->Number);
        const Varnis::Text entry = Kavra::Data::EntryOf(*row);
        const auto flags =
            co_await InSearch(GameGlobal::CharacterModule()->GetFlag(Varnis::ArrayOf<Varnis::Text>({entry})));
        constexpr std::int32_t kCounted = 301, kAsOftenAsOneLikes = 302;
        if (!co_await Ask(flags && flags->Get(entry) == Kavra::Data::Entry::kPaid
                              ? Lang("ask_kept_entry", Lang(row->Des))
                          : row->Opportunity < 0
                              ? Lang(tables.GetAlertConstans(kAsOftenAsOneLikes), price, Lang(row->Des))
                              : Lang(tables.GetAlertConstans(kCounted), price, Lang(row->Des),
                                     cup->RemainCount, row->Opportunity)))
            co_return;
        if (cup->RemainCount == 0) co_return FloatingTipsManager::Instance().Fire("参赛次数不足，参赛失败！");
        if (!co_await InSearch(Cups().TryApplyGame(cup->TemplateId))) co_return;
        if (!co_await Here(LookForCupMatch(row->Map)))
            co_return FloatingTipsManager::Instance().Fire("没有找到比赛，报名仍然有效。");
        UIManager::Instance().CloseUI(UITag::PrixztcRegister);
        LeaveTo(UITag::Match);
    }

    Rows<CupInfo> kinds_;
    Rows<CupInfo> cups_;
    std::map<std::int32_t, std::vector<CupInfo>> byKind_;
    std::int32_t kind_ = 1;
    std::vector<CupPage*> pages_;
    // True when the window was opened for a single cup. Leaving the cup then closes the window.
    bool isDirect_ = false;
};

}  // namespace

Varnis::Ref<UIBaseWnd> MakePrixGameWnd() {
    return Varnis::MakeRef<PrixGameWnd>();
}

}  // namespace Quen

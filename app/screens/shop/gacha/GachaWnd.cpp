#include <algorithm>
#include <optional>

#include "app/core/GameGlobal.h"
#include "app/core/Log.h"
#include "app/screens/shop/gacha/GachaMachine.h"
#include "app/screens/shop/gacha/GachaReward.h"
#include "app/screens/shop/gacha/GachaTips.h"
#include "app/ui/Lack.h"
#include "app/ui/OwnOutfit.h"
#include "app/ui/UIBaseWnd.h"
#include "app/ui/Utilities.h"
#include "app/ui/content/Dates.h"
#include "app/ui/content/Rows.h"
#include "app/ui/tips/FloatingTipsManager.h"
#include "app/ui/widgets/CommonMhItem.h"
#include "app/ui/widgets/CommonTopCoinBar.h"
#include "client/modules/BagModule.h"
#include "client/modules/GachaModule.h"
#include "tables/sheets/KnownNumbers.h"

namespace Quen {

using Kavra::Client::EventConstants;
using Kavra::Data::GameDataManager;
using Kavra::Data::Info::GachaInfo;
using Varnis::DateTime;
using Varnis::Ref;
using Varnis::Task;
using namespace Kavra::Data::Items;
using Kavra::Data::kManyEggs;

namespace {

// Machines with eggs that contain clothes. The player can try the clothes on before drawing.
class GachaWnd final : public UIBaseWnd {
protected:
    void OnAwake() override {
        Part<CommonTopCoinBar>("TopCoinBar")->SetItemId({kDrawTickets, kDiamonds});
        pools_.Begin(
            Part<Kui::List>("gachaList"),
            [this](const Pool& pool, CommonMhItem& cell, int index) {
                ShowPool(pool, cell, index == pools_.List()->Selected());
            },
            [this] { ShowPool(); });
        prizes_.Begin(
            Part<Kui::List>("showItemList"),
            [](std::int32_t prize, CommonMhItem& cell, int index) {
                cell.InitComp(prize, 1);
                cell.SetNum("");
                cell.Controller("showBottom")->Select(index % 3 == 0);  // a board below three cells
            },
            [this] { TryOn(); });
        OnTap("backBtn", [this] { Close(); });
        OnTap("tipsBtn", [this] {
            Page<GachaTips>("GachaTips")
                .Open(ChancesOf(**pools_.Chosen(), OwnOutfit::Instance().Get().Sex()));
        });
        OnTap("leftBtn", [this] { Choose(-1); });
        OnTap("rightBtn", [this] { Choose(1); });
        OnTap("previewBtn", [this] { SetPage("showGacha", "preview"); });
        OnTap("closeBtn", [this] {
            TakeOff();
            SetPage("showGacha", "pool");
        });
        OnTap("clearBtn", [this] { TakeOff(); });
        for (const char* const button : {"animRadioBtn", "gachaReward/resultSkipAnimBtn"})
            OnTap(button, [this] { Animate(!isAnimated_); });
        OnTap("oneBtn", [this] { return DrawEggs(1); });
        OnTap("tenBtn", [this] { return DrawEggs(kManyEggs); });
        OnTap("gachaReward/okBtn", [this] { ShowMachine(); });
        OnTap("gachaReward/againBtn", [this] {
            ShowMachine();
            return DrawEggs(lastCount_);
        });
        OnEvent(EventConstants::OnReconnectSuccess, [this] { return AskLeft(); });
        Animate(true);
    }
    Task<> Refresh() override {
        // A draw may still be at work, or its results may be visible. They stay.
        if (!drawing_.expired() || View()->Controller("showGacha")->Selected() != 0) co_return;
        ShowMachine();
        std::vector<Pool> pools;
        for (const auto& [id, pool] : GameDataManager::Instance().GachaTemplates) pools.push_back(pool);
        if (pools.empty()) {
            Log().Error("There are no machines with eggs");
            Close();
            co_return;
        }
        pools_.Fill(std::move(pools), std::max(pools_.List()->Selected(), 0));
        TakeOff();
        ShowPool();
    }
    void OnHide() override { SetPage("showGacha", "pool"); }

private:
    using Pool = Ref<Kavra::Data::Table::Data::Gacha>;

    // ---- Machines

    // The clothes in a machine that fit the player's sex.
    static std::vector<std::int32_t> PrizesOf(const Pool& pool) {
        const Dressing own = OwnOutfit::Instance().Get();
        std::vector<std::int32_t> prizes;
        if (pool->ShowSuit)
            for (const std::int32_t id : *pool->ShowSuit)
                if (own.Fits(static_cast<std::uint32_t>(id))) prizes.push_back(id);
        return prizes;
    }
    static std::string NameOf(const Pool& pool) {
        const auto banner = GameDataManager::Instance().GetItemDetail(pool->bannerItemId);
        return banner ? Lang(banner->Name) : std::string();
    }
    // Shows a machine by the best piece in it.
    static void ShowPool(const Pool& pool, CommonMhItem& cell, bool isChosen) {
        constexpr float kWider = 48;
        if (isChosen) cell.SetSize(cell.Size() + Kui::Vector2(kWider, 0));
        if (const auto prizes = PrizesOf(pool); !prizes.empty()) cell.InitComp(prizes.front(), 1);
        cell.SetNum("");
        cell.Child("nameTxt")->SetText(NameOf(pool));
        cell.Controller("showQuality")->Select(pool->Quality);
    }

    void Choose(int step) {
        const auto count = static_cast<int>(pools_.Data().size());
        pools_.List()->Select((pools_.List()->Selected() + step + count) % count);
        ShowPool();
    }
    void ShowPool() {
        pools_.ShowAgain();
        const Pool pool = *pools_.Chosen();
        SetPage("showQuality", pool->Quality);
        const auto opens = DateTime::Parse(pool->DateOpen.View()),
                   closes = DateTime::Parse(pool->DateClose.View());
        const bool isAlways = opens.Year() == 1970 && closes.Year() == 2099;
        SetPage("showLimitedTime", isAlways ? "always" : "limited");
        Part("openTimeTxt")
            ->SetText(isAlways ? std::string() : Lang("{0}——{1}", MomentText(opens), MomentText(closes)));
        for (const char* const title : {"itemNameTxt", "closeBtn"}) Part(title)->SetText(NameOf(pool));
        Part("oneBtn/numTxt")->SetText(PriceText(pool, 1));
        Part("tenBtn/numTxt")->SetText(PriceText(pool, kManyEggs));
        prizes_.Fill(PrizesOf(pool));
        Begin(AskLeft());
    }
    static std::int64_t PriceOf(const Pool& pool, int count) {
        return (*pool->cost)[count == 1 ? 0 : 1]->num;
    }
    static std::string PriceText(const Pool& pool, int count) {
        return "X" + std::to_string(PriceOf(pool, count));
    }

    Task<> AskLeft() {
        if (pools_.Data().empty()) co_return;
        const Pool pool = *pools_.Chosen();
        const auto info = co_await Here(GameGlobal::Client()->GachaModule->GetGachaInfo(pool->Id));
        if (info) ShowLeft(pool, *info);
    }
    // Ignores the answer for a machine that is no longer chosen.
    void ShowLeft(const Pool& pool, const GachaInfo& info) const {
        if (pool != *pools_.Chosen()) return;
        Part("leftCountTxt")
            ->SetText(
                Lang("今日剩余次数：{0}/{1}", info.MaxGachaCount - info.LeftGachaCount, info.MaxGachaCount));
    }

    // ---- Clothes

    void ShowClothes(const Dressing& outfit, bool isTried) {
        ShowFigure(Part<Kui::Graph>("showItemGraph"), outfit.Worn());
        SetPage("showItemSelect", isTried ? "tried" : "worn");
    }
    void TryOn() {
        const std::int32_t prize = *prizes_.Chosen();
        const auto piece = GameDataManager::Instance().GetAvatarTemplate(static_cast<std::uint32_t>(prize));
        if (!tried_) tried_ = OwnOutfit::Instance().Get();
        tried_->PutOn(piece->Id);
        ShowClothes(*tried_, true);
        Part("showItemNameTxt")->SetText(Lang(piece->Name));
        Part("showItemDescTxt")->SetText(Lang(piece->GetInfo));
    }
    void TakeOff() {
        tried_.reset();
        prizes_.List()->Select(-1);
        ShowClothes(OwnOutfit::Instance().Get(), false);
    }

    // ---- Eggs

    void Animate(bool isAnimated) {
        isAnimated_ = isAnimated;
        for (const char* const button : {"animRadioBtn", "gachaReward/resultSkipAnimBtn"})
            Part<Kui::Button>(button)->SetSelected(isAnimated);
    }
    void ShowMachine() {
        Page<GachaReward>("gachaReward").Hide();
        Page<GachaMachine>("gachaMachine").Show();
        SetPage("showGacha", "pool");
    }

    // Does nothing while another draw is at work.
    Task<> DrawEggs(int count) {
        if (!drawing_.expired()) co_return;
        const auto drawing = std::make_shared<bool>();
        drawing_ = drawing;
        lastCount_ = count;
        const Pool pool = *pools_.Chosen();
        Part("gachaReward/againBtn/numTxt")->SetText(PriceText(pool, count));
        const auto info = co_await Here(GameGlobal::Client()->GachaModule->GetGachaInfo(pool->Id));
        if (!info) co_return;
        ShowLeft(pool, *info);
        // The field counts the eggs that were drawn today.
        const std::int32_t left = info->MaxGachaCount - info->LeftGachaCount;
        if (left < count) {
            FloatingTipsManager::Instance().Fire(left > 0 ? Lang("今天只剩{0}次", left) : "扭蛋剩余次数不足");
            co_return;
        }
        if (!co_await Here(CanPay(PriceOf(pool, count)))) co_return;
        auto& gachas = *GameGlobal::Client()->GachaModule;
        const auto drawn =
            co_await Here(count == 1 ? gachas.GachaponOnce(pool->Id) : gachas.GachaponTen(pool->Id));
        if (!drawn) co_return;
        Begin(AskLeft());
        const std::vector<Egg> eggs = EggsOf(*drawn);
        if (eggs.empty()) co_return;
        SetPage("showGacha", "result");
        auto& machine = Page<GachaMachine>("gachaMachine");
        auto& reward = Page<GachaReward>("gachaReward");
        reward.Show();
        try {
            if (isAnimated_) co_await Here(machine.Play(eggs));
            machine.StepAside();
            co_return co_await Here(reward.Open(eggs, isAnimated_));
        } catch (const std::exception& error) {
            Log().Error("The eggs do not move", error);
        }
        // The player has the items already. Without animation the eggs open at once, and the buttons that
        // lead back appear.
        machine.StepAside();
        co_await Here(reward.Open(eggs, false));
    }
    // If tickets are missing, asks whether to pay with diamonds. False when the player refuses, or has too
    // few.
    Task<bool> CanPay(std::int64_t tickets) {
        const std::int64_t missing =
            tickets - GameGlobal::BagModule()->GetItemAmountByTemplateID(kDrawTickets);
        if (missing <= 0) co_return true;
        const auto sold = GameDataManager::Instance().GetStoreTemplateByItemId(kDrawTickets);
        const std::int64_t diamonds = missing * (*sold->cost)[0]->price;
        if (!co_await Ask(Lang("{0}不足，是否花费{1} 购买？",
                               Lang(GameDataManager::Instance().GetItemDetail(kDrawTickets)->Name),
                               Utilities::GetItemCountStr(kDiamonds, diamonds))))
            co_return false;
        if (GameGlobal::BagModule()->GetItemAmountByTemplateID(kDiamonds) >= diamonds) co_return true;
        TellLack(kDiamonds, diamonds);
        co_return false;
    }

    Rows<Pool, CommonMhItem> pools_;
    Rows<std::int32_t, CommonMhItem> prizes_;
    std::optional<Dressing> tried_;
    bool isAnimated_ = true;
    int lastCount_ = 1;
    std::weak_ptr<bool> drawing_;  // exists while a draw is at work
};

}  // namespace

Ref<UIBaseWnd> MakeGachaWnd() {
    return Varnis::MakeRef<GachaWnd>();
}

}  // namespace Quen

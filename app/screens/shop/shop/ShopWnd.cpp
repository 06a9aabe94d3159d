#include <optional>

#include "app/core/GameGlobal.h"
#include "app/core/Lang.h"
#include "app/core/Log.h"
#include "app/core/UITag.h"
#include "app/screens/shop/shop/BuyPage.h"
#include "app/screens/shop/shop/ContentsPage.h"
#include "app/ui/Lack.h"
#include "app/ui/OwnOutfit.h"
#include "app/ui/UIManager.h"
#include "app/ui/Utilities.h"
#include "app/ui/content/RowOf.h"
#include "app/ui/content/TurnByFinger.h"
#include "app/ui/tips/FloatingTipsManager.h"
#include "app/ui/widgets/CommonLeftTabNew.h"
#include "app/ui/widgets/CommonMhItem.h"
#include "app/ui/widgets/CommonTopCoinBar.h"
#include "client/modules/StoreModule.h"
#include "tables/sheets/KnownNumbers.h"

namespace Quen {

namespace {

using Kavra::Client::EventConstants;
using Kavra::Client::Modules::BagModule;
using Kavra::Client::Modules::StoreModule;
using Kavra::Data::GameDataManager;

// The shop. Goods stand on shelves, and clothes can be tried on.
class ShopWnd final : public UIBaseWnd {
public:
    void Close() override { CloseForGood(); }

protected:
    void OnAwake() override {
        OnTap("BackTitleBtn", [this] { Close(); });
        Part<CommonLeftTabNew>("Toggle")->InitComp(
            {{Lang("外观"), "tab_icon_hz_wg"}, {Lang("兑换"), "tab_icon_grxx_lscs"}},
            [this](int tab) { SelectTab(tab); }, 0, false);
        shelves_.Begin(
            Part<Kui::List>("select_list"),
            [](const Shelf& shelf, Kui::Component& row) {
                const std::string icon = shelf->Icon.Str();
                row.Child("icon")->SetIcon(Utilities::GetItemUrl(UITag::Common, icon + "2"));
                row.Child("icon2")->SetIcon(Utilities::GetItemUrl(UITag::Common, icon + "1"));
            },
            [this] { ShowShelf(); });
        goods_.Begin(
            Part<Kui::List>("show_item_list"),
            [](const Goods& goods, CommonMhItem& cell) { ShowGoods(goods, cell); }, [this] { Choose(); });
        inside_.Begin(Part<Kui::List>("reward_list"), [](const auto& item, CommonItem& cell) {
            cell.InitCommonItem(item.first, item.second);
            cell.SetNameVisible(false);
        });
        TurnByFinger(Part("btn_rotate"),
                     [this](float degrees) { Figure(Part<Kui::Graph>("role")).RotationModelY(degrees); });
        OnTap("btn_clear_clothes", [this] { TakeOff(); });
        OnTap("btn_look_all_reward", [this] { Page<ContentsPage>("ShopAllRewardWnd").Open(contents_); });
        OnTap("btn_buy", [this] { return Buy(); });
        OnEvent(EventConstants::OnShopSuccess, [this] { ListShelves(); });
        OnEvent(EventConstants::OnReconnectSuccess, [this] { return LookAgain(); });
        OwnOutfit::Instance().Changed.Add<&ShopWnd::OnOutfit>(this);
    }
    void OnShown() override {
        TakeOff();
        Part<CommonLeftTabNew>("Toggle")->ItemSelect(kClothes);
        shelves_.Fill({});
        goods_.Fill({});
        Unchoose();
        Begin(LookAgain());
    }

private:
    using Shelf = Varnis::Ref<StoreModule::StoreShelves>;
    using Goods = BuyPage::Goods;  // null for an empty cell

    // ---- Shelves

    // The shelves stay empty until the server has sent the limits, or has failed to, unless the player takes
    // a look before. After a lost connection, something may have been bought.
    Varnis::Task<> LookAgain() {
        co_await Here(limits_ = AskLimits());
        if (shelves_.Data().empty())
            ListShelves();
        else
            ListGoods();
        Page<BuyPage>("ShopBuyConfirmWnd").ShowLimit();
    }
    static Varnis::Task<> AskLimits() {
        try {
            co_await GameGlobal::StoreModule()->C2S_GetPurchaseRestrictions();
        } catch (const std::exception& error) {
            Log().Error("The shop does not know what can be bought", error);
        }
    }

    void SelectTab(int tab) {
        using namespace Kavra::Data::Items;
        tab_ = tab;
        Part<CommonTopCoinBar>("coin_bar")->SetItemId({tab == kClothes ? kCoins : kFragments, kDiamonds});
        ListShelves();
    }

    void ListShelves() {
        // Ids of the tabs in the design table.
        constexpr std::int32_t kAppearance = 2, kExchange = 5;
        shelves_.Fill(GameGlobal::StoreModule()
                          ->GetStoreShelvesList(tab_ == kClothes ? kAppearance : kExchange)
                          .value_or(std::vector<Shelf>()),
                      0);
        ShowShelf();
    }

    void ShowShelf() {
        const Shelf* const shelf = shelves_.Chosen();
        Part("shelves_name")->SetText(shelf ? Lang((*shelf)->Name) : "");
        Unchoose();
        ListGoods();
        const Goods first = goods_.Data().front();
        if (!first || IsClothes(*first)) return;
        goods_.List()->Select(0);
        Choose();
    }
    // What is chosen stays so, wherever it lies now.
    void ListGoods() {
        const Shelf* const shelf = shelves_.Chosen();
        std::vector<Goods> goods;
        if (shelf) goods = GameGlobal::StoreModule()->GetItemSortByType(**shelf);
        std::erase_if(goods, [](const Goods& one) { return !IsComplete(*one); });
        CommonMhItem::FillUp(goods);
        goods_.Fill(std::move(goods));
        SelectChosen();
        if (chosen_) Part<Kui::Button>("btn_buy")->SetEnabled(!IsEnough(*chosen_));
    }

    static bool IsComplete(const StoreModule::Store& goods) {
        const bool isComplete =
            GameDataManager::Instance().GetItemDetail(goods.ItemID) && goods.cost && goods.cost->Count() > 0;
        if (!isComplete) Log().Error("Nobody can buy " + std::to_string(goods.Id));
        return isComplete;
    }
    static bool IsClothes(const StoreModule::Store& goods) {
        return GameDataManager::Instance().GetAvatarTemplate(static_cast<std::uint32_t>(goods.ItemID)) !=
               nullptr;
    }

    static void ShowGoods(const Goods& goods, CommonMhItem& cell) {
        cell.Controller("isNull")->Select(goods ? "filled" : "empty");
        if (!goods) return;
        const auto price = Varnis::MakeRef<CommonMhItem::Item>();
        price->id = (*goods->cost)[0]->id;
        price->num = (*goods->cost)[0]->num;
        cell.InitComp(goods->ItemID, 0, price);
        cell.SetNum("");
        cell.SetShowPrice(true);
        cell.SetShowOwnerFlag(IsEnough(*goods));
    }
    // Whether the player already has as many as the bag can hold.
    static bool IsEnough(const StoreModule::Store& goods) {
        return goods.BagLimit > 0 &&
               GameGlobal::BagModule()->GetItemAmountByTemplateID(goods.ItemID) >= goods.BagLimit;
    }

    // ---- What is chosen

    void Choose() {
        const Goods goods = *goods_.Chosen();
        if (!goods || goods == chosen_) return SelectChosen();
        chosen_ = goods;
        const auto item = GameDataManager::Instance().GetItemDetail(goods->ItemID);
        const auto& price = (*goods->cost)[0];
        Part("clothes_name")->SetText(Lang(item->Name));
        Part("clothes_des")->SetText(Lang(item->Des));
        Part("cost_item")->SetIcon(Utilities::GetItemIconUrl(price->id));
        Part("cost_item")->SetText(std::to_string(price->num));
        Part<Kui::Button>("btn_buy")->SetEnabled(!IsEnough(*goods));
        if (IsClothes(*goods)) {
            SetPage("shows", "clothes");
            tried_->PutOn(static_cast<std::uint32_t>(goods->ItemID));
            ShowTried();
        } else {
            ShowThing(*item);
        }
    }
    void SelectChosen() {
        goods_.List()->Select(
            RowOf(goods_.Data(), [this](const Goods& one) { return one && one == chosen_; }));
    }
    void Unchoose() {
        chosen_ = nullptr;
        SetPage("shows", "look");
    }

    void ShowThing(const Kavra::Data::Rows::ItemInfo& item) {
        constexpr std::size_t kPlaces = 4;
        const auto shown = Part<CommonItem>("sell_gift_item");
        shown->InitCommonItem(item.Id, 1);
        shown->SetNameVisible(false);
        Varnis::HashMap<std::int32_t, std::int64_t> inside;
        BagModule::GetDropItems(item.DropId, inside);
        contents_.assign(inside.begin(), inside.end());
        SetPage("shows", contents_.empty() ? "thing" : "gift");
        inside_.Fill({contents_.begin(), contents_.begin() + std::min(kPlaces, contents_.size())});
    }

    // ---- What is tried on

    void OnOutfit() {
        if (IsHere()) TakeOff();
    }
    void TakeOff() {
        tried_ = OwnOutfit::Instance().Get();
        ShowTried();
        if (chosen_ && IsClothes(*chosen_)) {
            Unchoose();
            SelectChosen();
        }
    }
    void ShowTried() {
        const auto worn = tried_->Worn();
        Part("avatar_value/value")
            ->SetText(std::to_string(GameDataManager::Instance().GetAvatarValue(*worn)));
        UIManager::SwitchBg(*View(), tried_->Worn(AvatarPart::Skeleton));
        ShowFigure(Part<Kui::Graph>("role"), worn);
    }

    // ---- Buying

    Varnis::Task<> Buy() {
        const auto store = GameGlobal::StoreModule();
        co_await Here(limits_);
        // The request at the opening may have failed.
        if (chosen_ && !store->Restrictions->ContainsKey(chosen_->Id))
            co_await Here(store->C2S_GetPurchaseRestrictions());
        const Goods goods = chosen_;  // he may look at something else by now
        if (!goods || IsEnough(*goods)) co_return;
        const int count = co_await Here(Page<BuyPage>("ShopBuyConfirmWnd").Ask(goods));
        if (count == 0) co_return;
        const auto reply = co_await Here(store->RequestBuyShop(goods->Id, count));
        if (reply.IsSuccess()) {
            GameGlobal::Fire(EventConstants::OnShopSuccess);
        } else {
            using Kavra::Data::Info::ClientShopBuyResponse;
            const auto& price = (*goods->cost)[0];
            if (reply.Code() == ClientShopBuyResponse::CODE_ERROR_Insufficient_Item)
                TellLack(price->id, count * price->num);
            else
                FloatingTipsManager::Instance().Fire("购买失败");
        }
    }

    static constexpr int kClothes = 0;

    int tab_ = kClothes;
    Varnis::Task<> limits_;  // ends when they are known
    Rows<Shelf> shelves_;
    Rows<Goods, CommonMhItem> goods_;
    Goods chosen_;
    Rows<ContentsPage::Contents::value_type, CommonItem> inside_;
    ContentsPage::Contents contents_;
    std::optional<Dressing> tried_;
};

}  // namespace

Varnis::Ref<UIBaseWnd> MakeShopWnd() {
    return Varnis::MakeRef<ShopWnd>();
}

}  // namespace Quen

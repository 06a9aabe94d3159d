#include "app/core/UITag.h"
#include "app/ui/widgets/BaseItem.h"
#include "app/ui/widgets/CommonMhItem.h"
#include "app/ui/widgets/CommonTaskItem.h"
#include "tests/app/ui/WidgetTest.h"

namespace Quen {
namespace {

using Kavra::Data::GameDataManager;
using Varnis::MakeRef;

constexpr std::int32_t kCoins = 2, kDiamonds = 3, kTickets = 4, kUnknown = 999'999;

class CellsTest : public WidgetTest {};

TEST_F(CellsTest, AnItemShowsWhatItIsAndHowMany) {
    const auto cell = Show<CommonItem>("common_item");
    cell->InitCommonItem(kDiamonds, 9'999'999);
    EXPECT_EQ(cell->Child("icon")->Icon(), "ui://Common2Package/diamond");
    EXPECT_EQ(cell->Child("quality")->Icon(), "ui://CommonPackage/icon_bg3");
    EXPECT_EQ(cell->Child("name")->Text(), GameDataManager::Lang("item_3"));
    EXPECT_EQ(cell->Text(), "9999999");
    EXPECT_EQ(cell->Num(), 9'999'999);
    // The price tag has a picture and a number only.
    const auto price = Show<CommonItem>("common_item2");
    price->InitCommonItem(kCoins, 680);
    price->SetNameVisible(false);
    EXPECT_EQ(price->Text(), "680");

    cell->InitCommonItem(kUnknown, 1);
    EXPECT_EQ(cell->Child("icon")->Icon(), "ui://Common2Package/diamond");
}

TEST_F(CellsTest, AnItemOfThePlayerFollowsHisBag) {
    LogIn("ann");
    const auto cell = Show<CommonItem>("common_item");
    cell->InitSelf(kTickets, 20, true);
    EXPECT_EQ(cell->Text(), "0/20");
    Own(kTickets, 30);
    Own(kDiamonds, 7);
    EXPECT_EQ(cell->Text(), "30/20");
    // Now the cell shows something else.
    cell->InitCommonItem(kTickets, 1);
    Own(kTickets, 1);
    EXPECT_EQ(cell->Text(), "1");
}

TEST_F(CellsTest, SmallCellsHaveTheSixQualities) {
    const auto cell = Show<BaseItem>("base_item");
    const auto row = MakeRef<Kavra::Data::Rows::ItemInfo>(*GameDataManager::Instance().GetItemDetail(kCoins));
    for (const auto& [quality, frame] : {std::pair(0, 0), {1, 1}, {5, 5}, {6, 0}, {-1, 0}}) {
        row->Quality = quality;
        cell->SetItemInfo(row);
        EXPECT_EQ(cell->Child("quality")->Icon(), "ui://CommonPackage/icon_bg" + std::to_string(frame));
    }
    const auto owned = client->BagModule->GetItemByTemplateID(kDiamonds);
    owned->Count = 12;
    cell->SetDetail(owned);
    EXPECT_EQ(cell->Child("quality")->Icon(), "ui://CommonPackage/common_icon_bg3");
    EXPECT_EQ(cell->Child("count")->Text(), "12");
    cell->ChangeCount(3);
    EXPECT_EQ(cell->Count(), 12);
}

TEST_F(CellsTest, GoodsHaveTheirPrice) {
    const auto goods = Show<CommonMhItem>("common_manghe");
    const auto price = MakeRef<Kavra::Data::Rows::Item>();
    price->id = kCoins;
    price->num = 680;
    goods->InitComp(kDiamonds, 10, price);
    goods->SetShowPrice(true);
    EXPECT_EQ(goods->Num(), "10");
    EXPECT_EQ(goods->Controller("showQuality")->Selected(), 3);
    EXPECT_EQ(goods->Child("cost_item")->Text(), "680");
    EXPECT_TRUE(goods->ShowPrice());
    EXPECT_FALSE(goods->ShowOwnerFlag());
    goods->InitComp(kUnknown, 1);
    EXPECT_EQ(goods->Num(), "10");
}

TEST_F(CellsTest, ATaskIsClaimedOnce) {
    manager.AddPackage(UITag::NewHandActivity);
    const auto task =
        root->Packages().Create("ui://NewHandActivityPackage/ActivityTaskItem").As<CommonTaskItem>();
    root->AddChild(task);
    const auto info = MakeRef<Kavra::Data::Info::TaskInfo>();
    info->id = 2002;
    info->status = Kavra::Data::Info::TaskStatus::Claimed;
    int claimed = 0;
    const auto tap = task->Child("claimBtn")->OnClick().Subscribe([&] { ++claimed; });
    task->SetData(info);
    Frame();
    EXPECT_EQ(task->Child("title")->Text(), GameDataManager::Lang("task_2002"));
    EXPECT_EQ(task->Child("rewardList/0")->Text(), "250");
    player.Tap("ActivityTaskItem/claimBtn");
    EXPECT_EQ(claimed, 1);

    info->status = Kavra::Data::Info::TaskStatus::Completed;
    task->SetData(info);
    EXPECT_THROW(player.Tap("ActivityTaskItem/claimBtn"), Varnis::InvalidOperationException);
    const auto unknown = MakeRef<Kavra::Data::Info::TaskInfo>();
    task->SetData(unknown);
    EXPECT_EQ(task->Child("title")->Text(), GameDataManager::Lang("task_2002"));
}

// An effect that never comes does no other harm, and an effect for a cell that is gone does not come back.
TEST_F(CellsTest, OnlyPreciousItemsShine) {
    const auto cell = Show<CommonItem>("common_item_big");
    const auto graph = cell->Child<CommonEffect>("effect")->EffectGraph();
    const auto shines = [&] { return graph->ShownObject() && graph->ShownObject()->IsActive(); };
    const auto until = [&](auto condition) { Varnis::StepUntil(condition, [&] { Frame(); }); };
    cell->InitCommonItem(5, 1);
    cell->PlayEffect();
    until(shines);
    cell->InitCommonItem(kDiamonds, 1);
    cell->PlayEffect();
    EXPECT_FALSE(shines());

    const auto effect = Show<CommonEffect>("CommonEffect");
    const auto first = effect->LoadEffect("vfx/ui/商城/结算/商城_恭喜获得", true);
    const auto second = effect->LoadEffect("vfx/ui/loading/loading", true);
    until([&] { return first.IsCompleted() && second.IsCompleted(); });
    EXPECT_FALSE(first.GetResult());
    EXPECT_EQ(effect->EffectGraph()->ShownObject(), second.GetResult());
    EXPECT_EQ(effect->LoadEffect("vfx/ui/loading/loading", false).GetResult(), second.GetResult());
    EXPECT_FALSE(second.GetResult()->IsActive());

    const auto missing = effect->LoadEffect("vfx/ui/loading/nothing", true);
    until([&] { return missing.IsCompleted(); });
    EXPECT_FALSE(missing.GetResult());
}

}  // namespace
}  // namespace Quen

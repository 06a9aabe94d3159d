#include "app/core/UITag.h"
#include "app/ui/redpoints/RedPointManager.h"
#include "client/modules/ActivityModule.h"
#include "tests/app/ui/Lobby.h"

namespace Quen {
namespace {

using Kui::Component;
using Kui::Ref;

class RedPointManagerTest : public Lobby {
protected:
    RedPointManagerTest() { Start(); }

    static bool HasDot(const Ref<Component>& view, const char* button) {
        const auto dot = view->Child<Component>(button)->TryChild("red_dot");
        return dot && dot->IsVisible();
    }
    static void Refresh(const Ref<Component>& view) {
        RedPointManager::Instance().ForceRefreshRedPointsByUITag(UITag::HUD, view);
    }
};

// Most points of the town have no button here, which does not disturb the others.
TEST_F(RedPointManagerTest, DotsStayUntilSomebodyHasLookedOrTakenAll) {
    LogIn("ann");
    Ref<Component> town = ViewWith({"btn_event", "btn_prixGame"});
    Refresh(town);
    Until([&] { return HasDot(town, "btn_event") && HasDot(town, "btn_prixGame"); });

    // The window is made anew.
    town->Dispose();
    town = ViewWith({"btn_event", "btn_prixGame"});
    Refresh(town);
    Until([&] { return HasDot(town, "btn_event") && HasDot(town, "btn_prixGame"); });

    player().Tap("btn_event");
    player().Tap("btn_prixGame");
    Until([&] { return !HasDot(town, "btn_prixGame"); });
    EXPECT_TRUE(HasDot(town, "btn_event")) << "the gifts of the day are still there";
    const auto& activities = GameGlobal::ActivityModule();
    for (const std::int32_t id : {101, 102, 103}) {
        const auto claim = activities->C2S_ClaimActivityTask(id, activities->ReadyTasks(id));
        Until([&] { return claim.IsCompleted(); });
    }
    Until([&] { return !HasDot(town, "btn_event"); });
}

TEST_F(RedPointManagerTest, TheNextPlayerSeesHisOwn) {
    LogIn("ann");
    const Ref<Component> town = ViewWith({"btn_prixGame"});
    Refresh(town);
    Until([&] { return HasDot(town, "btn_prixGame"); });
    player().Tap("btn_prixGame");
    Until([&] { return !HasDot(town, "btn_prixGame"); });

    const auto former = GameGlobal::Client();
    global->LogOut();
    Until([&] { return GameGlobal::Client() && GameGlobal::Client() != former; });
    LogIn("bob");
    Refresh(town);
    Until([&] { return HasDot(town, "btn_prixGame"); });
}

TEST_F(RedPointManagerTest, RowsOfListsHaveTheirsAgain) {
    LogIn("ann");
    const Ref<Component> bag = ViewWith({"row"});
    const auto row = bag->Child<Component>("row");
    auto& manager = RedPointManager::Instance();
    manager.ActiveComponent(row, true, 114);
    const auto dot = row->Child("red_dot");
    manager.ActiveComponent(row, false, 114);
    EXPECT_FALSE(HasDot(bag, "row"));
    manager.ActiveComponent(row, true, 114);
    EXPECT_TRUE(HasDot(bag, "row"));
    EXPECT_EQ(row->ChildCount(), 1);
    // The list shows something else in the row.
    manager.ActiveComponent(row, true, 22);
    EXPECT_EQ(row->Child("red_dot")->Position(), Kui::Vector2(376, -10));
    EXPECT_EQ(row->ChildCount(), 1);
    manager.ActiveComponent(ViewWith({"other"})->Child<Component>("other"), true, 999);
}

}  // namespace
}  // namespace Quen

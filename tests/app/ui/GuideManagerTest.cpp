#include "app/core/UITag.h"
#include "app/ui/tutorial/GuideManager.h"
#include "client/modules/ActivityModule.h"
#include "client/modules/GuideModule.h"
#include "client/modules/RaceModule.h"
#include "client/modules/RedPointModule.h"
#include "gate/server/Goods.h"
#include "gate/server/Seasons.h"
#include "tests/app/ui/Lobby.h"

namespace Quen {
namespace {

using Kui::Component;
using Kui::Ref;

class GuideManagerTest : public Lobby {
protected:
    GuideManagerTest() { Start(); }

    static void Refresh(const Ref<Component>& view, UITag tag = UITag::HUD) {
        GuideManager::Instance().RefreshByUITag(tag, view);
    }
    void GoTo(std::int32_t goal) {
        while (Step() != goal) {
            const auto step = GameGlobal::Client()->GuideModule->FinishGuide();
            Until([&] { return step.IsCompleted(); });
            ASSERT_TRUE(step.GetResult());
        }
    }
    static int Step() { return GameGlobal::Client()->GuideModule->CurrentGuideStepId; }
};

TEST_F(GuideManagerTest, ATapFinishesTheStepAndTapsItsTarget) {
    LogIn("ann");
    const Ref<Component> town = ViewWith({"btn_battle"});
    const auto battle = town->Child<Kui::Button>("btn_battle");
    int taps = 0;
    battle->OnClick().Add([&] { ++taps; });
    Refresh(town, UITag::Shop);
    EXPECT_FALSE(town->TryChild("guide"));

    battle->SetVisible(false);
    Refresh(town);
    Refresh(town);
    EXPECT_EQ(town->ChildCount(), 2);
    EXPECT_FALSE(town->Child("guide")->IsVisible());
    battle->SetVisible(true);
    Frame();
    Frame();
    EXPECT_TRUE(town->Child("guide")->IsVisible());
    battle->SetPosition({700, 300});
    EXPECT_NEAR(town->Child("guide")->Position().X, 700, 0.01);

    player().Tap("guide_ring");
    player().Tap("guide_ring");
    Until([&] { return taps == 1; });
    EXPECT_FALSE(town->TryChild("guide"));
    EXPECT_EQ(Step(), 1002);
}

TEST_F(GuideManagerTest, WhoHasGoneElsewhereBeforeTheAnswerTapsNothing) {
    LogIn("ann");
    const Ref<Component> town = ViewWith({"btn_battle"});
    int taps = 0;
    town->Child("btn_battle")->OnClick().Add([&] { ++taps; });
    Refresh(town);
    player().Tap("guide_ring");
    town->RemoveFromParent();
    Until([&] { return Step() == 1002 && !town->TryChild("guide"); });
    EXPECT_EQ(taps, 0);
}

TEST_F(GuideManagerTest, AStepThatFailedCanBeTappedAgain) {
    LogIn("ann");
    const Ref<Component> town = ViewWith({"btn_battle"});
    Refresh(town);
    server_.Change([](auto& rules) { rules.GameCode = 500; });
    player().Tap("guide_ring");
    for (int i = 0; i < 10; ++i) Frame();
    EXPECT_TRUE(town->TryChild("guide"));
    server_.Change([](auto& rules) { rules.GameCode = 200; });
    // The first tap may still have to fail.
    Until([&] {
        if (Step() != 1002) player().Tap("guide_ring");
        return Step() == 1002;
    });
}

TEST_F(GuideManagerTest, AStepComesAgainAfterItsWindowWasForgotten) {
    LogIn("ann");
    const Ref<Component> closed = ViewWith({"btn_battle"});
    Refresh(closed);
    closed->Dispose();
    const Ref<Component> town = ViewWith({"btn_battle"});
    Refresh(town);
    EXPECT_TRUE(town->TryChild("guide"));
}

TEST_F(GuideManagerTest, APresentIsPointedAtUntilItIsTaken) {
    constexpr std::int32_t kPresent = 1101, kBadge = 122, kActivity = 101;
    LogIn("ann");
    GoTo(kPresent);
    const auto client = GameGlobal::Client();
    auto& activities = *client->ActivityModule;
    const auto asked = activities.C2S_GetActivityInfo();
    Until([&] { return asked.IsCompleted(); });
    const auto badges = client->RedPointModule->Init();
    Until([&] { return badges.IsCompleted(); });
    const Ref<Component> town = ViewWith({"btn_event", "btn_wardrobe", "btn_quest"});
    int taps = 0;
    town->Child("btn_event")->OnClick().Add([&] { ++taps; });
    for (const int visit : {1, 2}) {
        Refresh(town);
        player().Tap("guide_ring");
        Until([&] { return taps == visit; });
        EXPECT_EQ(Step(), kPresent) << "he has only looked at it";
    }
    const auto taken = activities.C2S_ClaimActivityTask(kActivity, activities.ReadyTasks(kActivity));
    Until([&] { return taken.IsCompleted() && !client->RedPointModule->IsExistRedPoint(kBadge); });
    Refresh(town);
    Until([] { return Step() != kPresent; });
}

TEST_F(GuideManagerTest, OnlyARaceThatWasRunIsPraised) {
    constexpr std::int32_t kPraise = 1099;
    LogIn("ann");
    GoTo(kPraise);
    const Ref<Component> town = ViewWith({});
    Refresh(town);
    EXPECT_FALSE(town->TryChild("guide"));
    server_.WithPlayers([](Gate::Server::Players& players) {
        Gate::Server::Player& ann = *players.All().front();
        ann.Get<Kavra::Data::Proto::QuenRaceInfo>().TotalGround = 1;
        Gate::Server::Seasons::PushProfile(ann);
    });
    Until([] { return GameGlobal::RaceModule()->RaceInfo->TotalGround == 1; });
    Refresh(town);
    EXPECT_TRUE(town->TryChild("guide"));
}

// A window on a long screen with a notch.
TEST_F(GuideManagerTest, PiecesKeepTheirPlaceInTheWindowAndVeilsCoverTheScreen) {
    LogIn("ann");
    GameGlobal::Client()->GuideModule->CurrentGuideStepId = 1099;
    const Ref<Component> town = ViewWith({});
    town->SetSize({2400, 1080});
    town->SetPosition({90, 0});
    Refresh(town);
    const auto guide = town->Child<Component>("guide");
    ASSERT_EQ(guide->ChildCount(), 2);
    const auto& root = Kui::Root::Current();
    const Kui::Vector2 corner = guide->ChildAt(0)->To(root)(Kui::Vector2());
    EXPECT_NEAR(corner.X, 0, 0.01);
    EXPECT_EQ(guide->ChildAt(0)->Size(), root.Size());
    EXPECT_NEAR(guide->ChildAt(1)->Position().X, 620 * 1.25, 0.01);
}

// The guide leads to the wardrobe only when something new hangs there.
class GuideToClothesTest : public GuideManagerTest, public testing::WithParamInterface<bool> {};

TEST_P(GuideToClothesTest, WhatIsNotThereIsLeftOut) {
    constexpr std::int32_t kGlasses = 102001, kNewClothes = 114, kWardrobe = 1201, kTasks = 1202;
    LogIn("ann");
    const auto client = GameGlobal::Client();
    GoTo(kWardrobe);
    const Ref<Component> town = ViewWith({"btn_wardrobe", "btn_quest"});
    Refresh(town);
    EXPECT_FALSE(town->TryChild("guide")) << "nobody has looked yet";
    const auto badges = client->RedPointModule->Init();
    Until([&] { return badges.IsCompleted(); });
    if (GetParam()) {
        server_.WithPlayers([](Gate::Server::Players& players) {
            Gate::Server::Bags::Give(*players.All().front(), Gate::Server::Goods(kGlasses, 1),
                                     Gate::Server::Bags::ItemSourceEnum::GM);
        });
        Until([&] { return client->RedPointModule->IsExistRedPoint(kNewClothes); });
    }
    Refresh(town);
    Until([&] { return static_cast<bool>(town->TryChild("guide")); });
    EXPECT_EQ(Step(), GetParam() ? kWardrobe : kTasks);
}

INSTANTIATE_TEST_SUITE_P(Clothes, GuideToClothesTest, testing::Bool());

TEST_F(GuideManagerTest, WhatTheServerHasLeftOutAlreadyStopsNothing) {
    constexpr std::int32_t kWardrobe = 1201, kTasks = 1202;
    LogIn("ann");
    auto& guide = *GameGlobal::Client()->GuideModule;
    const auto badges = GameGlobal::Client()->RedPointModule->Init();
    Until([&] { return badges.IsCompleted(); });
    GoTo(kWardrobe);
    const std::int32_t block = guide.CurrentGuideBlockId, id = guide.CurrentGuideId;
    GoTo(kTasks);
    // As if the answer had been lost.
    guide.CurrentGuideStepId = kWardrobe;
    guide.CurrentGuideBlockId = block;
    guide.CurrentGuideId = id;
    const Ref<Component> town = ViewWith({"btn_wardrobe", "btn_quest"});
    Refresh(town);
    Until([&] { return static_cast<bool>(town->TryChild("guide")); });
    EXPECT_EQ(Step(), kTasks);
}

TEST_F(GuideManagerTest, TheNextPlayerBeginsAnew) {
    LogIn("ann");
    const Ref<Component> kept = ViewWith({"btn_battle"});
    Refresh(kept);
    const auto former = GameGlobal::Client();
    global->LogOut();
    Until([&] { return GameGlobal::Client() && GameGlobal::Client() != former; });
    EXPECT_FALSE(kept->TryChild("guide"));
    LogIn("bob");
    const Ref<Component> town = ViewWith({"btn_battle"});
    Refresh(town);
    EXPECT_TRUE(town->TryChild("guide"));
    // A step that leads nowhere shows nothing, and waits.
    const Ref<Component> empty = ViewWith({});
    Refresh(empty);
    EXPECT_EQ(empty->ChildCount(), 0);
}

}  // namespace
}  // namespace Quen

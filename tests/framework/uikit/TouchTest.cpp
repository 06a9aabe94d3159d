#include "framework/uikit/lists/List.h"
#include "framework/uikit/nodes/Graph.h"
#include "framework/uikit/nodes/Window.h"
#include "tests/framework/uikit/UiTest.h"

namespace Kui {
namespace {

constexpr const char* Tab = R"(Kind: button
Size: 100 100
Controllers:
  button: up down selected off
)";
constexpr const char* Wnd = R"(Size: 1920 1080
Close: bag
Controllers:
  tabs: shop bag
Children:
  shop: button
    Item: tab
    Selects: tabs shop
  bag: button
    Item: tab
    At: 200 0
    Selects: tabs bag
  rows: list
    At: 800 0
    Size: 100 400
    Row: tab
  note: text
    Size: 1920 1080
    Text: 12
    Style: body
)";

class TouchTest : public UiTest {
protected:
    void SetUp() override {
        Load({{"tab.txt", Tab}, {"Wnd.txt", Wnd}});
        window = Show("Wnd");
        shop = window->Child<Button>("shop");
        bag = window->Child<Button>("bag");
        for (const std::string_view event :
             {Events::TouchBegin, Events::TouchMove, Events::TouchEnd, Events::Click})
            shop->On(event).Add(story.Tells(std::string(event)));
    }
    void Finger(::Window::FingerPhase phase, const Vector2& place) {
        root->Hear(::Window::FingerChange{3, phase, {place.X, 1080 - place.Y}});
    }
    std::string WhyNot(std::string_view path) {
        try {
            player.Tap(path);
        } catch (const Varnis::InvalidOperationException& error) {
            return error.Message();
        }
        return "tapped";
    }

    Ref<Component> window;
    Ref<Button> shop, bag;
    Story story;
};

using enum ::Window::FingerPhase;

TEST_F(TouchTest, WhoHearsAFingerComeDownHearsItToItsEnd) {
    Finger(Began, {50, 50});
    EXPECT_EQ(shop->Controller("button")->SelectedPage(), "down");
    Finger(Moved, {900, 900});
    Finger(Ended, {250, 50});
    EXPECT_EQ(story.Take(), (Lines{"TouchBegin", "TouchMove", "TouchEnd"}));
    player.Tap("shop");
    EXPECT_EQ(story.Take(), (Lines{"TouchBegin", "TouchEnd", "Click"}));
}

TEST_F(TouchTest, TheRootHearsAllThatRises) {
    root->On(Events::TouchBegin).Add(story.Tells("begin"));
    root->OnClick().Add(story.Tells("click"));
    player.Tap("bag");
    EXPECT_EQ(story.Take(), (Lines{"begin", "click"}));
}

TEST_F(TouchTest, AFingerEndsWithoutAClickWhenItsNodeGoes) {
    const std::function<void()> ways[] = {[&] { window->SetVisible(false); },
                                          [&] { root->RemoveChild(window); }, [&] { shop->Dispose(); }};
    for (const auto& go : ways) {
        root->AddChild(window);
        window->SetVisible(true);
        Finger(Began, {50, 50});
        story.Take();
        go();
        EXPECT_EQ(story.Take(), Lines{"TouchEnd"});
        Finger(Ended, {50, 50});
        EXPECT_EQ(story.Take(), Lines{});
    }
}

// ---- A press counts for what one saw

class HastyPressTest : public TouchTest {
protected:
    HastyPressTest() {
        cover->SetColour({255, 255, 255, 255});
        cover->SetSize({100, 100});
    }
    // Presses "bag", 0.1 s after this has happened to "shop", on which one has pressed just before.
    bool ClicksAfter(const std::function<void()>& happens) {
        player.Pause();
        Press({50, 50});
        happens();
        player.Wait(0.1);
        story.Take();
        Press({250, 50});
        return !story.Take().empty();
    }
    void Press(const Vector2& place) {
        Finger(Began, place);
        Finger(Ended, place);
    }
    void SetUp() override {
        TouchTest::SetUp();
        bag->OnClick().Add(story.Tells("bag"));
    }

    const Ref<Graph> cover = MakeRef<Graph>();
};

TEST_F(HastyPressTest, DoesNotClickWhenTheButtonBeforeItHasGone) {
    const std::pair<const char*, std::function<void()>> ways[] = {
        {"closed", [&] { shop->RemoveFromParent(); }},
        {"hidden", [&] { shop->SetVisible(false); }},
        {"covered", [&] { root->AddChild(cover); }},
        {"covered by a button of its own",
         [&] {
             const auto inner = MakeRef<Button>();
             inner->SetSize({100, 100});
             shop->AddChild(inner);
         }},
        {"hidden for a moment",
         [&] {
             shop->SetVisible(false);
             player.Wait(0.05);
             shop->SetVisible(true);
         }},
        {"closed and opened again at once",
         [&] {
             window->RemoveChild(shop);
             window->AddChild(shop);
         }},
    };
    for (const auto& [way, go] : ways) {
        EXPECT_FALSE(ClicksAfter(go)) << way;
        window->AddChild(shop);
        shop->SetVisible(true);
        shop->RemoveAllChildren(true);
        cover->RemoveFromParent();
    }
    EXPECT_FALSE(ClicksAfter([&] { shop->Dispose(); }));
}

TEST_F(HastyPressTest, ClicksAtOnceWhileTheButtonStays) {
    EXPECT_TRUE(ClicksAfter([] {}));
    EXPECT_TRUE(ClicksAfter([&] { shop->SetEnabled(false); })) << "one still sees it";
    EXPECT_TRUE(ClicksAfter([&] {
        Press({700, 700});  // nothing is there
        root->AddChild(cover);
        cover->SetPosition({650, 650});
    }));
}

TEST_F(HastyPressTest, HammeringDoesNothingUntilOnePauses) {
    EXPECT_FALSE(ClicksAfter([&] { shop->SetVisible(false); }));
    for (const Vector2& place : {Vector2(250, 50), Vector2(700, 700), Vector2(250, 50)}) {
        player.Wait(0.25);
        Press(place);
        EXPECT_EQ(story.Take(), Lines{});
    }
    player.Pause();
    Press({250, 50});
    EXPECT_EQ(story.Take(), Lines{"bag"});
}

TEST_F(HastyPressTest, StillScrolls) {
    const auto list = window->Child<List>("rows");
    list->SetCount(40);
    EXPECT_FALSE(ClicksAfter([&] { shop->SetVisible(false); }));
    player.Drag("rows", {0, -200});
    EXPECT_GT(list->Scrolled().Y, 150);
}

// The skill of a runner goes when it is used, while the same thumb goes on jumping.
TEST_F(HastyPressTest, WhoeverHammersOnWhatActsAtOnceKeepsNobodyFromClicking) {
    root->AddChild(cover);
    cover->SetPosition({650, 650});
    cover->On(Events::TouchBegin).Add(story.Tells("jump"));
    EXPECT_FALSE(ClicksAfter([&] { shop->SetVisible(false); }));
    for (int i = 0; i < 3; ++i) {
        player.Wait(0.15);
        Press({700, 700});
    }
    EXPECT_EQ(story.Take(), (Lines{"jump", "jump", "jump"}));
    Press({250, 50});
    EXPECT_EQ(story.Take(), Lines{"bag"});
}

TEST_F(HastyPressTest, MeansTheRowThatOneSaw) {
    const auto list = window->Child<List>("rows");
    list->On(Events::RowClick).Add(story.Tells("row"));
    list->SetVirtual();
    list->SetCount(3);
    const auto press = [&] {
        player.Wait(0.1);
        Press({850, 50});
        return !story.Take().empty();
    };
    EXPECT_TRUE(press());
    list->SetCount(3);
    EXPECT_TRUE(press());
    list->SetCount(2);
    EXPECT_FALSE(press()) << "the first row now shows what the second one did";
    player.Pause();
    Finger(Began, {850, 50});
    list->SetCount(1);
    Finger(Ended, {850, 50});
    EXPECT_EQ(story.Take(), Lines{});
}

TEST_F(TouchTest, ButtonsAndPagesSelectEachOther) {
    window->Controller("tabs")->OnChange().Clear();
    player.Tap("bag");
    EXPECT_EQ(window->Controller("tabs")->SelectedPage(), "bag");
    EXPECT_TRUE(bag->IsSelected());
    window->Controller("tabs")->Select("shop");
    EXPECT_EQ(shop->Controller("button")->SelectedPage(), "selected");
    EXPECT_FALSE(bag->IsSelected());
}

TEST_F(TouchTest, ThePlayerTellsWhatIsInTheWay) {
    using Names = std::vector<std::string>;
    EXPECT_EQ(WhyNot("Wnd/bag"), "tapped");
    EXPECT_EQ(player.WhatCanBeTapped(), (Names{"shop", "bag"}));
    EXPECT_EQ(WhyNot("Wnd/sale"), "There is no \"Wnd/sale\" on the screen.");
    bag->SetEnabled(false);
    EXPECT_EQ(WhyNot("bag"), "\"Wnd/bag\" cannot be touched: it is not touchable.");
    bag->SetEnabled(true);
    bag->SetPosition({-200, 0});
    EXPECT_EQ(WhyNot("bag"), "\"Wnd/bag\" cannot be touched: it is off the screen.");
    bag->SetPosition({20, 20});
    EXPECT_EQ(WhyNot("shop"), "\"Wnd/shop\" cannot be touched: it is covered by \"Wnd/bag\".");
    EXPECT_EQ(player.WhatCanBeTapped(), Names{"bag"});
    window->SetVisible(false);
    EXPECT_EQ(WhyNot("shop"), "\"Wnd/shop\" cannot be touched: \"Wnd\" is hidden.");
}

TEST_F(TouchTest, ThePlayerDragsAndTypes) {
    std::vector<Vector2> ways;
    bag->On(Events::TouchMove).Add([&](const Ref<EventContext>& context) {
        ways.push_back(context->Touch().Place);
    });
    player.Drag("bag", {0, 60}, 0.05);
    EXPECT_EQ(ways, (std::vector<Vector2>{{250, 70}, {250, 90}, {250, 110}}));

    struct Input : Node {
        std::string Typed;
        void HearKeys(const ::Window::Event& event) override {
            if (const auto* const typed = std::get_if<::Window::TextTyped>(&event)) Typed += typed->text;
        }
    };
    EXPECT_THROW(player.Type("一"), Varnis::InvalidOperationException);
    const auto input = MakeRef<Input>();
    input->On(Events::FocusLost).Add(story.Tells("focus lost"));
    root->AddChild(input);
    root->SetFocus(input);
    player.Type("一二");
    root->SetFocus(nullptr);
    EXPECT_EQ(input->Typed, "一二");
    EXPECT_EQ(story.Take(), Lines{"focus lost"});
}

TEST_F(TouchTest, NothingLiesUnderThePointerBesideTheButtons) {
    Finger(Began, {700, 700});
    EXPECT_FALSE(root->IsPointerOnNode());
    Finger(Moved, {50, 50});
    EXPECT_TRUE(root->IsPointerOnNode());
    EXPECT_EQ(story.Take(), Lines{});
}

TEST_F(TouchTest, AWindowHasTheSizeOfItsContentAndItsCloseButton) {
    struct Shop : ::Kui::Window {
        int Closed = 0;
        void OnCloseButton() override { ++Closed; }
    };
    root->RemoveAllChildren(true);
    const auto opened = MakeRef<Shop>();
    opened->SetContent(root->Packages().Create("ui://Test/Wnd"));
    root->AddChild(opened);
    opened->SetSize({1600, 900});
    EXPECT_EQ(opened->Content()->Size(), Vector2(1600, 900));
    player.Tap("Wnd/bag");
    EXPECT_EQ(opened->Closed, 1);
    opened->SetCloseButton(opened->Content()->Child("shop"));
    player.Tap("Wnd/bag");
    player.Tap("Wnd/shop");
    EXPECT_EQ(opened->Closed, 2);
}

}  // namespace
}  // namespace Kui

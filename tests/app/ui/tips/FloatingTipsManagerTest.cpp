#include "app/ui/dialogs/CommonRewardWnd.h"
#include "app/ui/tips/FloatingTipsManager.h"
#include "client/modules/BagModule.h"
#include "framework/core/util/Utf16.h"
#include "framework/uikit/lists/Scroller.h"
#include "protocol/data/TaskEnums.schema.h"
#include "tests/app/ui/Lobby.h"

namespace Quen {
namespace {

using Kavra::Client::EventConstants;
using Kavra::Data::ItemSourceEnum;
using Kui::Ref;

class FloatingTipsManagerTest : public Lobby {
protected:
    FloatingTipsManagerTest() { Start(); }

    // The pieces on the layer, without the pool of short texts.
    std::vector<std::string> Shown() const {
        std::vector<std::string> names;
        for (const Ref<Kui::Node>& piece : layer->Children())
            if (piece->IsVisible() && piece->Position().X < layer->Size().X) {
                const std::string& address = piece.As<Kui::Component>()->Address();
                names.push_back(address.substr(address.rfind('/') + 1));
            }
        return names;
    }
    void Wait(double seconds) {
        for (; seconds > 0.001; seconds -= 0.05) application.Loop().Step(std::chrono::milliseconds(50));
    }

    FloatingTipsManager& tips = FloatingTipsManager::Instance();
    const Ref<UILayer> layer = UIManager::Instance().GetLayer(UILayerTag::Floating);
    using Names = std::vector<std::string>;
};

TEST_F(FloatingTipsManagerTest, AShortTextGrowsWithItsLines) {
    const auto heightOf = [&](const std::string& text) {
        tips.Fire(text);
        const auto item = layer->Children().back().Cast<CommonFloatingItem>();
        EXPECT_GE(item->Size().Y, item->Child("title")->Size().Y + 40) << text;
        return item->Size().Y;
    };
    const float usual = heightOf("short");
    EXPECT_GT(
        heightOf("This one is sold out. Come back tomorrow after five in the morning; there may be more!"),
        usual);
    EXPECT_EQ(heightOf("short again"), usual);
}

TEST_F(FloatingTipsManagerTest, OneShortTextShowsAtATime) {
    tips.Fire("first");
    Wait(0.5);
    tips.Fire("包含敏感字，请重新输入");
    EXPECT_EQ(Shown(), Names{"common_floating_item"});
    EXPECT_EQ(layer->Children().back()->Text(), "That word is not kind. Try another.");
    Wait(1.5);
    EXPECT_EQ(Shown(), Names{"common_floating_item"});
    Wait(0.2);
    EXPECT_EQ(Shown(), Names{});
    GameGlobal::Fire(EventConstants::Event_ErrorMessage);
    EXPECT_EQ(Shown(), Names{"common_floating_item"});

    Wait(2);
    // Those that wait for their turn would come into view when the window becomes very wide.
    for (const Ref<Kui::Node>& piece : layer->Children()) EXPECT_FALSE(piece->IsVisible());
    const int before = layer->ChildCount();
    std::vector<Ref<CommonFloatingItem>> items;
    for (std::size_t i = 0; i <= FloatingTipsManager::PoolMaxCapacity; ++i) items.push_back(tips.Alloc());
    for (const auto& item : items) tips.Free(item);
    EXPECT_TRUE(items.back()->IsDisposed());
    EXPECT_FALSE(items.front()->IsDisposed());
    EXPECT_GT(layer->ChildCount(), before);
}

TEST_F(FloatingTipsManagerTest, WhatAnAnswerAsksStays) {
    int answers = 0;
    tips.ShowTipDialog(
        "提示", "again?",
        [&] {
            tips.ShowTipDialog(
                "提示", "sure?", [&] { ++answers; }, nullptr, true);
        },
        nullptr, false);
    player().Tap("okBtn");
    EXPECT_EQ(Shown(), Names{"CommonTipDialog"});
    EXPECT_EQ(player().Find("infoTxt")->Text(), "sure?");
    // There is only one answer, whichever button gives it.
    player().Tap("closeDialogBtn");
    EXPECT_EQ(answers, 1);
    EXPECT_EQ(Shown(), Names{});

    tips.ShowTipDialog(
        "提示", "again?", [&] { ++answers; }, nullptr, false);
    player().Tap("cancelBtn");
    EXPECT_EQ(Shown(), Names{});
    tips.ShowTipDialog(
        "提示", "again?", [&] { ++answers; }, [&] { answers += 10; }, false);
    player().Tap("closeDialogBtn");
    EXPECT_EQ(answers, 11);
}

// No key of the last question decides about the next one.
TEST_F(FloatingTipsManagerTest, EnterAgreesToEachQuestionAndIsHeard) {
    std::string answers;
    const auto ask = [&] {
        tips.ShowTipDialog(
            "提示", "again?", [&] { answers += "yes "; }, [&] { answers += "no "; }, false);
    };
    ask();
    player().Strike(Window::Key::Return);
    const auto effect = layer->Children().back().As<CommonMouseClickEffect>();
    ASSERT_TRUE(effect);
    Until([&] { return effect->SceneObject()->GetComponent<Engine::AudioSource>()->IsPlaying(); });
    ask();
    for (const auto key : {Window::Key::Tab, Window::Key::Tab, Window::Key::Return}) player().Strike(key);
    ask();
    player().Strike(Window::Key::Return);
    EXPECT_EQ(answers, "yes no yes ");
}

TEST_F(FloatingTipsManagerTest, AdviceBeginsAtItsBeginning) {
    tips.ShowGamePlayDialog(20001);
    const auto text = player().Find("CommonGamePlayTips/infoTxt").As<Kui::Component>();
    text->SetSize({400, 100});
    Frame();
    text->Scrolling()->ScrollTo({0, 60});
    EXPECT_EQ(text->Scrolled().Y, 60);
    player().Tap("closeDialogBtn");
    EXPECT_EQ(Shown(), Names{});
    tips.ShowGamePlayDialog(20002);
    EXPECT_EQ(text->Scrolled().Y, 0);
    EXPECT_EQ(player().Find("CommonGamePlayTips/bg")->Text(), "About clubs");
    // There is no advice with this number.
    tips.ShowGamePlayDialog(7);
    EXPECT_EQ(player().Find("CommonGamePlayTips/bg")->Text(), "About clubs");
}

TEST_F(FloatingTipsManagerTest, AMaskKeepsFingersAway) {
    ViewWith({"btn_battle"});
    EXPECT_EQ(player().WhatIsInTheWay(player().Find("btn_battle")), "");
    tips.ShowGlobalMask();
    EXPECT_NE(player().WhatIsInTheWay(player().Find("btn_battle")), "");
    tips.HideGlobalMask();
    EXPECT_EQ(player().WhatIsInTheWay(player().Find("btn_battle")), "");
}

TEST_F(FloatingTipsManagerTest, WaitingCoversNoQuestion) {
    tips.ShowTipDialog("提示", "again?", nullptr, nullptr, true);
    tips.ShowSmallLoading();
    EXPECT_EQ(Shown().back(), "CommonTipDialog");
}

TEST_F(FloatingTipsManagerTest, ANewClientBeginsWithoutAnything) {
    tips.ShowTipDialog("提示", "again?", nullptr, nullptr, false);
    tips.Fire("hello");
    tips.ShowGlobalMask();
    tips.ShowSmallLoading();
    tips.ShowGamePlayDialog(20001);
    tips.CreateLongerDialogue({}, {}, {}, "", "Bo", "Hello", nullptr, nullptr);
    EXPECT_EQ(Shown().size(), 6);
    const Ref<GameGlobal::KavraClient> former = GameGlobal::Client();
    global->LogOut();
    Until([&] { return GameGlobal::Client() != nullptr && GameGlobal::Client() != former; });
    EXPECT_EQ(Shown(), Names{});
    GameGlobal::Fire(EventConstants::Event_ErrorMessage);
    EXPECT_EQ(Shown(), Names{"common_floating_item"});
}

struct GainsWnd : ToldWnd {
    void Show() override { Rewards = GetArgs<CommonRewardArgs>()->Rewards.size(), ++Count; }
    inline static std::size_t Rewards = 0;
    inline static int Count = 0;
};

TEST_F(FloatingTipsManagerTest, AWindowShowsWhatThePlayerGets) {
    GainsWnd::Count = 0;
    UIDefine::Instance().Factories["CommonRewardWnd"] = [] {
        return Varnis::Ref<UIBaseWnd>(Varnis::MakeRef<GainsWnd>());
    };
    // The town was built twice.
    tips.AddItemChange();
    tips.AddItemChange();
    const auto get = [&](ItemSourceEnum source, int count) {
        const auto notify = Varnis::MakeRef<Kavra::Data::Info::ItemChangeShowNotify>();
        notify->type = static_cast<int>(source);
        notify->changeItem = Varnis::MakeRef<Varnis::Array<Ref<Kavra::Data::Rows::Item>>>(count);
        for (auto& item : *notify->changeItem) item = Varnis::MakeRef<Kavra::Data::Rows::Item>();
        GameGlobal::BagModule()->ItemChangedNotification(notify);
    };
    get(ItemSourceEnum::GACHA_GET, 1);
    get(ItemSourceEnum::SHOP_BUY, 0);
    EXPECT_EQ(GainsWnd::Count, 0);
    get(ItemSourceEnum::SHOP_BUY, 2);
    EXPECT_EQ(GainsWnd::Count, 1);
    EXPECT_EQ(GainsWnd::Rewards, 2);
}

TEST_F(FloatingTipsManagerTest, EffectsShowWhenTheyAreThere) {
    const auto isThere = [&](const char* name) {
        const auto object = application.Scenes().Find(name);
        return object && object->IsActiveInScene();
    };
    EXPECT_EQ(tips.ShowTip("vfx/ui/loading/", "loading", false),
              tips.ShowTip("vfx/ui/loading/", "loading", false));
    Until([&] { return isThere("loading(Clone)"); });
    // The last wish counts, also for an effect that still loads.
    static_cast<void>(tips.ShowLoading());
    tips.HideLoading();
    Until([&] { return static_cast<bool>(application.Scenes().Find("commonload(Clone)")); });
    EXPECT_FALSE(isThere("commonload(Clone)"));
    Wait(0.1);
    EXPECT_FALSE(isThere("commonload(Clone)"));
    static_cast<void>(tips.ShowLoading());
    EXPECT_TRUE(isThere("commonload(Clone)"));

    // Clicks before the effect is loaded show nothing.
    Until([&] {
        tips.PlayClickEffect({100, 200, 0});
        return isThere("点击(Clone)");
    });
    const auto effect = layer->Children().back().As<CommonMouseClickEffect>();
    const Kui::Vector2 place = effect->ToScreen(Kui::Vector2());
    EXPECT_NEAR(place.X, 100, 0.1);
    EXPECT_NEAR(place.Y, Kui::Root::Current().ToScreen(Kui::Root::Current().Size()).Y - 200, 0.1);
    EXPECT_GT(effect->ParticleSystemLength(), 0.2);
    // Nothing of a tap lies over the window that it opens.
    UIDefine::Instance().Factories["SettingWnd"] = [] { return Ref<UIBaseWnd>(Varnis::MakeRef<ToldWnd>()); };
    UIManager::Instance().OpenUI(UITag::Setting);
    EXPECT_FALSE(isThere("点击(Clone)"));
}

TEST_F(FloatingTipsManagerTest, ACurtainClosesAndOpens) {
    bool isClosed = false;
    tips.ShowTurnRound([&] { isClosed = true; });
    Until([&] { return isClosed; });
    tips.IdleTurnRound();
    Wait(0.1);
    EXPECT_EQ(Shown(), Names{"TurnRound"});
    tips.CloseTurnRound();
    Until([&] { return Shown().empty(); });

    // The effect does not tell the next player that it has closed.
    isClosed = false;
    tips.ShowTurnRound([&] { isClosed = true; });
    const Ref<GameGlobal::KavraClient> former = GameGlobal::Client();
    global->LogOut();
    Until([&] { return GameGlobal::Client() != nullptr && GameGlobal::Client() != former; });
    EXPECT_EQ(Shown(), Names{});
    Wait(3);
    EXPECT_FALSE(isClosed);
}

class DialogPopTest : public FloatingTipsManagerTest {
protected:
    void Say(const std::string& line) {
        tips.CreateLongerDialogue(
            {"a", "b"}, {-1, 2}, {1, -1}, "", "Bo", line, [this] { story += "over "; },
            [this] { story += "next "; });
    }
    std::string Typed() {
        const auto words = player().Find("DialogPopComp/infoTxt").As<Kui::TextField>();
        const std::string text = words->Text();
        std::size_t end = 0;
        for (std::uint32_t i = 0; i < words->ShownLetters() && end < text.size(); ++i)
            end += Varnis::FirstCharacter(std::string_view(text).substr(end)).size;
        return text.substr(0, end);
    }

    std::string story;
};

TEST_F(DialogPopTest, WordsComeOneByOneAndStayForAWhile) {
    Say("Ab🦆c");
    EXPECT_EQ(Typed(), "A");
    Frame();
    Frame();
    EXPECT_EQ(Typed(), "Ab");
    Frame();
    EXPECT_EQ(Typed(), "Ab🦆");
    Frame();
    EXPECT_EQ(Typed(), "Ab🦆c");
    Wait(4.9);
    EXPECT_EQ(story, "");
    Wait(0.2);
    EXPECT_EQ(story, "over ");
    // A tap does not wait for the rest, and an empty line waits for a tap.
    Say("Second");
    player().Tap("fullscreen_bg_ClickBtn");
    EXPECT_EQ(story, "over over next ");
    const std::string typed = Typed();
    EXPECT_NE(typed, "Second");
    Say("");
    Wait(6);
    EXPECT_EQ(story, "over over next ");
    EXPECT_EQ(Typed(), typed);
    // A line that is over calls nobody.
    Say("x");
    Wait(0.2);
    tips.DelDialogPop();
    Wait(6);
    EXPECT_EQ(story, "over over next ");
}

TEST_F(DialogPopTest, OneCanReadAgainWhatWasSaid) {
    Say("First, and so much more that it takes a second line to tell you all about what happened here");
    Say("Second");
    player().Tap("histroyBtn");
    EXPECT_EQ(Shown(), Names{"DialogHistroyPopComp"});
    Frame();
    EXPECT_EQ(player().Find("infoList").As<Kui::List>()->Count(), 2);
    EXPECT_EQ(player().Find("infoList/1/infoTxt")->Text(), "Second");
    EXPECT_GT(player().Find("infoList/0")->Size().Y, player().Find("infoList/1")->Size().Y + 30);
    player().Tap("closeDialogBtn");
    EXPECT_EQ(Shown(), Names{"DialogPopComp"});
    Wait(0.5);
    EXPECT_EQ(Typed(), "Second");

    int skips = 0;
    struct Listening : Varnis::ListenerOwner {
        void OnSkip() { ++*Skips; }
        int* Skips;
    } listening;
    listening.Skips = &skips;
    ClientFollower client;
    client.Register<&Listening::OnSkip>(EventConstants::OnStoryOperaSkip, &listening);
    player().Tap("skipBtn");
    EXPECT_EQ(skips, 1);
    EXPECT_EQ(Shown(), Names{"DialogPopComp"});
    tips.DelDialogPop();
    Say("Anew");
    player().Tap("histroyBtn");
    EXPECT_EQ(player().Find("infoList").As<Kui::List>()->Count(), 1);
    // The scene may end meanwhile, which closes the list, too.
    tips.DelDialogPop();
    EXPECT_EQ(Shown(), Names{});
}

}  // namespace
}  // namespace Quen

/*
 * Checks how transitions described in a package's text move a component and its child over time.
 * The fixture creates the card without adding it to the root, so the tests decide when it comes on
 * the stage. They then advance the root by hand and compare the values that the transition has
 * set, while a Story collects the calls of the completions. Taking the story empties it, so a
 * later check sees only what is new.
 */
#include "tests/framework/uikit/UiTest.h"

namespace Kui {
namespace {

// "enter" lasts 2 s, until its last key, although the box arrives after 1 s.
constexpr const char* Card = R"(Size: 400 200
Children:
  box: graph
    At: 300 100
    Size: 40 40
    Keep: right
    Colour: Sky
Transitions:
  enter:
    box At:
      0: 300 180 as start
      1: 300 100 linear as end
    Alpha:
      0.5: 0.5
      2: 1 linear
  blink:
    ByItself: endless 0.5
    box Scale:
      0: 1 1
      1: 2 2 linear
)";

class TransitionTest : public UiTest {
protected:
    void SetUp() override {
        Load({{"card.txt", Card}});
        card = root->Packages().Create("ui://Test/card");
        box = card->Child("box");
        enter = card->Transition("enter");
    }
    // Game time and real time advance together here.
    void Step(double seconds) { root->Step(seconds, seconds); }

    Ref<Component> card;
    Ref<Node> box;
    Ref<Transition> enter;
    Story story;
};

TEST_F(TransitionTest, GoesFromTheFirstValuesToTheLast) {
    root->AddChild(card);
    enter->Play(story.Tells("end"));
    EXPECT_EQ(box->Position(), Vector2(300, 180));
    // The first key of the alpha lies at 0.5 s, but its value is set as soon as the transition
    // plays.
    EXPECT_EQ(card->Alpha(), 0.5f);
    Step(0.5);
    EXPECT_EQ(box->Position(), Vector2(300, 140));
    Step(0.75);
    EXPECT_EQ(box->Position(), Vector2(300, 100));
    // After 1.25 s the alpha is half way between its keys at 0.5 s and 2 s.
    EXPECT_FLOAT_EQ(card->Alpha(), 0.75f);
    EXPECT_TRUE(enter->IsPlaying());
    EXPECT_EQ(story.Take(), Lines{});
    Step(5);
    EXPECT_EQ(card->Alpha(), 1);
    EXPECT_FALSE(enter->IsPlaying());
    EXPECT_EQ(story.Take(), Lines{"end"});
}

TEST_F(TransitionTest, PlaysPartsSeveralTimesAndLater) {
    root->AddChild(card);
    enter->Play({.From = 0, .To = 0});
    EXPECT_EQ(box->Position(), Vector2(300, 180));
    EXPECT_FALSE(enter->IsPlaying());
    box->SetPosition({0, 0});
    // Two passes of 0.5 s follow the delay. After 1.25 s and 1.75 s they both stand at 0.5 s, and
    // the end at 0.75 s leaves the box at 180 - 0.75 * 80 = 120.
    enter->Play({.Times = 2, .Delay = 1, .From = 0.25, .To = 0.75}, story.Tells("end"));
    Step(0.9);
    EXPECT_EQ(box->Position(), Vector2(0, 0));
    Step(0.35);
    EXPECT_EQ(box->Position(), Vector2(300, 140));
    Step(0.5);
    EXPECT_EQ(box->Position(), Vector2(300, 140));
    EXPECT_EQ(story.Take(), Lines{});
    Step(0.25);
    EXPECT_EQ(box->Position(), Vector2(300, 120));
    EXPECT_EQ(story.Take(), Lines{"end"});
    enter->Play({.Times = Transition::Endless});
    // A pass takes 2 s, so 0.5 s remain after 500000 whole passes.
    Step(1e6 + 0.5);
    EXPECT_TRUE(enter->IsPlaying());
    EXPECT_EQ(box->Position(), Vector2(300, 140));
}

TEST_F(TransitionTest, BeginsOnTheStageAndStopsWhenItLeaves) {
    enter->Play(story.Tells("end"));
    // Off the stage the transition counts as playing, but its time stands still.
    Step(5);
    EXPECT_TRUE(enter->IsPlaying());
    root->AddChild(card);
    Step(0.5);
    EXPECT_EQ(box->Position(), Vector2(300, 140));
    const auto blink = card->Transition("blink");
    EXPECT_TRUE(blink->IsPlaying());
    Step(0.5);
    // "blink" began 0.5 s after the card was added, so it is half way from 1 to 2.
    EXPECT_EQ(box->Scale(), Vector2(1.5f));
    card->RemoveFromParent();
    EXPECT_FALSE(enter->IsPlaying());
    EXPECT_FALSE(blink->IsPlaying());
    Step(5);
    EXPECT_EQ(box->Position(), Vector2(300, 100));
    // Transitions that play automatically start again.
    root->AddChild(card);
    EXPECT_FALSE(enter->IsPlaying());
    Step(0.75);
    EXPECT_EQ(box->Scale(), Vector2(1.25f));
    enter->Play(story.Tells("end"));
    card->Dispose();
    enter->Play(story.Tells("end"));
    Step(5);
    EXPECT_EQ(story.Take(), Lines{});
}

TEST_F(TransitionTest, ItsCompletionMayBeginItAnewOrEndEverything) {
    root->AddChild(card);
    enter->Play([&] {
        story.Tells("once")();
        enter->Play([&] {
            story.Tells("twice")();
            card->Dispose();
        });
    });
    Step(2);
    // The completion has already begun the second play, which sets its first values at once.
    EXPECT_EQ(box->Position(), Vector2(300, 180));
    Step(1.5);
    EXPECT_EQ(story.Take(), Lines{"once"});
    Step(0.5);
    EXPECT_EQ(story.Take(), Lines{"twice"});
    EXPECT_TRUE(box->IsDisposed());
}

TEST_F(TransitionTest, CodeSetsValuesByTheirNames) {
    root->AddChild(card);
    enter->SetValue("end", Vector2(0, 180));
    enter->PlayByItself(Transition::Endless);
    root->AddChild(card);
    card->RemoveFromParent();
    root->AddChild(card);
    Step(1);
    EXPECT_EQ(box->Position(), Vector2(0, 180));
    // Another card keeps the original values.
    const auto other = Show("card");
    other->Transition("enter")->Play();
    other->Transition("enter")->Stop(true);
    EXPECT_EQ(other->Child("box")->Position(), Vector2(300, 100));
    enter->SetValue("nowhere", 1);
    EXPECT_FALSE(card->Transition("leave"));
    EXPECT_FALSE(card->TryTransition("leave"));
    const auto missing = MissingNames::Take();
    // SetValue and Transition record an unknown name, but TryTransition does not.
    ASSERT_EQ(missing.size(), 2u);
    EXPECT_EQ(missing[0].Path, "enter/nowhere");
    EXPECT_EQ(missing[1].Kind, "Transition");
}

TEST_F(TransitionTest, KeepsItsDistanceToTheSideOnOtherScreens) {
    root->AddChild(card);
    card->SetSize({500, 200});
    // The box stays 60 from the right side: 400 - 300 - 40 = 500 - 400 - 40. The keys of a
    // transition move by the same 100.
    EXPECT_EQ(box->Position(), Vector2(400, 100));
    enter->Play();
    EXPECT_EQ(box->Position(), Vector2(400, 180));
    card->SetSize({400, 200});
    Step(2);
    EXPECT_EQ(box->Position(), Vector2(300, 100));
}

}  // namespace
}  // namespace Kui

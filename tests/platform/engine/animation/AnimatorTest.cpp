/*
 * Checks how an Animator turns a controller's states, fades, parameters and layers into positions
 * of bones. The clips move a single bone up or down, so one height tells which clips have a share
 * in the pose and how large it is. The fixture builds the controller but sets it only in Start, so
 * a test can change states and layers first. After that, Play, CrossFade and Set make requests,
 * and Frame lets time pass and poses the bones.
 */
#include <gtest/gtest.h>
#include <limits>
#include <stdexcept>

#include "platform/engine/Application.h"
#include "platform/engine/animation/Animator.h"

namespace Engine {
namespace {

using namespace std::chrono_literals;

// A clip that moves only one bone, from one height to another.
std::shared_ptr<AnimationClip> Lift(const char* name, float from, float to, float length,
                                    const char* bone = "arm") {
    auto clip = std::make_shared<AnimationClip>();
    clip->SetName(name);
    clip->Length = length;
    clip->Bones = {bone};
    // Two poses with one position each: the first at the beginning of the clip, the second at its
    // end, with the heights between them blended. Rise goes from 0 to 8 in 4 seconds, which is 2
    // per second.
    clip->Poses = {{{0, from, 0}}, {{0, to, 0}}};
    return clip;
}

AnimatorController::State StateOf(const char* name, std::shared_ptr<AnimationClip> clip) {
    AnimatorController::State state;
    state.Name = name;
    state.Motion.Clip = std::move(clip);
    return state;
}

class AnimatorTest : public testing::Test {
protected:
    AnimatorTest() {
        controller->Parameters = {{"Speed", AnimatorController::Kind::Number, 0},
                                  {"Fast", AnimatorController::Kind::Number, 1},
                                  {"Jump", AnimatorController::Kind::Trigger, 0}};
        // The last three values are the bones that the layer is limited to, whether it adds to the
        // layers below, and its weight. An empty list of bones sets no limit.
        AnimatorController::Layer base{"Base", {}, {}, {}, false, 1};
        base.States = {StateOf("Rest", Lift("rest", 0, 0, 1)), StateOf("High", Lift("high", 10, 10, 2)),
                       StateOf("Low", Lift("low", -10, -10, 1)), StateOf("Rise", Lift("rise", 0, 8, 4))};
        // Mixes two clips by Speed: slow alone at 0, run alone at 4. Fast multiplies the pace of
        // the state. Walk is added last and is therefore States[4], while Rest comes first and is
        // where the layer begins.
        AnimatorController::State walk = StateOf("Walk", nullptr);
        walk.Motion.Parameters = {"Speed", ""};
        walk.Motion.Mixed = {{Lift("slow", 1, 1, 1), {}, {}, {0, 0}}, {Lift("run", 3, 3, 3), {}, {}, {4, 0}}};
        walk.SpeedParameter = "Fast";
        base.States.push_back(walk);
        controller->Layers.push_back(base);
        animator = figure->AddComponent<Animator>();
        // The height at rest, which differs from all the clips of the base layer, so a bone left
        // alone can be told from a posed one.
        arm->Transform().SetLocalPosition({0, 5, 0});
    }
    void Start() { animator->SetController(controller); }
    float Height() const { return arm->Transform().LocalPosition().Y; }
    void Frame(std::chrono::milliseconds time) { application.Loop().Step(time); }

    // Declared before the application, whose log function counts into it.
    int errors = 0;
    Application application{
        {.show = [](const std::string&) {},
         .log = [this](LogLevel level, const std::string&) { errors += level == LogLevel::Error; }}};
    Scenes& scenes = application.Scenes();
    Handle<GameObject> figure = scenes.Create("figure");
    Handle<GameObject> body = scenes.Create("body", *figure);
    Handle<GameObject> arm = scenes.Create("arm", *body);
    std::shared_ptr<AnimatorController> controller = std::make_shared<AnimatorController>();
    Handle<Animator> animator;
};

TEST_F(AnimatorTest, WhatCodePlaysCountsAtOnceAndTimeGoesOnBeyondTheEnd) {
    animator->Play("High");
    // Without a controller, Play has no effect and is not an error: the count at the end of this
    // test covers the unknown name alone.
    EXPECT_EQ(animator->Current().Hash, 0);
    Start();
    animator->Play("Rise");
    EXPECT_EQ(animator->Current().Hash, NameHash("Rise"));
    EXPECT_EQ(animator->Current().PathHash, NameHash("Base.Rise"));
    EXPECT_EQ(animator->Current().Length, 4);
    Frame(100ms);
    // The first frame shows the beginning of the clip, and its 100 ms do not count. The second
    // that follows is a quarter of the clip: 8 / 4 = 2.
    EXPECT_EQ(Height(), 0);
    Frame(1s);
    EXPECT_NEAR(Height(), 2, 1e-4f);
    Frame(4s);
    // Five seconds of a clip of four give 1.25. The time keeps counting the rounds, while the pose
    // starts over and shows the quarter again.
    EXPECT_NEAR(animator->Current().Time, 1.25f, 1e-5f);
    EXPECT_NEAR(Height(), 2, 1e-4f);

    animator->Play("Nobody");
    // An unknown name leaves the current state running and writes an error.
    EXPECT_EQ(animator->Current().Hash, NameHash("Rise"));
    EXPECT_EQ(errors, 1);
}

TEST_F(AnimatorTest, ANewFadeBeginsFromThePoseThatShowsAndTakesThePlaceOfTheTarget) {
    Start();
    Frame(0ms);
    animator->CrossFade(NameHash("High"), 2);
    EXPECT_EQ(animator->Current().Hash, NameHash("Rest"));
    EXPECT_EQ(animator->Next().Hash, NameHash("High"));
    Frame(1s);
    // Halfway from Rest at 0 to High at 10.
    EXPECT_NEAR(Height(), 5, 1e-4f);
    animator->CrossFade(NameHash("Low"), 1);
    // Rest stays the current state though High already had half the pose; only the target is
    // exchanged.
    EXPECT_EQ(animator->Current().Hash, NameHash("Rest"));
    EXPECT_EQ(animator->Next().Hash, NameHash("Low"));
    Frame(0ms);
    EXPECT_NEAR(Height(), 5, 1e-4f);
    Frame(500ms);
    // The new fade begins from the height shown, 5, and not from Rest: halfway to -10 is 5 - 7.5 =
    // -2.5. Beginning from 0 would give -5.
    EXPECT_NEAR(Height(), -2.5f, 1e-4f);
    Frame(500ms);
    EXPECT_EQ(animator->Current().Hash, NameHash("Low"));
    EXPECT_FALSE(animator->IsFading());
    EXPECT_EQ(Height(), -10);

    animator->CrossFadeByLength(NameHash("High"), 0.5f);  // half of the clip's two seconds
    // The fade takes 0.5 * 2 = 1 second, so 999 ms are just too few and 1001 ms enough.
    Frame(999ms);
    EXPECT_TRUE(animator->IsFading());
    Frame(2ms);
    EXPECT_FALSE(animator->IsFading());
}

TEST_F(AnimatorTest, ParametersMixMotionsSetTheirSpeedAndStartTransitions) {
    AnimatorController::Layer& base = controller->Layers[0];
    // Fades from Walk to High within half a second once Speed is above 9.
    base.States[4].Transitions = {{"High", {{"Speed", AnimatorController::Test::Above, 9}}, 0.5f, 0}};
    // Applies whatever state is current and takes no time, so Low is current in the same frame.
    base.FromAnywhere = {{"Low", {{"Jump", AnimatorController::Test::On, 0}}, 0, 0}};
    Start();
    animator->Play("Walk");
    animator->Set("Speed", 1);
    Frame(0ms);
    // Speed 1 lies a quarter of the way from 0 to 4, so run has a share of 0.25: the height is
    // 0.75 * 1 + 0.25 * 3 = 1.5, and the length is mixed in the same way.
    EXPECT_NEAR(Height(), 1.5f, 1e-4f);
    EXPECT_NEAR(animator->Current().Length, 1.5f, 1e-4f);
    animator->Set("Fast", 2);
    Frame(1500ms);
    // 1.5 seconds at double pace are 3 seconds of a motion that lasts 1.5, hence two rounds.
    EXPECT_NEAR(animator->Current().Time, 2, 1e-4f);
    animator->Set("Speed", 10);
    Frame(1ms);
    EXPECT_EQ(animator->Next().Hash, NameHash("High"));
    Frame(500ms);
    animator->Set("Jump", 1);
    Frame(1ms);
    EXPECT_EQ(animator->Current().Hash, NameHash("Low"));
    // A trigger is used up by the transition it starts; otherwise Low would be entered again and
    // again.
    EXPECT_EQ(animator->Get("Jump"), 0);
}

TEST_F(AnimatorTest, LayersMoveTheirBonesOrAddToThoseBelow) {
    const auto leg = scenes.Create("leg", *figure);
    // Limited to body and what hangs below it. That includes the arm but not the leg, which hangs
    // directly on the figure.
    AnimatorController::Layer upper{"Upper", {}, {}, {"body"}, false, 1};
    upper.States = {StateOf("Nothing", nullptr), StateOf("Wave", Lift("wave", 20, 20, 1)),
                    StateOf("Kick", Lift("kick", 20, 20, 1, "leg"))};
    AnimatorController::Layer added{"Added", {}, {}, {}, true, 0.5f};
    added.States = {StateOf("Lean", Lift("lean", 7, 7, 1))};
    controller->Layers.push_back(upper);
    controller->Layers.push_back(added);
    Start();
    animator->Play("High");
    Frame(0ms);
    EXPECT_EQ(Height(), 11);  // the height at rest is 5, so Lean adds half of 2
    animator->Play("Wave", 1);
    Frame(0ms);
    // Wave replaces the 10 of the layer below, and Lean still adds its 1 on top: 20 + 1.
    EXPECT_EQ(Height(), 21);
    animator->Play("Kick", 1);
    Frame(0ms);
    EXPECT_EQ(leg->Transform().LocalPosition().Y, 0);
    // The leg is outside the layer, so Kick moves nothing, and the arm falls back to High plus
    // Lean.
    EXPECT_EQ(Height(), 11);
}

TEST_F(AnimatorTest, ACopyBeginsWithItsBonesAtRestAndIsPosedBeforeItIsDrawn) {
    Start();
    animator->Play("High");
    Frame(0ms);
    EXPECT_EQ(Height(), 10);
    const auto copy = scenes.Copy(*figure);
    const GameObject& copied = *copy->Transform().Find("body/arm");
    // The original stands at 10 when it is copied, but the copy must take over the rest height 5;
    // otherwise 10 would become its height at rest.
    EXPECT_EQ(copied.Transform().LocalPosition().Y, 5);
    float drawn = -1;
    const auto drawing =
        application.Loop().On(Phase::Draw, [&] { drawn = copied.Transform().LocalPosition().Y; });
    Frame(0ms);
    // Rest has posed the copy before Draw in its very first frame. The starting value -1 would
    // show that nothing was drawn.
    EXPECT_EQ(drawn, 0);
    EXPECT_EQ(copy->GetComponent<Animator>()->Current().Hash, NameHash("Rest"));
    EXPECT_EQ(Height(), 10);
}

TEST_F(AnimatorTest, MovesItsOwnObjectButNothingOfOtherAnimators) {
    const auto toy = scenes.Create("toy", *figure);
    toy->AddComponent<Animator>();
    const auto other = scenes.Create("arm", *toy);
    // Puts the toy before the body, so a search that entered other animators' objects would meet
    // the wrong arm first.
    toy->Transform().SetOrder(0);
    other->Transform().SetLocalPosition({0, 3, 0});
    // An empty bone name means the object that carries the animator.
    controller->Layers[0].States.push_back(StateOf("Fly", Lift("fly", 7, 7, 1, "")));
    Start();
    animator->Play("High");
    Frame(0ms);
    EXPECT_EQ(Height(), 10);
    EXPECT_EQ(other->Transform().LocalPosition().Y, 3);
    animator->Play("Fly");
    Frame(0ms);
    EXPECT_EQ(figure->Transform().LocalPosition().Y, 7);
    animator->SetController(nullptr);
    // Taking the controller away puts the bones back to their heights at rest, also the figure,
    // which Fly had moved.
    EXPECT_EQ(figure->Transform().LocalPosition().Y, 0);
    EXPECT_EQ(Height(), 5);
}

TEST_F(AnimatorTest, WhatIsNoNumberMovesNothing) {
    Start();
    animator->Set("Fast", std::numeric_limits<float>::quiet_NaN());
    animator->Play("Walk", 0, std::numeric_limits<float>::infinity());
    Frame(100ms);
    // Walk at Speed 0 shows slow alone, at height 1. Neither the pace that is no number nor the
    // infinite starting time reaches the state's time, which stays 0.
    EXPECT_EQ(Height(), 1);
    EXPECT_EQ(animator->Current().Time, 0);
}

TEST_F(AnimatorTest, RefusesNamesThatLeadNowhere) {
    controller->Layers[0].States[0].Transitions = {{"Heaven", {}, 0, 1}};
    // The target is looked up when the controller is set and not when the transition starts, and a
    // controller that is refused is not kept.
    EXPECT_THROW(Start(), std::invalid_argument);
    EXPECT_EQ(animator->Controller(), nullptr);
}

}  // namespace
}  // namespace Engine

/*
 * Raises events on a small tree of nodes and checks who hears them, in which order and for how
 * long. Listeners write words into the story, and taking the story returns them and leaves it
 * empty for the next step. The later tests end a node, a window or an owner in the middle of a
 * call, where a reference dropped too early would leave the running code without its object.
 */
#include "tests/framework/uikit/UiTest.h"

namespace Kui {
namespace {

// outer holds inner, so an event raised on inner can rise to outer. Neither is on the stage until
// a test adds outer to the root.
class EventListenerTest : public UiTest {
protected:
    Ref<Component> outer = MakeRef<Component>();
    Ref<Component> inner = MakeRef<Component>();
    Story story;

    void SetUp() override {
        outer->AddChild(inner);
        outer->SetName("outer");
    }
};

// Deriving from ListenerOwner ties listeners to the life of the object: once it is gone, raising
// the event no longer reaches it.
struct Screen : Varnis::ListenerOwner {
    int Clicks = 0;
    void OnClick() { ++Clicks; }
    Varnis::Task<> OnSlowClick(Ref<EventContext>) {
        ++Clicks;
        co_return;
    }
};

TEST_F(EventListenerTest, CallsTheFourKindsInTheirOrder) {
    EventListener& click = inner->OnClick();
    // The four kinds are added in the reverse of the order in which they are expected, so the
    // order must come from the kind and not from the time of adding.
    click.Add([&](Ref<EventContext>) -> Varnis::Task<> {
        story.Tells("task with context")();
        co_return;
    });
    click.Add([&]() -> Varnis::Task<> {
        story.Tells("task")();
        co_return;
    });
    click.Add(story.Tells("plain"));
    click.Add([&](const Ref<EventContext>& context) {
        EXPECT_EQ(context->Sender(), inner);
        EXPECT_EQ(std::any_cast<int>(context->Value()), 5);
        story.Tells("context")();
    });
    inner->Raise(Events::Click, 5);
    EXPECT_EQ(story.Take(), (Lines{"context", "plain", "task", "task with context"}));
}

TEST_F(EventListenerTest, HoldsEqualOnesOnceAndForgetsThemWithTheirOwner) {
    auto screen = std::make_unique<Screen>();
    // The second round adds the same methods of the same owner again. Each is held once, so one
    // click counts 2 and not 4. With the slow one removed, the next click adds 1, which makes 3.
    for (int i = 0; i < 2; ++i) {
        inner->OnClick().Add<&Screen::OnClick>(screen.get());
        inner->OnClick().Add<&Screen::OnSlowClick>(screen.get());
    }
    inner->Raise(Events::Click);
    EXPECT_EQ(screen->Clicks, 2);
    inner->OnClick().Remove<&Screen::OnSlowClick>(screen.get());
    inner->Raise(Events::Click);
    EXPECT_EQ(screen->Clicks, 3);
    screen.reset();
    // The owner is gone, so this must not touch its memory, and no listener may be left
    // afterwards.
    inner->Raise(Events::Click);
    EXPECT_TRUE(inner->OnClick().IsEmpty());
}

TEST_F(EventListenerTest, RisesToAllParentsOfItsBeginningUnlessStopped) {
    outer->On("Won").Add(story.Tells("outer"));
    // The path of the event is fixed when it begins: outer still hears it, though inner has left
    // outer by then.
    inner->On("Won").Add([&] { outer->RemoveChild(inner); });
    inner->Raise("Won");
    EXPECT_EQ(story.Take(), Lines{"outer"});

    outer->AddChild(inner);
    inner->On("Won").Add([](const Ref<EventContext>& context) { context->StopRising(); });
    inner->Raise("Won");
    EXPECT_EQ(story.Take(), Lines{});
    // Parents do not hear what a node reports about itself.
    outer->On(Events::Resized).Add(story.Tells("outer"));
    inner->SetSize({5, 5});
    EXPECT_EQ(story.Take(), Lines{});
}

TEST_F(EventListenerTest, AnErrorEndsTheEventOnly) {
    // The exception does not leave Raise, but it stops the rise, so outer hears nothing.
    inner->OnClick().Add([] { throw Varnis::InvalidOperationException("sold out"); });
    outer->OnClick().Add(story.Tells("outer"));
    inner->Raise(Events::Click);
    EXPECT_EQ(story.Take(), Lines{});
}

// ---- Lifetimes

TEST_F(EventListenerTest, WhoDisposesOfItsNodeEndsItsCall) {
    const std::weak_ptr<Node> left = inner.Shared();
    // The listener refers to its own node, but Dispose removes it, so the node is freed.
    inner->OnClick().Add([node = inner] { node->Dispose(); });
    // Disposing of the node in the first listener does not cut off the event that is under way:
    // the next listener and the parent still hear it. Only a later Raise is silent.
    inner->OnClick().Add(story.Tells("red point"));
    outer->OnClick().Add(story.Tells("outer"));
    inner->Raise(Events::Click);
    EXPECT_EQ(story.Take(), (Lines{"red point", "outer"}));
    inner->Raise(Events::Click);
    EXPECT_EQ(story.Take(), Lines{});
    inner = nullptr;
    EXPECT_TRUE(left.expired());
}

// A window that is held by nobody else while it closes itself.
struct Farewell : Component {
    // The exchange empties the holder, and the reference it returns ends with that statement. The
    // line after it still writes to a member, so whoever calls Leave must keep the window alive
    // until it returns.
    void Leave(Ref<Farewell>& holder) {
        std::exchange(holder, nullptr)->Dispose();
        Words += ", bye";
    }
    std::string Words = "See you";
};

TEST_F(EventListenerTest, WhoLetsGoOfItsWindowEndsItsCall) {
    using Begin = std::function<void(const Ref<Farewell>& window, std::function<void()> leave)>;
    // Three ways to reach Leave: from a click, from a delayed call that has the window as its
    // target, and from a step of a tween that does not know the window.
    const Begin ways[] = {[](const Ref<Farewell>& window, std::function<void()> leave) {
                              const Ref<Button> button = MakeRef<Button>();
                              window->AddChild(button);
                              button->OnClick().Add(leave);
                              button->Click();
                          },
                          [&](const Ref<Farewell>& window, std::function<void()> leave) {
                              root->Tweens().Call(0.1, leave).SetTarget(window);
                          },
                          [&](const Ref<Farewell>&, std::function<void()> leave) {
                              // A tween can step many times, but leave may run only once, because
                              // it holds a plain pointer to a window that is gone after the first
                              // call.
                              root->Tweens().Start(0, 1, 0.1).OnStep([leave, isOver = false]() mutable {
                                  if (!std::exchange(isOver, true)) leave();
                              });
                          }};
    for (const Begin& begin : ways) {
        Ref<Farewell> window = MakeRef<Farewell>();
        const std::weak_ptr<Node> left = window.Shared();
        root->AddChild(window);
        // The plain pointer adds no reference. A Ref captured here would keep the window alive by
        // itself, and the test would prove nothing.
        begin(window, [&window, screen = window.Get()] { screen->Leave(window); });
        player.Wait(0.2);
        EXPECT_TRUE(left.expired());
    }
}

TEST_F(EventListenerTest, ADisposedNodeIsEmptyAndSilent) {
    inner->SetName("inner");
    inner->Data = 7;
    inner->AddChild(MakeRef<Node>());
    const Ref<Node> child = inner->ChildAt(0);
    inner->Dispose();
    EXPECT_EQ(outer->ChildCount(), 0);
    EXPECT_TRUE(child->IsDisposed());
    // Searching in a disposed node must not count as a missing name.
    EXPECT_FALSE(inner->Child("gone"));
    EXPECT_FALSE(inner->Controller("gone"));
    // From here on, each change to the disposed node is ignored: it takes no size and no child,
    // and no parent takes it in. Only its name and its data stay readable.
    inner->SetSize({10, 10});
    inner->AddChild(MakeRef<Node>());
    outer->AddChild(inner);
    EXPECT_EQ(inner->Size(), Vector2());
    EXPECT_EQ(inner->ChildCount() + outer->ChildCount(), 0);
    EXPECT_EQ(inner->Name(), "inner");
    EXPECT_EQ(std::any_cast<int>(inner->Data), 7);
}

TEST_F(EventListenerTest, ANodeThatIsTakenOutKeepsItsChildrenAndListeners) {
    root->AddChild(outer);
    // These are added after the tree has entered the stage, so the first word is "left". inner
    // hears both events although only its parent is taken out and put back.
    inner->On(Events::StageLeft).Add(story.Tells("left"));
    inner->On(Events::StageEntered).Add(story.Tells("entered"));
    root->RemoveChild(outer);
    EXPECT_FALSE(inner->Stage());
    root->AddChild(outer);
    EXPECT_EQ(story.Take(), (Lines{"left", "entered"}));
}

}  // namespace
}  // namespace Kui

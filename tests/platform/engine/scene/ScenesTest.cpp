/*
 * Steps a whole Application frame by frame and compares what its scenes did with lists of lines in
 * the exact order expected. Recorder components write their events to a log, and a listener in the
 * fixture adds the application's errors to the same log, so the order between events and errors is
 * checked too. Widgets report through the show callback to a second list. Time passes only when a
 * test calls Frame(), which separates what happens at once from what waits for the next step.
 */
#include <chrono>
#include <gtest/gtest.h>
#include <limits>
#include <string>
#include <thread>
#include <vector>

#include "platform/engine/Application.h"
#include "platform/engine/scene/SceneSingleton.h"
#include "platform/engine/scene/Widgets.h"

namespace Engine {
namespace {

using namespace std::chrono_literals;

using Lines = std::vector<std::string>;

class ScenesTest : public testing::Test {
protected:
    Application::Settings Quiet() {
        return {.show = [this](const std::string& line) { shown.push_back(line); }};
    }
    void Frame() { application.Loop().Step(10ms); }

    // The order of these members matters: the application is built after both lists and destroyed
    // before them, because its callback writes to shown and recorders still write to log while it
    // ends.
    Lines log;
    Lines shown;
    Application application{Quiet()};
    Scenes& scenes = application.Scenes();
    const Varnis::Subscription errors =
        application.Log().Listen([this](LogLevel level, const std::string& text) {
            if (level == LogLevel::Error) log.push_back("error: " + text);
        });
};

class ScenesThreads : public ScenesTest {};

// Writes down the events of its object.
class Recorder : public Component {
public:
    Recorder(GameObject& object, Lines& log) : Component(object), log_(log) {}
    // Writes to the log directly and not through Record, so the hook in then does not run during
    // destruction. The log must outlive the component.
    ~Recorder() override { log_.push_back(Object().Name() + " freed"); }

    // Runs after the line is in the log, so a hook that throws or destroys the object does not
    // lose the event. The tests set it after AddComponent, thus it misses "created".
    std::function<void(const std::string& event)> then;

private:
    void OnCreated() override { Record("created"); }
    void OnStart() override { Record("start"); }
    void OnUpdate() override { Record("update"); }
    void OnDestroyed() override { Record("destroyed"); }
    // Returns false for other names than Fire, which lets a test see the error for a method that
    // nobody answers to.
    bool OnText(std::string_view method, const std::string& text) override {
        if (method == "Fire") Record("fire " + text);
        return method == "Fire";
    }

    void Record(const std::string& event) {
        log_.push_back(Object().Name() + " " + event);
        if (then) then(event);
    }

    Lines& log_;
};

// Leaves the log empty, so the next check sees only the lines written since.
Lines Take(Lines& log) {
    return std::exchange(log, {});
}

// The increment stands in the loop's step, so it runs on resuming and not on starting: Start goes
// as far as the first co_yield with steps unchanged, and each frame after that adds 1.
StepRoutine Count(int& steps) {
    for (;; ++steps) co_yield nullptr;
}

TEST_F(ScenesTest, ComponentsHearOfTheirLife) {
    const auto a = scenes.Create("a");
    a->AddComponent<Recorder>(log);
    EXPECT_EQ(Take(log), Lines{"a created"});
    Frame();
    EXPECT_EQ(Take(log), (Lines{"a start", "a update"}));
    a->SetActive(false);
    Frame();
    EXPECT_EQ(Take(log), Lines{});
    // Switching on again brings an update but no second "start".
    a->SetActive(true);
    Frame();
    EXPECT_EQ(Take(log), Lines{"a update"});
    // "destroyed" is written within this call, while the component itself lives until the next
    // frame, which brings "freed".
    a->Destroy();
    EXPECT_EQ(Take(log), Lines{"a destroyed"});
    Frame();
    EXPECT_EQ(Take(log), Lines{"a freed"});
}

// The component is freed only after its update has returned, so the hook and its captures stay
// valid although the handles are already empty.
TEST_F(ScenesTest, ADestroyedObjectIsGoneAtOnceThoughItsCodeStillRuns) {
    const auto a = scenes.Create("a");
    const Handle<Recorder> component = a->AddComponent<Recorder>(log);
    const Handle<Component> seenAsBase = component;
    component->then = [&](const std::string& event) {
        // Destroy sends "destroyed" through this same hook, which would otherwise enter itself
        // again.
        if (event != "update") return;
        a->Destroy();
        EXPECT_FALSE(a || component || seenAsBase);
        EXPECT_EQ(a, nullptr);
        EXPECT_EQ(scenes.Find("a"), nullptr);
        EXPECT_EQ(scenes.FindComponent<Recorder>(), nullptr);
        EXPECT_THROW(component->Object(), std::logic_error);
        log.push_back("still here");
    };
    Frame();
    EXPECT_EQ(log, (Lines{"a created", "a start", "a update", "a destroyed", "still here", "a freed"}));
}

TEST_F(ScenesTest, FindsTheOldestByNameAndByType) {
    const auto first = scenes.Create("same");
    const auto second = scenes.Create("same");
    EXPECT_EQ(scenes.FindComponent<Widget>(), nullptr);
    // Age counts by component and not by object: slider is added before text, though to the
    // younger object, so a search for Widget gives slider until that is destroyed. Being switched
    // off hides neither.
    const auto slider = second->AddComponent<Slider>();
    const auto text = first->AddComponent<TextLine>();
    first->SetActive(false);
    second->SetActive(false);
    EXPECT_EQ(scenes.Find("same"), first);
    EXPECT_EQ(scenes.FindComponent<Widget>(), slider);
    EXPECT_EQ(scenes.FindComponent<TextLine>(), text);
    EXPECT_EQ(first->GetComponent<Slider>(), nullptr);
    EXPECT_EQ(first->GetComponent<Widget>(), text);
    second->Destroy();
    EXPECT_EQ(scenes.FindComponent<Widget>(), text);
    EXPECT_EQ(scenes.FindComponent<Slider>(), nullptr);
}

TEST_F(ScenesTest, RoutinesEndWithTheirComponentOrWhenItsObjectIsSwitchedOff) {
    const auto a = scenes.Create("a");
    const auto component = a->AddComponent<Recorder>(log);
    int steps = 0;
    component->Routines().Start(Count(steps));
    Frame();
    a->SetActive(false);
    // Started on an inactive object, this routine adds nothing now or later, and the first one
    // does not come back either. After the four frames steps is 1, 1, 2 and 2.
    component->Routines().Start(Count(steps));
    Frame();
    EXPECT_EQ(steps, 1);
    a->SetActive(true);
    component->Routines().Start(Count(steps));
    Frame();
    EXPECT_EQ(steps, 2);
    a->Destroy();
    Frame();
    EXPECT_EQ(steps, 2);
}

TEST_F(ScenesTest, TheEndOfARoutineMaySwitchItsObjectOnAgain) {
    const auto a = scenes.Create("a");
    const auto first = a->AddComponent<Recorder>(log);
    const auto second = a->AddComponent<Recorder>(log);
    struct SwitchOn {
        Handle<GameObject> object;
        // Runs when the coroutine's frame is destroyed, here inside SetActive(false), so the
        // object is switched on while it is still being switched off.
        ~SwitchOn() { object->SetActive(true); }
    };
    const auto run = [](Handle<GameObject> object) -> StepRoutine {
        const SwitchOn atTheEnd{object};
        co_yield nullptr;
    };
    first->Routines().Start(run(a));
    a->SetActive(false);
    EXPECT_TRUE(a->IsActive());
    int steps = 0;
    // Shows that the other component can run routines again too, and that not just the object's
    // flag was restored.
    second->Routines().Start(Count(steps));
    Frame();
    EXPECT_EQ(steps, 1);
}

TEST_F(ScenesTest, AFailingComponentHarmsNoOther) {
    const auto a = scenes.Create("a")->AddComponent<Recorder>(log);
    scenes.Create("b")->AddComponent<Recorder>(log);
    // The error in "start" does not even cost the same component its "update" in that frame.
    a->then = [](const std::string& event) { throw std::runtime_error("no " + event); };
    log.clear();
    Frame();
    EXPECT_EQ(log,
              (Lines{"a start", "error: no start", "a update", "error: no update", "b start", "b update"}));
}

TEST_F(ScenesTest, ASceneReplacesAllThatIsNotKept) {
    scenes.Register(1, [this](Scenes& home) { home.Create("new")->AddComponent<Recorder>(log); });
    scenes.Register(2, [](Scenes&) { throw std::runtime_error("broken scene"); });
    scenes.Create("kept")->AddComponent<Recorder>(log);
    scenes.Find("kept")->KeepAcrossScenes();
    const auto old = scenes.Create("old");
    old->AddComponent<Recorder>(log);
    log.clear();
    // Load only takes the request; the old scene lives on until the next frame.
    const auto loading = scenes.Load(1);
    EXPECT_TRUE(old && !loading->IsDone());
    const Varnis::Subscription loaded = loading->OnCompleted([this] { log.push_back("loaded"); });
    Frame();
    // "kept start" comes this late because kept has had no frame before. Freeing waits until the
    // updates are over, so "old freed" is last.
    EXPECT_EQ(Take(log), (Lines{"old destroyed", "new created", "loaded", "kept start", "kept update",
                                "new start", "new update", "old freed"}));
    // A scene that throws while it is built still counts as done, and the previous one is gone by
    // then.
    const auto broken = scenes.Load(2);
    Frame();
    EXPECT_TRUE(broken->IsDone());
    EXPECT_EQ(Take(log), (Lines{"new destroyed", "error: broken scene", "kept update", "new freed"}));
    EXPECT_THROW(scenes.Load(7), std::out_of_range);
}

TEST_F(ScenesThreads, TextsReachNamedMethodsOnTheMainThread) {
    const auto component = scenes.Create("a")->AddComponent<Recorder>(log);
    scenes.Find("a")->AddComponent<TextLine>();
    log.clear();
    component->then = [this](const std::string&) {
        EXPECT_TRUE(application.Loop().MainThread()->IsCurrent());
    };
    // Sending delivers nothing by itself. The join makes sure that all three texts are waiting
    // before the log is checked.
    std::thread([this] {
        scenes.Send("a", "Fire", "text");
        scenes.Send("a", "Rain", "text");
        scenes.Send("b", "Fire", "text");
    }).join();
    EXPECT_EQ(log, Lines{});
    Frame();
    // Rain gives one error for the object, not one for each of its two components, and the texts
    // arrive before "start".
    EXPECT_EQ(log, (Lines{"a fire text", "error: The object a has no method Rain",
                          "error: There is no object b for Fire", "a start", "a update"}));
}

class Single : public Global::Common::SceneSingleton<Single> {
public:
    static constexpr std::string_view kFullTypeName = "Game.Single";
    using SceneSingleton::SceneSingleton;

    int inits = 0;

private:
    void Init() override { ++inits; }
};

TEST_F(ScenesTest, ASingletonIsMadeOnceOrComesWithAScene) {
    Single& made = Single::Instance();
    EXPECT_EQ(&Single::Instance(), &made);
    EXPECT_EQ(made.inits, 1);
    EXPECT_EQ(made.Object().Name(), "Game.Single");
    // The scene is empty, so the check after the frame shows that the instance survives a change
    // of scene.
    scenes.Register(0, [](Scenes&) {});
    scenes.Load(0);
    Frame();
    EXPECT_EQ(&Single::Instance(), &made);

    // With the first one gone, a Single added by hand takes its place. Instance() finds it even on
    // a switched-off object and neither makes another nor calls Init.
    made.Object().Destroy();
    const auto own = scenes.Create("own")->AddComponent<Single>();
    own->Object().SetActive(false);
    EXPECT_EQ(&Single::Instance(), own.Get());
    EXPECT_EQ(own->inits, 0);
}

TEST_F(ScenesTest, WidgetsShowEachChangeOnce) {
    const auto text = scenes.Create("state")->AddComponent<TextLine>();
    const auto slider = scenes.Create("progress")->AddComponent<Slider>();
    const auto button = scenes.Create("retry")->AddComponent<Button>();
    text->SetText("unpacking");
    text->SetText("unpacking");
    // Five values give three lines: 0.5 shows 50 %, 0.5001 rounds to the same and is left out, 7
    // is held at 100 %, -1 at 0 %, and NaN adds none.
    for (const float value : {0.5f, 0.5001f, 7.0f, -1.0f, std::numeric_limits<float>::quiet_NaN()})
        slider->SetValue(value);
    const Varnis::Subscription first = button->OnClick([this] { shown.push_back("first"); });
    const Varnis::Subscription second = button->OnClick([this] { shown.push_back("second"); });
    button->Click();
    button->SetVisible(false);
    button->Click();
    EXPECT_EQ(shown, (Lines{"state: unpacking", "progress: 50 %", "progress: 100 %", "progress: 0 %", "first",
                            "second", "retry: hidden"}));
}

TEST(ScenesEnd, DestroysTheYoungestFirstAndTakesNoNewObjects) {
    // Both stand outside the block so that lines still arrive while the application ends at its
    // closing brace.
    Lines log;
    Varnis::Subscription errors;
    {
        Application application;
        errors = application.Log().Listen([&](LogLevel, const std::string& text) { log.push_back(text); });
        for (const char* name : {"a", "b"}) {
            const auto component = application.Scenes().Create(name)->AddComponent<Recorder>(log);
            // No frame runs here, so the hook hears only "destroyed", and each refusal follows the
            // event that caused it.
            component->then = [&](const std::string&) { application.Scenes().Create("late"); };
        }
        log.clear();
    }
    const std::string refused = "The application is ending; there can be no new object late";
    // Freeing begins only after both objects have heard of their end, and it goes in the order of
    // creation.
    EXPECT_EQ(log, (Lines{"b destroyed", refused, "a destroyed", refused, "a freed", "b freed"}));
    EXPECT_THROW(Application::Current(), std::logic_error);
}

}  // namespace
}  // namespace Engine

/*
 * Tests the order and life of tasks in the queue, using steps that finish only when the test says
 * so. A started step puts itself into a static map, the test completes it by name with a toy, and
 * a later frame hands the toys to the receivers, which note what they hear. Since map and counter
 * are static, the fixture checks and clears them after each test. Step names must be unique within
 * a test, because the map is keyed by them.
 */
#include <gtest/gtest.h>
#include <map>

#include "framework/engine/resource/pool/ObjectPool.h"
#include "framework/engine/resource/tasks/ResourceSystemImpl.h"
#include "framework/engine/resource/tasks/TaskStepFor.h"
#include "tests/framework/engine/resource/Game.h"

namespace Code::System::Resource {
namespace {

using Lines = std::vector<std::string>;

class Toy final : public Pool::IPoolable {
public:
    // Goes up when a step makes a toy and down in Clear. It returns to zero only if each toy is
    // disposed of, even one that no receiver got.
    inline static int InUse = 0;

    void Clear() override { --InUse; }
    void Dispose() override {
        Clear();
        Pool::ObjectPool<Toy>::Release(*this);
    }
};

// A step that ends when the test makes its toy.
class ToyStep final : public TaskStepFor<Toy> {
public:
    inline static std::map<std::string, Pool::Pooled<ToyStep>> Started;

    void Init(CompletedHandler callback, std::string url) {
        TaskStepFor::Init(std::move(callback), std::move(url));
    }
    void Start(bool bAsync) override {
        EXPECT_TRUE(bAsync);
        // Stands for a step that cannot start. It never enters the map, so it cannot be finished.
        if (Url() == "broken") throw Varnis::Exception("The saw is blunt");
        EXPECT_TRUE(Started.emplace(Url(), *this).second);
    }
    void Finish() {
        ++Toy::InUse;
        Complete(Pool::ObjectPool<Toy>::Get());
    }
    void Dispose() override {
        Clear();
        Pool::ObjectPool<ToyStep>::Release(*this);
    }
};

class TaskQueueTest : public testing::Test {
protected:
    ~TaskQueueTest() override {
        EXPECT_EQ(Toy::InUse, 0);
        ToyStep::Started.clear();
    }

    void AddStep(std::int64_t task, const std::string& name, std::function<void()> then = nullptr) {
        // Captures copies, because the receiver runs after AddStep has returned. It gets the
        // number of the task along with a toy, but 0 when there is none.
        const auto receive = [=, this](std::int64_t serial, const Pool::Pooled<Toy>& toy) {
            heard_.push_back(name + (toy ? " toy" : " none"));
            EXPECT_EQ(serial, toy ? task : 0);
            toy.Dispose();
            // Comes after the toy was given back, so an exception from here cannot lose it.
            if (then) then();
        };
        tasks_.AddStep<ToyStep>(task, receive, name);
    }
    std::int64_t Add(const std::string& name, bool top = false, std::int16_t discardMS = 0) {
        const std::int64_t task = tasks_.Task(top, discardMS);
        AddStep(task, name);
        return task;
    }
    static void Finish(const std::string& name) { ToyStep::Started.at(name)->Finish(); }
    // The names come in alphabetical order, not in the order of starting, and finished steps stay
    // listed.
    static std::string Started() {
        std::string names;
        for (const auto& [name, _] : ToyStep::Started) names += name;
        return names;
    }
    Lines Heard() { return std::exchange(heard_, {}); }

    Game game_;
    ResourceSystemImpl& tasks_ = ResourceSystemImpl::Inst();
    Lines heard_;
};

TEST_F(TaskQueueTest, TenRunAtOnceAndTheLastOnTopIsTheNext) {
    for (const char name : std::string("abcdefghijkl")) Add({name});
    game_.Step();
    EXPECT_EQ(Started(), "abcdefghij");
    Add("x", true);
    Add("y", true);
    Finish("c");
    Finish("h");
    // Finishing a step does not call its receiver; the next frame does.
    EXPECT_EQ(Heard(), Lines());
    game_.Step();
    EXPECT_EQ(Heard(), (Lines{"c toy", "h toy"}));
    // Two places became free, and the tasks on top took both ahead of "k" and "l", which had
    // waited longer.
    EXPECT_EQ(Started(), "abcdefghijxy");
    for (const char name : std::string("abdefgijxy")) Finish({name});
    game_.Step();
    EXPECT_EQ(Started(), "abcdefghijklxy");
    tasks_.Dispose();
    // Ten receivers got their toys in the last frame, and the end of the queue answers the
    // remaining two.
    EXPECT_EQ(Heard().size(), 12u);
    EXPECT_FALSE(tasks_.GetTask(1));
    EXPECT_EQ(game_.Complaints(), Lines{"ResourceSystem Has Disposed!"});
}

TEST_F(TaskQueueTest, WhatWaitsTooLongIsDiscarded) {
    // These fill all ten places. Their limit of 200 ms passes without effect, since it counts only
    // for waiting tasks.
    for (int i = 0; i < 10; ++i) Add(std::to_string(i), false, 200);
    game_.Step();
    const auto patient = Add("patient"), hasty = Add("hasty", false, 500);
    const Varnis::Task<bool> end = tasks_.TaskAsync(hasty);
    game_.Step(4, std::chrono::milliseconds(100));
    EXPECT_FALSE(end.IsCompleted());
    // Four frames made 400 ms. This one reaches the 500 ms exactly, which is enough for a discard.
    // A limit of 0 lets "patient" wait on.
    game_.Step(1, std::chrono::milliseconds(100));
    EXPECT_EQ(Heard(), Lines{"hasty none"});
    EXPECT_FALSE(end.GetResult());
    EXPECT_FALSE(tasks_.GetTask(hasty));
    EXPECT_TRUE(tasks_.GetTask(patient));
    Add("absent", false, 500);
    // 40000 ms would wrap to -25536 in 16 signed bits and so seem to be below the limit.
    game_.Step(1, std::chrono::seconds(40));
    EXPECT_EQ(Heard(), Lines{"absent none"}) << "more milliseconds than 16 bits have";
    tasks_.Dispose();
}

TEST_F(TaskQueueTest, ACancelledTaskTellsItsReceiversAndFreesItsPlace) {
    const auto active = Add("active");
    AddStep(active, "part");
    const auto done = Add("done");
    game_.Step();
    const auto waiting = Add("waiting");
    const Varnis::Task<bool> end = tasks_.TaskAsync(done);
    // Both tasks now have toys that no frame has delivered. The cancel must take these back and
    // answer "none".
    Finish("active");
    Finish("done");
    for (const auto task : {waiting, active, done}) {
        tasks_.TaskCancel(task);
        EXPECT_FALSE(tasks_.GetTask(task));
        // A second cancel is ignored: no receiver hears anything twice.
        tasks_.TaskCancel(task);
    }
    EXPECT_EQ(Heard(), (Lines{"waiting none", "active none", "part none", "done none"}));
    EXPECT_FALSE(end.GetResult());
    game_.Step(2);
    EXPECT_EQ(Heard(), Lines());
    // The task is gone, so the receiver is answered at once instead of being left waiting.
    AddStep(done, "late");
    EXPECT_EQ(Heard(), Lines{"late none"});
    EXPECT_FALSE(tasks_.TaskAsync(done).GetResult());
    EXPECT_EQ(game_.Complaints(), Lines{"TASK NOT EXIST!"});
}

TEST_F(TaskQueueTest, AStepThatIsAddedLaterStartsAtOnce) {
    const auto task = Add("first");
    const Varnis::Task<bool> end = tasks_.TaskAsync(task);
    const Varnis::Task<bool> empty = tasks_.TaskAsync(tasks_.Task(false, 0));
    game_.Step();
    EXPECT_FALSE(empty.IsCompleted());
    Finish("first");
    AddStep(task, "second");
    // No frame has passed since the step was added, because its task was already running.
    EXPECT_EQ(Started(), "firstsecond");
    game_.Step();
    EXPECT_TRUE(empty.GetResult());
    // The first toy is ready but held back until all steps of the task are done. Then the
    // receivers are called in the order of adding.
    EXPECT_EQ(Heard(), Lines());
    Finish("second");
    game_.Step();
    EXPECT_EQ(Heard(), (Lines{"first toy", "second toy"}));
    EXPECT_TRUE(end.GetResult());
}

TEST_F(TaskQueueTest, ReceiversMayDoAnything) {
    const auto task = tasks_.Task(false, 0), neighbour = tasks_.Task(false, 0);
    AddStep(task, "thrower", [] { throw Varnis::Exception("A tantrum"); });
    // The failed start answers this receiver in the first frame, and the step that it adds still
    // belongs to the running task.
    AddStep(task, "broken", [&] { AddStep(task, "spare"); });
    AddStep(task, "canceller", [&] {
        tasks_.TaskCancel(neighbour);
        // The task cancels itself while its toys are being handed out. The later receivers still
        // get theirs, but a step added now is answered with none at once.
        tasks_.TaskCancel(task);
        AddStep(task, "late");
        Add("new");
    });
    AddStep(task, "last");
    AddStep(neighbour, "neighbour");
    game_.Step();
    EXPECT_EQ(Heard(), Lines{"broken none"});
    for (const auto& name : {"thrower", "canceller", "last", "spare", "neighbour"}) Finish(name);
    tasks_.GetTask(task);
    game_.Step();
    EXPECT_EQ(Heard(), (Lines{"thrower toy", "canceller toy", "neighbour none", "late none", "last toy",
                              "spare toy"}));
    EXPECT_EQ(game_.Complaints(), (Lines{"The saw is blunt", "A tantrum"}));
    // This works only because "new", added during the last frame, was also started in it.
    Finish("new");
    game_.Step();
    EXPECT_EQ(Heard(), Lines{"new toy"});
}

}  // namespace
}  // namespace Code::System::Resource

/*
 * Checks how events run: triggers measure time, conditions decide, and actions follow at once or
 * after a delay. Most tests bind events built in short form, let time pass, and read counters that
 * the actions keep in environment variables, while `Failures` counts the errors that reached the
 * host. Events are also started directly with TestAndDoAction, and then an error goes to the
 * caller instead. Time is simulated, so the expected counts follow from the milliseconds passed to
 * the host and not from the speed of the machine.
 */
#include <gtest/gtest.h>
#include <limits>

#include "framework/scripts/ArrayValues.schema.h"
#include "tests/framework/core/base/ErrorOf.h"
#include "tests/framework/scripts/Scripted.h"

namespace Varnis::EventTrigger::Data {
namespace {

using namespace Formula;

constexpr std::int32_t Highest = std::numeric_limits<std::int32_t>::max();

// Adds `more` to a variable of the environment.
Ref<AbstractAction> Add(const char* variable, const Varnis::Value& more = 1) {
    // The variable is read when the action runs, not when it is built. One that does not exist yet
    // counts as 0, so the first run writes 1. `more` can be a number or a node that is computed in
    // each run.
    const auto sum =
        New<IntegerValue_IntegerOP>(New<GetEnvironmentAsInteger>(variable), NumericOP::ADD, more);
    return New<SetEnvironmentInteger>(variable, sum);
}

// The first tick comes after a full second, not at time 0. One long update makes up for all its
// ticks: 3000 ms give three.
Ref<AbstractTrigger> EverySecond() {
    return New<TimePeriodic>(1.0F);
}

// An action that calls a function of the test.
class Does : public AbstractAction {
public:
    explicit Does(std::function<void(EventExecutor&)> what) : what_(std::move(what)) {}
    void DoAction(const EventRun& run) const override { what_(run.Event()); }

private:
    std::function<void(EventExecutor&)> what_;
};

// A node that hears that its event ends, and fails then.
template <class Node>
class Ends : public Node {
public:
    explicit Ends(int& ends) : ends_(ends) {}
    void Dispose(EventExecutor&) const override {
        // Counts before it throws, so a node that was told of the end is counted although its
        // Dispose fails.
        ++ends_;
        throw Exception("The end has failed.");
    }

private:
    int& ends_;
};

// gtest makes a new fixture for each test, so no clock, variable or event is left over from
// another one. Calling Bind again on the same host adds events to those already there.
class EventsTest : public testing::Test {
protected:
    void Bind(const std::vector<Ref<Orbel::Data::ZoneEditor::ZoneEvent>>& events) { host.Bind(events); }
    // The name must belong to a bound event that has not been disposed of, because the result of
    // the lookup is dereferenced unchecked.
    EventExecutor& Find(const char* name) const { return *host.GetEditEvent(name); }

    Scripted host;
};

TEST_F(EventsTest, WhoIsDisposedOfIsForgotten) {
    Bind({Event("a", {}, {}, {}), Event("b", {}, {}, {})});
    Find("a").Dispose();
    EXPECT_EQ(host.GetEditEvent("a"), nullptr);
    EXPECT_EQ(host.Events().size(), 1u);
    // The name of a disposed event can be used again.
    Bind({Event("a", {}, {}, {})});
    EXPECT_NE(host.GetEditEvent("a"), nullptr);
    // Two living events with one name would count as a failure, so 0 shows that the name was
    // really given free.
    EXPECT_EQ(host.Failures, 0);
}

TEST_F(EventsTest, AllHearTheEnd) {
    int ends = 0;
    Bind({Event("a", {MakeRef<Ends<CommentTrigger>>(ends)}, {MakeRef<Ends<AlwaysTrue>>(ends)},
                {MakeRef<Ends<DoNoting>>(ends)})});
    std::string heard;
    Find("a").OnDisposed.Add(
        [&](const EventExecutor& event) { heard = event.Name() + std::to_string(ends); });
    Find("a").Dispose();
    // The 0 in "a0" shows that listeners hear of the end before the nodes do. The three nodes then
    // fail one by one, each failure is reported on its own, and the event is still removed.
    EXPECT_EQ("a0", heard);
    EXPECT_EQ(3, ends);
    EXPECT_EQ(3, host.Failures);
    EXPECT_EQ(host.GetEditEvent("a"), nullptr);
}

TEST_F(EventsTest, WithoutADelayAllFollowsAtOnce) {
    // A delay of 0 and negative delays, of an action as well as of the whole event, mean no delay.
    // Both additions are done without any time passing.
    Bind({Event("now", {}, {}, {New<DelayedAction>(0, Add("Now")), New<DelayedAction>(-1, Add("Now"))}, -1)});
    Find("now").TestAndDoAction(MakeRef<EventArguments>());
    EXPECT_EQ(host.After(0, "Now"), 2);
}

TEST_F(EventsTest, ADelayEndsWithTheActionThatItHasThen) {
    auto delay = New<DelayedAction>(500, Add("First"));
    const auto event = Event("edited", {}, {}, {delay});
    Bind({event});
    Find("edited").TestAndDoAction(MakeRef<EventArguments>());
    // The delay is already running here. It takes its action when it ends, so "Second" is counted
    // and "First" is never written.
    delay->DelayAction = Add("Second");
    // Together with the next line this drops the references of the event and of the test, so the
    // running delay itself has to keep the node alive for 500 ms.
    event->Actions->Datas->Clear();
    delay = nullptr;
    EXPECT_EQ(host.After(500, "Second"), 1);
    EXPECT_TRUE(host.GetEnvironmentVar("First").IsNull());
}

TEST_F(EventsTest, TriggersKeepTime) {
    Bind({Event("once", {New<TimeElapsed>(0.5F)}, {}, {Add("Once")}),
          Event("task", {New<TimeTask>(0.25F, 0.5F, 2)}, {}, {Add("Task")}),
          Event("valued", {New<ValuedTimeTask>(0.25F, 0.5F, 2)}, {}, {Add("Valued")}),
          Event("late", {New<TimeElapsed>(0.5F)}, {}, {Add("Late")}, 700)});
    // "Task" starts at 250 ms and then twice more, 500 ms apart: at 750 and 1250. The steps below
    // stop at 499, 500 and 1190 ms, so they see one start, the single start of "Once", and two
    // starts. "Late" is triggered at 500 and acts 700 ms later, at 1200, just after the third
    // step.
    EXPECT_EQ(host.After(499, "Task"), 1);
    EXPECT_TRUE(host.GetEnvironmentVar("Once").IsNull());
    EXPECT_EQ(host.After(1, "Once"), 1);
    EXPECT_EQ(host.After(690, "Task"), 2);
    EXPECT_TRUE(host.GetEnvironmentVar("Late").IsNull());
    EXPECT_EQ(host.After(60'000, "Late"), 1);
    // A whole minute has passed, and there are still three starts: the 2 counts the repetitions
    // after the first start.
    for (const char* const three : {"Task", "Valued"}) EXPECT_EQ(host.After(0, three), 3);
    EXPECT_EQ(host.After(0, "Once"), 1);
}

TEST_F(EventsTest, FollowersRunAroundTheOtherWithItsArguments) {
    // Appends the text and the current loop index to "Said", so the variable records the order of
    // the actions.
    const auto say = [](const char* text) {
        const auto index = New<StringValue_IntegerToString>(New<IntegerValue_PickingIteratorInt32>());
        return New<SetEnvironmentString>(
            "Said", New<StringValue_StringConcat>(New<GetEnvironmentAsString>("Said"), text, index));
    };
    Bind({Event("before", {New<EventBeginInvoke>("loop")}, {}, {say("before")}),
          Event("after", {New<EventEndInvoke>("loop")}, {}, {say("after")}),
          Event("loop", {New<TimeElapsed>(1.0F), New<EventEndInvoke>("nobody")}, {},
                {New<IteratorForInt32Action>(5, 2, 8, say(" "))})});
    // The loop runs with 5 and 7, as its end 8 is not included. The followers say 0: they do not
    // see the index that the loop has reached.
    EXPECT_EQ(host.After<std::string>(1000, "Said"), "before0 5 7after0");
    Find("after").Dispose();
    // A direct start calls the followers too, so "before" speaks again, while the disposed "after"
    // stays silent.
    Find("loop").TestAndDoAction(MakeRef<EventArguments>());
    EXPECT_EQ(host.After<std::string>(0, "Said"), "before0 5 7after0before0 5 7");
}

TEST_F(EventsTest, VariablesBeginAnewWithEachRun) {
    const auto event = Event("count", {EverySecond()}, {},
                             {New<SetLocalInteger>("A", New<IntegerValue_IntegerOP>(
                                                            New<GetLocalAsInteger>("A"), NumericOP::ADD, 1)),
                              Add("Sum", New<GetLocalAsInteger>("A"))});
    // This variable keeps its default key, LocalVarName, and holds 1. The next one gets the key A
    // and takes its first value from this one, so their order in the list matters.
    event->LocalVars->Datas->Add(New<LocalVarInteger>(1));
    event->LocalVars->Datas->Add(New<LocalVarInteger>(New<GetLocalAsInteger>("LocalVarName")));
    (*event->LocalVars->Datas)[1]->Key = "A";
    Bind({event});
    // In each of the three runs A starts at 1 and becomes 2, which adds up to 6. If A lived on
    // between the runs, the sum would be 2 + 3 + 4 = 9.
    EXPECT_EQ(host.After(3000, "Sum"), 6);

    // The list is read anew for each run, so a null that is added after Bind still makes the next
    // run throw.
    event->LocalVars->Datas->Add(nullptr);
    EXPECT_THROW(Find("count").TestAndDoAction(MakeRef<EventArguments>()), Exception);
}

TEST_F(EventsTest, AConditionThatFailsEndsTheTest) {
    const auto draw = New<BooleanCondition>(New<BooleanValue_RandomPercent>(50.0F));
    // The empty place in the list does no harm, and the test ends at `false`, before the random
    // condition is reached.
    Bind({Event("no", {}, {New<AlwaysTrue>(), nullptr, New<BooleanCondition>(false), draw}, {Add("No")})});
    EXPECT_FALSE(Find("no").TestAndDoAction(MakeRef<EventArguments>()));
    EXPECT_TRUE(host.GetEnvironmentVar("No").IsNull());
    // The host was seeded with 1. Its next number is still the first one of that seed, so `draw`
    // was not computed.
    EXPECT_EQ(host.RandomN().Next(1000), Random(1).Next(1000));
}

TEST_F(EventsTest, TimeStandsStillForWhoIsSwitchedOff) {
    const auto later = New<DelayedAction>(500, Add("Later"));
    Bind({Event("off", {EverySecond()}, {}, {Add("Now"), later}),
          Event("delayed", {New<TimeElapsed>(1.0F)}, {}, {Add("Delayed")}, 500)});
    // Both events start at 1000 ms. When they are switched off at 1400, "Later" has 100 ms left,
    // and the trigger of "off" needs another 600 ms.
    host.Update(1400);
    for (const char* const name : {"off", "delayed"}) Find(name).SetIsActive(false);
    EXPECT_FALSE(Find("off").TestAndDoAction(MakeRef<EventArguments>()));
    // Switching an event off stops its triggers, but not a delay that has begun.
    EXPECT_EQ(host.After(5000, "Delayed"), 1);
    EXPECT_EQ(host.After(0, "Now"), 1);
    EXPECT_TRUE(host.GetEnvironmentVar("Later").IsNull());
    Find("off").SetIsActive(true);
    // The delay of an action stands still with its event, unlike the delay of the event itself.
    // The remaining 100 ms pass only now.
    EXPECT_EQ(host.After(100, "Later"), 1);
    // 100 + 500 ms complete the 600 that the trigger still needed, so the long time switched off
    // did not count.
    EXPECT_EQ(host.After(500, "Now"), 2);
    Find("off").SetIsActive(false);
    Find("off").ResetTimeTask();
    // The second tick began another "Later". With the event switched off and reset, it does not
    // come to its end.
    EXPECT_EQ(host.After(5000, "Later"), 1);
}

TEST_F(EventsTest, NothingHappensAfterTheEnd) {
    // Ends its own event in the middle of a run. What is left of the queue, the action after the
    // queue, the delay begun before it and the follower must all stay without effect.
    const auto dispose = MakeRef<Does>([](EventExecutor& event) { event.Dispose(); });
    Bind(
        {Event("delay", {EverySecond()}, {}, {Add("Delay")}, 500),
         Event("self", {EverySecond()}, {},
               {New<DelayedAction>(100, Add("Self")), New<DoActionQueue>(dispose, Add("Self")), Add("Self")}),
         Event("after", {New<EventEndInvoke>("self")}, {}, {Add("Self")})});
    host.Update(1200);
    // The event was triggered at 1000 ms and would act at 1500, so it is disposed of while its
    // delay runs.
    Find("delay").Dispose();
    host.Update(5000);
    EXPECT_TRUE(host.GetEnvironmentVar("Delay").IsNull());
    EXPECT_TRUE(host.GetEnvironmentVar("Self").IsNull());
}

TEST_F(EventsTest, LoopsEnd) {
    const auto loop = [](std::int32_t begin, std::int32_t step, std::int32_t end) {
        return New<IteratorForInt32Action>(begin, step, end, Add("Rounds"));
    };
    const auto rounds = [&](const Ref<AbstractAction>& action) {
        Scripted place;
        // A loop without a round never writes the variable, which would then be null instead of 0.
        place.SetEnvironmentVar("Rounds", 0);
        place.Bind(std::vector{Event("loop", {New<TimeElapsed>(1.0F)}, {}, {action})});
        return place.After(1000, "Rounds");
    };
    // The rounds are 0, 3, 6 and 9. The end is not included, and a step of 0 or one that leads
    // away from the end gives no rounds.
    EXPECT_EQ(rounds(loop(0, 3, 10)), 4);
    EXPECT_EQ(rounds(loop(10, 0, 10)), 0);
    EXPECT_EQ(rounds(loop(0, 0, 10)), 0);
    EXPECT_EQ(rounds(loop(0, -1, 10)), 0);
    // The rounds are Highest - 3 and Highest - 1. The next step would overflow the 32 bits, so the
    // loop has to stop there instead of wrapping round to negative numbers.
    EXPECT_EQ(rounds(loop(Highest - 3, 2, Highest)), 2);

    // An endless loop is stopped, and its event is switched off.
    Bind({Event("endless", {New<TimePeriodic>(0.001F)}, {}, {Add("Starts"), loop(0, 1, Highest)}),
          Event("other", {EverySecond()}, {}, {Add("Other")})});
    // Everything happens in a single update of ten seconds, and stopping the endless loop does not
    // cost the other event any of its ten ticks.
    EXPECT_EQ(host.After(10'000, "Other"), 10);
    EXPECT_EQ(host.After(0, "Starts"), 1);
    EXPECT_FALSE(Find("endless").IsActive());
}

// The limit must not depend on the length of frames, which are long on slow machines.
TEST_F(EventsTest, AsMuchMayBeDoneInFramesOfAnyLength) {
    // In the first case 100 starts take over 10'000 steps and still pass with a limit of 1100. So
    // the allowance is renewed as simulated time passes, even inside one update of 1000 ms. In the
    // second case the tenth start goes over the limit, and nine remain.
    const struct {
        std::size_t MostWork;
        int Starts;
    } cases[] = {{1100, 100}, {1000, 9}};  // ten starts take just over 1000 steps
    for (const auto& [mostWork, starts] : cases) {
        for (const int frame : {1, 16, 100, 1000}) {
            Scripted place;
            place.MostWork = mostWork;
            place.Bind(std::vector{Event("busy", {New<TimePeriodic>(0.01F)}, {}, {Add("Starts")})});
            // The last frame is cut to what is left. With frames of 16 ms, 62 of them make 992 ms,
            // and the last one lasts 8.
            for (int time = 0; time < 1000; time += frame) place.Update(std::min(frame, 1000 - time));
            EXPECT_EQ(place.After(0, "Starts"), starts) << frame;
        }
    }
}

TEST_F(EventsTest, LongTextsTakeLong) {
    const std::string name(64'000, 'a');
    std::string format;
    while (format.size() < name.size()) format += "{0}";
    // Each action handles about 64'000 characters in another way: the name of a variable written,
    // of a variable read, of an event looked up, and a format with 21'334 places to fill.
    const Ref<AbstractAction> cases[] = {
        New<SetLocalInteger>(name, 1),
        New<SetLocalInteger>("A", New<GetEnvironmentAsInteger>(name)),
        New<SetLocalBool>("A", New<BooleanValue_SpecifyEventTriggerIsActive>(name)),
        New<SetLocalString>("A", New<StringValue_StringFormat4>(format)),
    };
    for (const auto& action : cases) {
        Scripted place;
        // "Rounds" is raised before the costly action, so it counts the rounds begun. The loop
        // would go on for over two billion rounds, so only the limit on work can end it. Rounds
        // with long texts have to use up that limit sooner.
        const auto loop = New<IteratorForInt32Action>(0, 1, Highest, New<DoAction2>(Add("Rounds"), action));
        place.Bind(std::vector{Event("loop", {New<TimeElapsed>(1.0F)}, {}, {loop})});
        EXPECT_LT(place.After(1000, "Rounds"), 1100);
        EXPECT_FALSE(place.GetEditEvent("loop")->IsActive());
    }
}

TEST_F(EventsTest, VariablesDoNotFillTheMemory) {
    // The name is the index of the loop, so each round writes to a new variable: "0", "1", "2" and
    // so on.
    const auto name = New<StringValue_IntegerToString>(New<IntegerValue_PickingIteratorInt32>());
    for (const Ref<AbstractAction>& write : {Ref<AbstractAction>(New<SetLocalIntegerSV>(name, 1)),
                                             Ref<AbstractAction>(New<SetEnvironmentIntegerSV>(name, 1))}) {
        Scripted place;
        place.Bind(std::vector{Event("fill", {New<TimeElapsed>(1.0F)}, {},
                                     {New<IteratorForInt32Action>(0, 1, 5000, write), Add("End")})});
        place.Update(1000);
        // There is one failure for the whole loop, not one for each name.
        EXPECT_EQ(place.Failures, 1);
    }
}

TEST_F(EventsTest, WhoStartsItselfFails) {
    Bind({Event("self", {New<EventEndInvoke>("self"), EverySecond()}, {}, {Add("Self")}),
          Event("one", {New<EventBeginInvoke>("two")}, {}, {Add("Circle")}),
          Event("two", {New<EventBeginInvoke>("one"), EverySecond()}, {}, {Add("Circle")}),
          Event("echo", {New<EventEndInvoke>("echo"), New<TimeElapsed>(1.0F)}, {}, {Add("Echo")}, 100),
          Event("timers", {EverySecond()}, {},
                {New<IteratorForInt32Action>(0, 1, 5000, New<DelayedAction>(100'000, Add("Late")))})});
    host.Update(1000);
    // The first run is complete, and only the start that follows from its own end is refused.
    EXPECT_EQ(host.After(0, "Self"), 1);
    // "two" calls "one" before it acts, and "one" calls "two" again. The circle is found before
    // either has done anything.
    EXPECT_TRUE(host.GetEnvironmentVar("Circle").IsNull());
    // One each for "self", for the circle and for "timers", which has too many delays waiting at
    // once.
    EXPECT_EQ(host.Failures, 3);
    EXPECT_FALSE(Find("timers").IsActive());
    // An event may start itself again after a delay.
    EXPECT_EQ(host.After(1000, "Echo"), 10);
}

TEST_F(EventsTest, ARowOfEventsHasAnEnd) {
    const auto row = [](int count, int times) {
        std::vector events{Event("0", {New<TimeElapsed>(1.0F)}, {}, {Add("Runs")})};
        for (int i = 1; i < count; ++i) {
            // The same trigger stands in the list `times` times, so an event runs that often for
            // each run of the one before it. With 2, the runs double from event to event, and 30
            // events would make 2^30 - 1 runs.
            const Nodes<AbstractTrigger> triggers(static_cast<std::size_t>(times),
                                                  New<EventEndInvoke>(std::to_string(i - 1)));
            events.push_back(Event(std::to_string(i), triggers, {}, {Add("Runs")}));
        }
        return events;
    };
    const struct {
        int Count, Times, Failures;
    } cases[] = {{100, 1, 0}, {10'000, 1, 1}, {30, 2, 1}};  // the second is too deep, the third too large
    for (const auto& [count, times, failures] : cases) {
        Scripted place;
        place.Bind(row(count, times));
        place.Update(1000);
        EXPECT_EQ(place.Failures, failures) << count;
    }
}

TEST_F(EventsTest, AnErrorNamesTheEvent) {
    Bind({Event("broken", {}, {}, {Add("Sum"), New<DoActionQueue>(nullptr), Add("Sum")})});
    const std::string error = ErrorOf([&] { Find("broken").TestAndDoAction(MakeRef<EventArguments>()); });
    EXPECT_TRUE(error.starts_with("EventTrigger:\"broken\" Exception : ")) << error;
    // The action before the broken queue has taken effect and is not undone. The one after it is
    // not reached.
    EXPECT_EQ(host.After(0, "Sum"), 1);

    // An event whose triggers fail does not affect others.
    Bind({Event("mute", {New<ValuedTimeElapsed>(nullptr)}, {}, {}),
          Event("next", {EverySecond()}, {}, {Add("Next")})});
    // Reported by Bind itself, before any time passes. The error above went to its caller and is
    // not counted here.
    EXPECT_EQ(host.Failures, 1);
    EXPECT_EQ(host.After(1000, "Next"), 1);
}

// Both events run. A trigger that names them follows the first one.
TEST_F(EventsTest, TwoWithOneNameCostNoOther) {
    Bind({Event("twin", {EverySecond()}, {}, {Add("First")}),
          Event("twin", {EverySecond(), EverySecond()}, {}, {Add("Second")}),
          Event("follower", {New<EventEndInvoke>("twin")}, {}, {Add("Follower")})});
    EXPECT_EQ(host.Failures, 1);
    host.Update(1000);
    EXPECT_EQ(host.After(0, "First"), 1);
    EXPECT_EQ(host.After(0, "Second"), 2);
    // Three runs of a "twin" end in this second, one of the first and two of the second.
    EXPECT_EQ(host.After(0, "Follower"), 1);
}

TEST_F(EventsTest, ArraysAndCasesLeadActions) {
    const auto numbers = New<IntegerArrayValue_VALUE>();
    numbers->Values = MakeRef<ArrayND<Ref<TypedValue<std::int32_t>>, 1>>(3);
    // The elements are 2, 3 and 4, so they differ from their indices 0, 1 and 2.
    for (int i = 0; i < 3; ++i) (*numbers->Values)[i] = New<IntegerValue_VALUE>(i + 2);
    using Case = SwitchCaseInteger_CaseActionInt32;
    using TextCase = SwitchCaseString_CaseActionString;
    const auto null = New<StringValue_NULL>();
    Bind({Event("each", {EverySecond()}, {},
                {New<ArrayForEachDoAction>(numbers, Add("Sum", New<IntegerArrayValue_ITERATOR>())),
                 Add("Index", New<IntegerValue_PickingIteratorInt32>()),
                 New<SwitchCaseInteger>(5, New<Case>(5, Add("Case")), New<Case>(4, Add("Case", 10)),
                                        New<Case>(5, Add("Case", 100))),
                 New<SwitchCaseString>(null, New<TextCase>("", Add("Text")),
                                       New<TextCase>(null, Add("Text", 10)))})});
    // 2 + 3 + 4, the values of the elements.
    EXPECT_EQ(host.After(1000, "Sum"), 9);
    // Each case that matches is run, not just the first: 1 + 100. The case for 4 is passed over.
    EXPECT_EQ(host.After(0, "Case"), 101);
    // Null matches the case for null, but not the one for the empty text.
    EXPECT_EQ(host.After(0, "Text"), 10);
    // The index of the last element can still be read after the loop, in the same run.
    EXPECT_EQ(host.After(0, "Index"), 2);
}

}  // namespace
}  // namespace Varnis::EventTrigger::Data

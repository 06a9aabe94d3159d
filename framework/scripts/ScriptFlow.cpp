/*
 * Runs the triggers and the flow-control actions of event scripts, and writes most of them out as
 * pseudo-code. A trigger's Listen ties the run's event to the begin or end of another event, or to
 * the timer. An action's DoAction reads its parameters through run.Get and hands child actions
 * back to run.Do, so nesting of any depth goes through the same run. The templates and the helper
 * in the unnamed namespace hold what the IF actions and the SWITCH actions share.
 */
#include "framework/scripts/EventHost.h"
#include "framework/scripts/EventStringBuilder.h"
#include "framework/scripts/ScriptFlow.schema.h"

namespace Varnis::EventTrigger::Data {

// ---- Triggers

void EventBeginInvoke::Listen(const EventRun& run) const {
    // An unknown name gives nothing to follow, so the trigger then stays silent without an error.
    if (const auto event = run.Event().Host().GetEditEvent(EventName))
        run.Event().Follow(event->OnActionBegin);
}

void EventEndInvoke::Listen(const EventRun& run) const {
    if (const auto event = run.Event().Host().GetEditEvent(EventName)) run.Event().Follow(event->OnActionEnd);
}

// ListenTime takes interval, delay and repeat count in this order, as TimeTask shows. Here only
// the delay is set: a TimeSEC of 5 becomes 0, 5, 0.
void TimeElapsed::Listen(const EventRun& run) const {
    run.Event().ListenTime(run, 0, TimeSEC, 0);
}

void TimePeriodic::Listen(const EventRun& run) const {
    run.Event().ListenTime(run, EveryTimeSEC, 0, 0);
}

void TimeTask::Listen(const EventRun& run) const {
    run.Event().ListenTime(run, EveryTimeSEC, DelayTimeSEC, RepeatCount);
}

// The value is worked out once, when listening begins; a later change of what it depends on does
// not move the timer.
void ValuedTimeElapsed::Listen(const EventRun& run) const {
    run.Event().ListenTime(run, 0, run.Get(TimeSEC), 0);
}

void ValuedTimePeriodic::Listen(const EventRun& run) const {
    run.Event().ListenTime(run, run.Get(EveryTimeSEC), 0, 0);
}

void ValuedTimeTask::Listen(const EventRun& run) const {
    // C++ leaves open in which order arguments are evaluated. The two locals make sure that
    // interval, delay and count are read in this order.
    const float interval = run.Get(EveryTimeSEC);
    const float delay = run.Get(DelayTimeSEC);
    run.Event().ListenTime(run, interval, delay, run.Get(RepeatCount));
}

// ---- Actions

namespace {

// The ELSE part appears only when there is such an action, so the text shows the same branches
// that DoAction can take.
void ShowCondition(EventStringBuilder& text, std::string_view word, const Value& condition,
                   const Ref<AbstractAction>& action, const Ref<AbstractAction>& elseAction) {
    text.Append(EventStringBuilder::Keyword(word) + " (").AppendValue(condition);
    text.Append(") " + EventStringBuilder::Keyword("THEN")).AppendLine().AppendBlock(action);
    if (elseAction != nullptr)
        text.AppendLine().Append(EventStringBuilder::Keyword("ELSE")).AppendLine().AppendBlock(elseAction);
}

// Runs the action of every case that matches, not just the first: with the cases 1, 2, 1 and the
// value 1, the first and the third action run. No match means that nothing happens. Case values
// are read as the loop reaches them, so an earlier action can influence a later comparison.
template <class Cases, class T>
void DoCases(const EventRun& run, const Cases& cases, const T& value) {
    for (int i = 0; i < cases->Count(); ++i) {
        const auto one = (*cases)[i];
        if (run.Get(one->CaseValue) == value) run.Do(one->Action);
    }
}

template <class Cases>
void ShowCases(EventStringBuilder& text, const Value& value, const Cases& cases) {
    text.Append(EventStringBuilder::Keyword("SWITCH") + " (").AppendValue(value).Append(")").AppendLine();
    text.AppendBlock([&] {
        for (const auto& one : *cases) {
            text.Append(EventStringBuilder::Keyword("CASE") + " ").AppendValue(one->CaseValue).Append(" : ");
            text.AppendLine(one->Action);
        }
    });
}

}  // namespace

// With a delay of 0 or less the action runs inside this call. Otherwise the call returns first and
// the timer fires once. The callback holds its own copy of the run and a reference to this node,
// and looks up DelayAction only when it fires, so it runs the action that the node has by then.
void DelayedAction::DoAction(const EventRun& run) const {
    const std::int32_t delay = run.Get(DelayTimeMS);
    if (delay <= 0) return run.Do(DelayAction);
    // Tools may give the node another action meanwhile, or take it out of its event.
    run.Event().listen_TimeTask(
        run.Args(), 0, delay, 1,
        [run, self = run.Doing().Cast<DelayedAction>()](const auto&) { run.Do(self->DelayAction); });
}

void DelayedAction::GetText(EventStringBuilder& text) const {
    text.AppendFormat("延时{0}(毫秒)", DelayTimeMS).AppendLine().AppendValue(DelayAction);
}

// At most one branch runs; a false condition without an ElseAction does nothing.
void ConditionAction::DoAction(const EventRun& run) const {
    if (run.Get(Condition))
        run.Do(Action);
    else if (ElseAction != nullptr)
        run.Do(ElseAction);
}

void ConditionAction::GetText(EventStringBuilder& text) const {
    ShowCondition(text, "IF", Condition, Action, ElseAction);
}

void ConditionNotAction::DoAction(const EventRun& run) const {
    if (!run.Get(NotCondition))
        run.Do(Action);
    else if (ElseAction != nullptr)
        run.Do(ElseAction);
}

void ConditionNotAction::GetText(EventStringBuilder& text) const {
    ShowCondition(text, "IF NOT", NotCondition, Action, ElseAction);
}

// The three bounds are read once, before the first pass, and the end is exclusive: begin 0, end 5
// and step 2 give 0, 2, 4.
void IteratorForInt32Action::DoAction(const EventRun& run) const {
    const std::int32_t begin = run.Get(BeginIndex);
    const std::int32_t step = run.Get(Step);
    const std::int32_t end = run.Get(EndIndex);
    // Checked before anything has run. When begin is not below end the loop is empty, so even a
    // step of 0 is accepted then.
    if (step <= 0 && begin < end) throw ArgumentException("A loop never comes to its end.");
    // Wider than the index, so that the loop also ends when `end` is the largest int.
    for (std::int64_t i = begin; i < end; i += step) {
        // The body reads the index from the arguments of the run. The loop counts with its own
        // variable, so an inner loop that writes the same field cannot upset the count.
        run.Args()->IteratingInt32 = static_cast<std::int32_t>(i);
        run.Do(Action);
        run.Args()->IteratingInt32 = 0;
    }
}

void IteratorForInt32Action::GetText(EventStringBuilder& text) const {
    text.Append(EventStringBuilder::Keyword("FOR") + " (" + EventStringBuilder::Keyword("VAR"));
    text.AppendFormat(" i={0}; i&lt;{1} ;i+={2})", BeginIndex, EndIndex, Step).AppendLine();
    text.AppendBlock(Action);
}

void DoAction2::DoAction(const EventRun& run) const {
    // The braces copy both references before the first action runs. An action that replaces
    // Action2 meanwhile therefore has no effect on this run.
    for (const auto& action : {Action1, Action2})
        if (action != nullptr) run.Do(action);
}

void DoAction3::DoAction(const EventRun& run) const {
    for (const auto& action : {Action1, Action2, Action3})
        if (action != nullptr) run.Do(action);
}

void DoAction2::GetText(EventStringBuilder& text) const {
    text.AppendLine(Action1).AppendValue(Action2);
}

void DoAction3::GetText(EventStringBuilder& text) const {
    text.AppendLine(Action1).AppendLine(Action2).AppendValue(Action3);
}

void DoActionQueue::DoAction(const EventRun& run) const {
    // Unlike DoAction2, this reads the count again on each pass, so an action appended to the
    // queue while it runs is run as well.
    for (int i = 0; i < ActionQueue->Count(); ++i) run.Do((*ActionQueue)[i]);
}

void DoActionQueue::GetText(EventStringBuilder& text) const {
    text.AppendBlock([&] {
        for (const auto& action : *ActionQueue) text.AppendLine(action);
    });
}

void SwitchCaseInteger::DoAction(const EventRun& run) const {
    // The switch value is read once, before the first case; actions that change its source do not
    // alter the later comparisons.
    DoCases(run, Cases, run.Get(SwitchValue));
}

void SwitchCaseInteger::GetText(EventStringBuilder& text) const {
    ShowCases(text, SwitchValue, Cases);
}

void SwitchCaseString::DoAction(const EventRun& run) const {
    DoCases(run, Cases, run.Get(SwitchValue));
}

void SwitchCaseString::GetText(EventStringBuilder& text) const {
    ShowCases(text, SwitchValue, Cases);
}

}  // namespace Varnis::EventTrigger::Data

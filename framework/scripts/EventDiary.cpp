#include "framework/scripts/EventDiary.h"

#include <algorithm>

#include "framework/core/util/Format.h"
#include "framework/reflect/desc/TypeDescAttribute.h"

namespace Varnis::EventTrigger {

namespace {

// Whether there are other actions inside this one. Those are written down by themselves.
bool HoldsActions(const Data::AbstractAction& action) {
    return std::ranges::any_of(action.GetType().Fields(), [](const FieldInfo* field) {
        return field->Type().Container() != nullptr ||
               TypeOf<Data::AbstractAction>().IsAssignableFrom(field->Type());
    });
}

}  // namespace

void EventDiary::SetEnvironmentVar(const Text& key, const Value& value) {
    if (GetEnvironmentVar(key) != value) write_(Format("    {0} = {1}", key, value));
    EventHost::SetEnvironmentVar(key, value);
}

void EventDiary::OnTriggered(const EventExecutor& event, const Ref<Data::AbstractTrigger>& trigger) {
    write_(Format("{0}: {1}", event.Name(), trigger));
}

void EventDiary::OnTested(const EventExecutor&, const Data::AbstractCondition& condition, bool holds) {
    write_(Format("    ? {0}: {1}", condition.ToString(), holds));
}

void EventDiary::OnDoing(const EventExecutor&, const Data::AbstractAction& action) {
    const std::string text =
        HoldsActions(action) ? TypeDescAttribute(action.GetType()).ToString() : action.ToString();
    write_("    > " + text);
}

void EventDiary::OnLocalVar(const EventExecutor&, const Text& key, const Value& value) {
    write_(Format("    VAR {0} = {1}", key, value));
}

void EventDiary::OnFailed(const std::exception_ptr& error) {
    try {
        std::rethrow_exception(error);
    } catch (const std::exception& failure) {
        write_(std::string("! ") + failure.what());
    }
}

}  // namespace Varnis::EventTrigger

#include "framework/scripts/ArrayValues.schema.h"
#include "framework/scripts/EventHost.h"
#include "framework/scripts/EventStringBuilder.h"

namespace Varnis::EventTrigger::Data {

namespace {

// The number of elements; 0 for null.
std::int32_t CountOf(const Value& array) {
    return array.IsNull() ? 0 : array.Type().Container()->Count(array.Address());
}

template <class T>
T FieldOf(const EventRun& run, const Ref<AbstractValue>& object, std::string_view name) {
    run.Count();
    const Value owner = object->GetBoxed(run);
    return owner.IsNull() ? T() : run.Event().Host().NameSpace.GetValueAs<T>(owner, name);
}

}  // namespace

std::int32_t ArrayLength::GetValue(const EventRun& run) const {
    return CountOf(Array->GetBoxed(run));
}

void ArrayForEachDoAction::DoAction(const EventRun& run) const {
    const Value array = Array->GetBoxed(run);
    const std::int32_t count = CountOf(array);
    const auto args = run.Args();
    for (std::int32_t i = 0; i < count; ++i) {
        args->IteratingInt32 = i;
        args->IteratingObject = array.Type().Container()->GetAt(array.Address(), i);
        if (Action != nullptr) run.Do(Action);
        args->IteratingObject = nullptr;
    }
}

void ArrayForEachDoAction::GetText(EventStringBuilder& text) const {
    text.Append(EventStringBuilder::Keyword("FOR IN") + " ").AppendValue(Array);
    text.Append(" " + EventStringBuilder::Keyword("DO")).AppendLine();
    text.AppendBlock(Action);
}

bool ObjectFieldBoolValue::GetValue(const EventRun& run) const {
    return FieldOf<bool>(run, Object, FieldName);
}

std::int32_t ObjectFieldIntegerValue::GetValue(const EventRun& run) const {
    return FieldOf<std::int32_t>(run, Object, FieldName);
}

float ObjectFieldRealValue::GetValue(const EventRun& run) const {
    return FieldOf<float>(run, Object, FieldName);
}

Text ObjectFieldStringValue::GetValue(const EventRun& run) const {
    return FieldOf<Text>(run, Object, FieldName);
}

}  // namespace Varnis::EventTrigger::Data

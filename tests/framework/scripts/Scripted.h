/*
 * Turns short expressions into script events and runs them on a host that counts errors. `New`
 * fills the fields of a node through reflection, `Event` gathers nodes into a ZoneEvent, and a
 * `Scripted` host binds the events and lets time pass. Values are matched to fields by position
 * alone, so changing the order of fields in a node changes what the calls of `New` mean.
 */
#pragma once

#include <string>
#include <vector>

#include "framework/scripts/EventHost.h"
#include "framework/scripts/ScalarValues.schema.h"
#include "framework/scripts/ScriptFlow.schema.h"
#include "framework/scripts/ScriptVariables.schema.h"
#include "zone/data/ZoneEvents.schema.h"

// Builds events of scripts in short form: New<ConditionAction>(true, New<SetLocalInteger>("Apples", 3)).
namespace Varnis::EventTrigger::Data {

// Makes a node and sets its fields in their order. A plain value becomes a constant if the field needs a
// node. A list takes all values that are left.
template <class Node, class... Fields>
Ref<Node> New(const Fields&... fields) {
    // Whatever is not a bool, a 32-bit integer or a float is taken for text.
    const auto constant = [](const Varnis::Value& value) {
        Varnis::Value node = value.Is<bool>()           ? Varnis::Value(MakeRef<BooleanValue_VALUE>())
                             : value.Is<std::int32_t>() ? Varnis::Value(MakeRef<IntegerValue_VALUE>())
                             : value.Is<float>()        ? Varnis::Value(MakeRef<RealValue_VALUE>())
                                                        : Varnis::Value(MakeRef<StringValue_VALUE>());
        // The constant is written to the first field, so each of the four classes must declare its
        // value first.
        node.Type().Fields()[0]->Set(node.Address(), value);
        return node;
    };
    const auto node = MakeRef<Node>();
    const auto& members = node->GetType().Fields();
    std::size_t index = 0;
    const auto set = [&](const Varnis::Value& value) {
        const FieldInfo& member = *members.at(index);
        const bool isList = member.Type().Kind() == TypeKind::List;
        const TypeInfo& wanted = isList ? *member.Type().Arguments()[0] : member.Type();
        // Null is not plain and is passed on as it is, so a test can leave a node out on purpose.
        const bool isPlain = !value.IsNull() && value.AsObject() == nullptr;
        const Varnis::Value given = isPlain && wanted.Kind() == TypeKind::Class ? constant(value) : value;
        Object* const owner = node.Get();
        if (isList)
            member.Type().Container()->Add(member.Get(owner).Address(), given);
        else
            member.Set(owner, given);
        // The index stays at a list, so later values are added to it, and fields behind a list
        // cannot be set this way. New<DoActionQueue>(a, b) puts both actions into one list.
        if (!isList) ++index;
    };
    (set(Varnis::Value(fields)), ...);
    return node;
}

template <class Node>
using Nodes = std::vector<Ref<Node>>;

inline Ref<Orbel::Data::ZoneEditor::ZoneEvent> Event(std::string name, const Nodes<AbstractTrigger>& triggers,
                                                     const Nodes<AbstractCondition>& conditions,
                                                     const Nodes<AbstractAction>& actions,
                                                     std::int32_t delayMS = 0) {
    const auto event = MakeRef<Orbel::Data::ZoneEditor::ZoneEvent>();
    event->Name = std::move(name);
    event->DelayTimeMS = delayMS;
    // A new event already has its lists, and they are only filled here.
    event->Triggers->Datas->AddRange(triggers);
    event->Conditions->Datas->AddRange(conditions);
    event->Actions->Datas->AddRange(actions);
    return event;
}

// The seed is fixed, so the random numbers of a test are the same in each run and can be compared
// with those of a Random with the same seed.
class Scripted : public EventHost {
public:
    explicit Scripted(std::uint64_t seed = 1) : EventHost("test", Random(seed)) {
        // The statistics are shared by all executors, so this does not only affect the events of
        // this host.
        EventExecutor::Statistics().SetEnable(false);  // otherwise slow runs log warnings
    }

    // The error is counted and not thrown again, so Update goes on with the other events.
    void OnFailed(const std::exception_ptr&) override { ++Failures; }

    // Lets `ms` milliseconds pass and returns the value of an environment variable.
    template <class T = std::int32_t>
    T After(std::int32_t ms, const char* variable) {
        // Time passes before the variable is read. With 0 the clock stays where it is, which lets
        // a test read several variables at one moment.
        Update(ms);
        return GetEnvironmentVar(variable).As<T>();
    }

    int Failures = 0;
};

}  // namespace Varnis::EventTrigger::Data

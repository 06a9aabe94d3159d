#pragma once

#include <cstddef>
#include <cstdint>
#include <string>
#include <type_traits>
#include <utility>

#include "framework/core/base/Ref.h"
#include "framework/core/base/Text.h"
#include "framework/core/collections/HashMap.h"
#include "framework/core/types/Value.h"

namespace Varnis::EventTrigger {

class EventExecutor;
class EventStringBuilder;

namespace Data {

struct AbstractAction;

}

// What travels with a run from node to node, and on to the events that follow it.
struct EventArguments {
    // The number of the round in the innermost loop, and the array element that this round is about.
    std::int32_t IteratingInt32 = 0;
    Value IteratingObject;

    // Free for use by the nodes of a host.
    Value Tag;
    HashMap<std::string, Value> Attributes;
};

// Gives nodes the values of their operands while an event runs:
//
//     std::int32_t Sum::GetValue(const EventRun& run) const {
//         const std::int32_t first = run.Get(Value1);
//         return first + run.Get(Value2);
//     }
//
// Operands draw random numbers and read variables, so their order matters. Ask for each one in a statement of
// its own, because C++ does not fix the order of arguments. A missing operand raises NullReferenceException.
//
// Everything that nodes do is counted, see EventHost::MostWork.
class EventRun {
public:
    EventRun(Ref<EventExecutor> event, Ref<EventArguments> args)
        : event_(std::move(event)), args_(std::move(args)) {}

    EventExecutor& Event() const { return *event_; }
    const Ref<EventArguments>& Args() const { return args_; }

    template <class Node>
    auto Get(const Ref<Node>& value) const {
        Count();
        auto result = value->GetValue(*this);
        if constexpr (std::is_same_v<decltype(result), Text>) CountText(result);
        return result;
    }

    // Variables of the event, and of its host. The key is a text, or an operand that gives one. A variable
    // that is missing or of another type reads as T's default.
    template <class T, class Key>
    T GetLocal(const Key& key) const {
        return ValueOr<T>(ReadLocal(NameOf(key)));
    }
    template <class T, class Key>
    T GetEnvironment(const Key& key) const {
        return ValueOr<T>(ReadEnvironment(NameOf(key)));
    }
    // The value is worked out before the key.
    template <class Key, class Node>
    void SetLocal(const Key& key, const Ref<Node>& value) const {
        const Value result = Get(value);
        StoreLocal(NameOf(key), result);
    }
    template <class Key, class Node>
    void SetEnvironment(const Key& key, const Ref<Node>& value) const {
        const Value result = Get(value);
        StoreEnvironment(NameOf(key), result);
    }

    // A random number in [begin, end); `begin` when the two are equal.
    std::int32_t Draw(std::int32_t begin, std::int32_t end) const;

    // Does nothing when the event was disposed.
    void Do(const Ref<Data::AbstractAction>& action) const;
    // For an action that begins: its own node.
    const Ref<Data::AbstractAction>& Doing() const { return *doing_; }

    void Count(std::size_t steps = 1) const;
    // Counts the time that it takes to read a text.
    void CountText(const Text& text) const { Count(text.Str().size() / 64); }

private:
    const Text& NameOf(const Text& key) const {
        CountText(key);
        return key;
    }
    template <class Node>
    Text NameOf(const Ref<Node>& key) const {
        return Get(key);
    }
    template <class T>
    static T ValueOr(const Value& value) {
        T result{};
        PlaceOf<T>::Unbox(value, result);
        return result;
    }

    Value ReadLocal(const Text& key) const;
    Value ReadEnvironment(const Text& key) const;
    void StoreLocal(const Text& key, const Value& value) const;
    void StoreEnvironment(const Text& key, const Value& value) const;

    Ref<EventExecutor> event_;
    Ref<EventArguments> args_;
    mutable const Ref<Data::AbstractAction>* doing_ = nullptr;
};

// The longest text that a script can make, in bytes.
inline constexpr std::size_t LongestText = 30'000;

}  // namespace Varnis::EventTrigger

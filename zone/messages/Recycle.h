#pragma once

#include <concepts>
#include <memory>
#include <typeinfo>

#include "framework/core/base/Ref.h"
#include "framework/core/types/Generated.h"

// A zone gets thousands of messages each second, and most of them are forgotten in the same frame. So each
// that was handled becomes the next one of its kind that is read.
namespace Orbel::Data::Message {

struct IBattleMessage;

// For messages that were handled, those in packs with them. What somebody else still holds stays his. Any
// thread may call it.
void Recycle(Varnis::Ref<Varnis::Object>&& message);

// Gives the message what a new one has. False when that cannot be done.
using RenewMessage = bool (*)(Varnis::Object& message);
// One that waits for its next use; null when there is none. From the first call on, messages of that type
// wait.
Varnis::Ref<Varnis::Object> TakeRecycled(const Varnis::TypeInfo& type, RenewMessage renew);

template <class T>
bool Renew(Varnis::Object& message) {
    if (typeid(message) != typeid(T)) return false;
    T& known = static_cast<T&>(message);
    if constexpr (requires { known.Reset(); }) {
        known.Reset();  // keeps the memory of its lists
    } else {
        std::destroy_at(&known);
        std::construct_at(&known);
    }
    return true;
}

}  // namespace Orbel::Data::Message

namespace Varnis {

// The descriptions of messages take this one in place of that for all classes.
template <class T>
requires std::derived_from<T, Orbel::Data::Message::IBattleMessage> Value NewClass() {
    using namespace Orbel::Data::Message;
    Ref<Object> used = TakeRecycled(TypeOf<T>(), &Renew<T>);
    return used != nullptr ? Value::OfObject(std::move(used)) : Value::OfNew(&NewShared<T, Object>);
}

}  // namespace Varnis

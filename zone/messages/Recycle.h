#pragma once

#include <concepts>
#include <memory>
#include <typeinfo>

#include "framework/core/base/Ref.h"
#include "framework/core/types/Generated.h"

// A zone gets thousands of messages each second, and most of them are dropped in the same frame. So messages
// that were handled are kept, and used again for the next messages of the same type.
namespace Orbel::Data::Message {

struct IBattleMessage;

// Gives back a message that was handled, together with the messages in it if it is a pack. Does nothing if
// the message is still referred to elsewhere. Any thread may call this.
void Recycle(Varnis::Ref<Varnis::Object>&& message);

// Resets a message to the state of a new one. False if that is not possible.
using RenewMessage = bool (*)(Varnis::Object& message);
// Returns a message that was given back, or null if there is none. Messages of a type are kept only after the
// first call for this type.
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

// Creates messages for their type descriptions, in place of the NewClass for all classes.
template <class T>
requires std::derived_from<T, Orbel::Data::Message::IBattleMessage> Value NewClass() {
    using namespace Orbel::Data::Message;
    Ref<Object> used = TakeRecycled(TypeOf<T>(), &Renew<T>);
    return used != nullptr ? Value::OfObject(std::move(used)) : Value::OfNew(&NewShared<T, Object>);
}

}  // namespace Varnis

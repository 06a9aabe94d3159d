#pragma once

#include <memory>

#include "framework/core/base/Ref.h"
#include "framework/core/collections/HashMap.h"
#include "framework/core/types/TypeInfo.h"

namespace Varnis::Game3D::Slave::Layer {

// Maps classes of messages to member functions. A function gets the messages of the class that it takes and
// of all derived classes, except those that have a function of their own.
//
//     static const auto& handlers = *new auto(
//         MessageHandlers<LayerItem>().On<&LayerItem::DoForceSyncPosEvent>().On<&LayerItem::DoPicked>());
//     handlers.Call(*this, message);
template <class Owner>
class MessageHandlers {
    using Function = void (*)(Owner&, const Ref<Object>&);

    template <class C, class M>
    static M TypeOfArgument(void (C::*)(const Ref<M>&));

public:
    template <auto Method>
    MessageHandlers& On() {
        using Message = decltype(TypeOfArgument(Method));
        functions_.Add(&TypeOf<Message>(), [](Owner& owner, const Ref<Object>& message) {
            (owner.*Method)(std::static_pointer_cast<Message>(message.Shared()));
        });
        return *this;
    }

    // False if there is no function for the message.
    bool Call(Owner& owner, const Ref<Object>& message) const {
        for (const TypeInfo* type = &message->GetType(); type != nullptr; type = type->Base()) {
            const Function* const function = functions_.Find(type);
            if (function == nullptr) continue;
            (*function)(owner, message);
            return true;
        }
        return false;
    }

private:
    HashMap<const TypeInfo*, Function> functions_;
};

}  // namespace Varnis::Game3D::Slave::Layer

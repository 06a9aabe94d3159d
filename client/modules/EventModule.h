#pragma once

#include <cstdint>
#include <utility>

#include "client/core/EventHandle.h"
#include "client/modules/EventConstants.h"
#include "framework/core/collections/HashMap.h"
#include "framework/io/stream/IExternalizable.h"
#include "gate/client/GateClientModule.h"

namespace Kavra::Client::Modules {

// Base of the arguments of events.
class EventArgs : public virtual Varnis::IO::ISerializable {};

// Passes the events of the client on to their listeners. KavraClient has the same functions; call them there:
//
//     client.Register<&ChatPage::OnChat>(EventConstants::OnChatChange, this);
//     client.Fire(EventConstants::OnTeamUpdate);
//
// A listener without an argument hears of events that are fired without one, and a listener with an argument
// of the others. One that takes a narrower class does not hear of other objects. A listener that is
// registered again is still called once, now as the last one.
class EventModule : public Gate::Client::GateClientModule {
public:
    using GateClientModule::GateClientModule;
    using Args = Varnis::Ref<EventArgs>;
    using Handle = EventHandle<Args>;

    // One of the four kinds of listeners, see EventHandle.
    template <class Listener>
    void Register(std::int32_t id, Listener listener) {
        Varnis::Ref<Handle> handle;
        handles_.TryGetOrCreate(id, handle, [](std::int32_t id) { return Varnis::MakeRef<Handle>(id); });
        handle->Remove(listener);
        handle->Add(std::move(listener));
    }
    template <class Listener>
    void UnRegister(std::int32_t eventId, const Listener& listener) {
        const Varnis::Ref<Handle> handle = handles_.Get(eventId);
        if (handle == nullptr) return;
        handle->Remove(listener);
        if (handle->IsEmpty()) handles_.Remove(eventId);
    }
    void UnRegisterAll(std::int32_t eventId) { handles_.Remove(eventId); }
    void ClearAllEvent();

    // Ends when the task of the last listener has ended. What listeners throw is only logged.
    Varnis::Task<> Fire(std::int32_t eventId);
    Varnis::Task<> Fire(std::int32_t eventId, Args args);

protected:
    void Disposing() override { ClearAllEvent(); }

private:
    Varnis::HashMap<std::int32_t, Varnis::Ref<Handle>> handles_;
};

}  // namespace Kavra::Client::Modules

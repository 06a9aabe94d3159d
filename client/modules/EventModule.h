#pragma once

#include <cstdint>
#include <utility>

#include "client/core/EventHandle.h"
#include "client/modules/EventConstants.h"
#include "framework/core/collections/HashMap.h"
#include "framework/io/stream/IExternalizable.h"
#include "gate/client/GateClientModule.h"

namespace Kavra::Client::Modules {

// Base of what events bring with them.
class EventArgs : public virtual Varnis::IO::ISerializable {};

// Brings the events of the client to whoever listens. KavraClient has the same functions, which everybody
// calls:
//
//     client.Register<&ChatPage::OnChat>(EventConstants::OnChatChange, this);
//     client.Fire(EventConstants::OnTeamUpdate);
//
// A listener hears of an event without an argument, or of one with an argument, as it takes it; one that
// wants a narrower class does not hear of others. Registered again, it is still called once, now as the last
// one.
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

    // Ends when the last listener with a task has. What listeners throw is logged and goes no further.
    Varnis::Task<> Fire(std::int32_t eventId);
    Varnis::Task<> Fire(std::int32_t eventId, Args args);

protected:
    void Disposing() override { ClearAllEvent(); }

private:
    Varnis::HashMap<std::int32_t, Varnis::Ref<Handle>> handles_;
};

}  // namespace Kavra::Client::Modules

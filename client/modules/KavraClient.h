#pragma once

#include <concepts>
#include <cstdint>
#include <utility>

#include "client/modules/EventModule.h"
#include "gate/client/GateClient.h"

namespace Kavra::Client {

namespace Modules {
class LoginModule;
}

// The game as the client sees it: its connection to the servers, and a module for each of their services.
// Screens find everything here:
//
//     const bool isIn = co_await client.LoginModule->Connect();
//
// KavraClientManager makes it. See GateClient for the rest.
class KavraClient : public Gate::Client::GateClient {
public:
    KavraClient();

    // Made in this order, once. A module that needs another one asks for it when it has something to do:
    // while it is made, the later ones are null.
    Varnis::Ref<Modules::EventModule> EventModule;
    Varnis::Ref<Modules::LoginModule> LoginModule;

    // ---- Events, see EventModule

    // Nobody waits for the listeners.
    void Fire(std::int32_t eventID);
    void Fire(std::int32_t eventID, Modules::EventModule::Args args);
    // For who wants to.
    template <std::derived_from<Modules::EventArgs> T>
    Varnis::Task<> Fire(std::int32_t eventID, Varnis::Ref<T> args) {
        return EventModule->Fire(eventID, std::move(args));
    }

    template <class Listener>
    void Register(std::int32_t eventId, Listener listener) {
        EventModule->Register(eventId, std::move(listener));
    }
    template <class Listener>
    void UnRegister(std::int32_t eventId, const Listener& listener) {
        EventModule->UnRegister(eventId, listener);
    }
    // A method of a ListenerOwner.
    template <auto Method, class Owner>
    void Register(std::int32_t eventId, Owner* owner) {
        Register(eventId, Modules::EventModule::Handle::ListenerOf<Method>(owner));
    }
    template <auto Method, class Owner>
    void UnRegister(std::int32_t eventId, Owner* owner) {
        UnRegister(eventId, Modules::EventModule::Handle::ListenerOf<Method>(owner));
    }

protected:
    void OnInitModules() override;

private:
    template <class M>
    void Make(Varnis::Ref<M>& module) {
        module = AddModule(Varnis::MakeRef<M>(*this));
    }
};

}  // namespace Kavra::Client

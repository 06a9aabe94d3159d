#pragma once

#include <cstdint>

#include "base/events/Event.h"
#include "framework/core/base/Disposable.h"
#include "framework/core/log/Logger.h"

namespace Varnis::WireClient {
class WireClient;
}

namespace Gate::Client {

class GateClient;

// A service of the game as the client sees it: it listens on the game connection and sends requests there.
// Modules are made in the client's OnInitModules and live as long as the client; everything happens on the
// main thread.
class GateClientModule : public Varnis::Disposable, public Varnis::ListenerOwner {
public:
    explicit GateClientModule(GateClient& client);

    // A role has entered the game. Called before the client's OnGameEntered is raised.
    virtual void OnEnterGame() {}
    // The game connection has ended. Called before the client's OnGameDisconnected is raised.
    virtual void OnGameClientDisconnected() {}
    // The first and the last step of the client's Update: before and after it handles everything that has
    // arrived.
    virtual void BeginUpdate(std::int32_t /*intervalMS*/) {}
    virtual void Update(std::int32_t /*intervalMS*/) {}

protected:
    void Disposing() override {}

    GateClient& Client;
    Varnis::WireClient::WireClient& GameSession;
    const Varnis::Ref<Varnis::Log::Logger>& log;  // the client's logger
};

// A module for the client class of a game, with that class as the type of Client.
template <class T>
class GateClientModuleOf : public GateClientModule {
public:
    explicit GateClientModuleOf(T& client) : GateClientModule(client), Client(client) {}

protected:
    T& Client;
};

}  // namespace Gate::Client

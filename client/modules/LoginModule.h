#pragma once

#include "client/modules/KavraClient.h"
#include "gate/client/GateClientManager.h"

namespace Kavra::Client::Modules {

// Logs the player in, as who and where the screens say. They write these fields at any time; Connect reads
// them when it begins.
class LoginModule : public Gate::Client::GateClientModuleOf<KavraClient> {
public:
    using GateClientModuleOf::GateClientModuleOf;

    Varnis::Text ServerID = "1";  // of the server list
    Varnis::Text AccountID = Gate::Client::GateClientConfig::AccountID;
    Varnis::Text Token = Gate::Client::GateClientConfig::Token;  // never stands in a log
    // The player is in the lobby. Whoever brings him there, or out again, says so.
    bool IsLogind = false;

    // The answer of the last login that had one, or null.
    Varnis::Ref<Gate::Data::Protocol::ClientEnterServerResponse> response;

    // True when the game server has let the player in. The gate may let him wait before, which the client's
    // OnGateQueueUpdated tells. False leaves `response` alone when there is no such server.
    Varnis::Task<bool> Connect();
    // The session is still there, and belongs to who stands in these fields. Anybody else has to connect.
    bool IsIn() const { return GameSession.IsConnected() && player_ == Named(); }

protected:
    void Disposing() override { response = nullptr; }

private:
    struct Player {
        Varnis::Text ServerID;
        Varnis::Text AccountID;
        Varnis::Text Token;
        friend bool operator==(const Player&, const Player&) = default;
    };

    Player Named() const { return {ServerID, AccountID, Token}; }
    Varnis::Task<bool> WaitInQueue();

    Player player_;  // who was let in last
    Varnis::Subscription leftQueue_;
    Varnis::Subscription lostGate_;
};

}  // namespace Kavra::Client::Modules

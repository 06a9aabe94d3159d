#pragma once

#include "client/modules/KavraClient.h"
#include "gate/client/GateClientManager.h"

namespace Kavra::Client::Modules {

// Logs the player in. Screens may write the account and the server into the fields at any time; Connect reads
// them when it begins.
class LoginModule : public Gate::Client::GateClientModuleOf<KavraClient> {
public:
    using GateClientModuleOf::GateClientModuleOf;

    Varnis::Text ServerID = "1";  // of the server list
    Varnis::Text AccountID = Gate::Client::GateClientConfig::AccountID;
    Varnis::Text Token = Gate::Client::GateClientConfig::Token;  // never logged
    bool IsTyped = false;  // both were typed, and do not come from the publisher
    // Whether the player is in the lobby. The code that brings the player there, or out again, sets it.
    bool IsLogind = false;

    // The answer of the last login that had one, or null.
    Varnis::Ref<Gate::Data::Protocol::ClientEnterServerResponse> response;

    // Returns whether the game server has let the player in. The gate may put the player into a queue before;
    // the client's OnGateQueueUpdated tells the place. When there is no such server, `response` stays as it
    // was.
    Varnis::Task<bool> Connect();
    // Whether there still is a session for the account and the server in these fields. Otherwise, call
    // Connect.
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

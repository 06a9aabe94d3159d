#pragma once

#include "app/core/ClientFollower.h"
#include "framework/sdk/SDKEventData.h"

namespace Quen {

// Tells the game server what players have paid to the publisher. A payment is kept on this device until the
// server has accepted it, or has refused it for good to who paid. It is reported at each entry into the game.
// The server counts it once.
class ConsumeManager : public Singleton<ConsumeManager>, public Varnis::ListenerOwner {
public:
    // Opens the publisher's payment screen for an order of the server, with the fields of SDKKey. The result
    // comes later.
    void Pay(const Varnis::Ref<Global::Common::SDK::SDKEventData::Map>& order);
    // Reports all payments that can be this player's and that the server has not accepted yet. Ends with the
    // answers, or with the error of the connection.
    static Varnis::Task<> Report();

private:
    void Init() override;
    void OnPayResult(const Varnis::Ref<Global::Common::SDK::SDKEventArgs>& args);
    void OnGameEnter();

    ClientFollower client_;
};

}  // namespace Quen

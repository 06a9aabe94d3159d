#pragma once

#include "app/core/ClientFollower.h"
#include "framework/sdk/SDKEventData.h"

namespace Quen {

// Stands between the publisher, who takes the money, and the game server, which gives what it was for. What
// was paid is kept on this machine until the server has agreed, or refused it for good, and told at each
// entry into the game. The server counts it once.
class ConsumeManager : public Singleton<ConsumeManager>, public Varnis::ListenerOwner {
public:
    // Opens the publisher's payment screen for an order of the server, see SDKKey. Whatever comes of it comes
    // later.
    void Pay(const Varnis::Ref<Global::Common::SDK::SDKEventData::Map>& order);
    // Tells the server of all that this player has paid and it has not agreed to. Ends with the answers, or
    // with the error of the connection.
    static Varnis::Task<> Report();

private:
    void Init() override;
    void OnPayResult(const Varnis::Ref<Global::Common::SDK::SDKEventArgs>& args);
    void OnGameEnter();

    ClientFollower client_;
};

}  // namespace Quen

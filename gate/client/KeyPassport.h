#pragma once

#include <cstdint>
#include <memory>
#include <string>

#include "gate/client/GateClientManager.h"

namespace Gate::Client {

// For lobbies of other players, whose owners could log in elsewhere with a token's digest. So it never leaves
// the client: the gate sees a key, and the game server gets a signature that is worth nothing at another
// address or a second time. So each login goes through the gate. See Data::Passport.
class KeyPassport : public ClientPassportManager {
public:
    // For GateClientConfig::MakePassport.
    static std::unique_ptr<ClientPassportManager> Make() { return std::make_unique<KeyPassport>(); }

    Ref<ClientEnterGateRequest> SignPassportData(const Ref<ClientEnterGateRequest>& request) override;
    Varnis::Text AnswerGate(const Ref<ClientEnterGateRequest>& login, const Varnis::Text& token,
                            std::string& host, std::int32_t port) override;

private:
    Varnis::HashMap<Varnis::Text, Varnis::Text> digests_;  // by the key that was shown
};

}  // namespace Gate::Client

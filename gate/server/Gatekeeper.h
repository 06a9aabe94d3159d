#pragma once

#include <array>
#include <chrono>
#include <cstdint>
#include <string>

#include "gate/server/Player.h"
#include "protocol/messages/gate/Passport.h"

namespace Gate::Server {

// Who may come in as which account. It belongs to the key, or to the token, that came with its first login.
// At the gate one shows it, and the game server behind it hears whether a key is really his.
class Gatekeeper {
public:
    // Where somebody knocks.
    struct Door {
        std::string Place;  // "address:port" of this machine; empty for who is on it, perhaps behind a tunnel
        std::string Network;  // from which he comes
    };

    // After too many wrong tries. Until then, nothing is right.
    static bool MustWait(const Account& account, const Door& door);
    // What the gate answers to who shows this token.
    std::int32_t Check(Account& account, const Text& token, const Door& door) const;
    // What he is asked when it was a key.
    Text Ask(const Account& account);
    // Whether this is the answer.
    bool Admits(Account& account, const Text& answer, const Door& door) const;

private:
    bool IsProved(const Account& account, const Data::Passport& passport, const Door& door) const;

    std::array<std::string, 2> questions_;  // that of now, and the one before
    std::chrono::steady_clock::time_point next_{};
};

}  // namespace Gate::Server

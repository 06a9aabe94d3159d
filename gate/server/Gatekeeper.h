#pragma once

#include <array>
#include <chrono>
#include <cstdint>
#include <string>

#include "gate/server/Player.h"
#include "protocol/messages/gate/Passport.h"

namespace Gate::Server {

class Connection;

// Decides who may log in to which account. An account belongs to the key, or to the token, of its first
// login. A client only shows its key to the gate, which asks a question in return. The game server then
// checks by the signed answer that the key is the client's own.
class Gatekeeper {
public:
    // Where a login comes in.
    struct Door {
        // "address:port" of this machine to which the client has connected. Empty for clients on this
        // machine, which may have come through a tunnel.
        std::string Place;
        std::string Network;  // the client's; see Net::NetworkOf
    };
    static Door DoorOf(const Connection& connection);

    // True after too many wrong tries. During that wait even the right token is refused.
    static bool MustWait(const Account& account, const Door& door);
    // The code with which the gate answers this token.
    std::int32_t Check(Account& account, const Text& token, const Door& door) const;
    using Clock = std::chrono::steady_clock;
    // The question for a client that has shown a key.
    Text Ask(const Account& account, Clock::time_point now = Clock::now());
    // True when this is the right answer to the question, and comes in time. From then on the account belongs
    // to the answer's key.
    bool Admits(Account& account, const Text& answer, const Door& door,
                Clock::time_point now = Clock::now()) const;
    // True for an answer that was meant for another address than this door's, whatever else is in it. So it
    // is for clients who come through a forwarded port. Nobody is let in by it, and it is no wrong try.
    static bool IsForElsewhere(const Text& answer, const Door& door);

private:
    struct Question {
        std::string Text;
        Clock::time_point Asked{};  // for the first time; everybody gets the same one for a minute
    };
    bool IsProved(const Account& account, const Data::Passport& passport, Clock::time_point now) const;

    std::array<Question, 2> questions_;  // the present one and the one before
};

}  // namespace Gate::Server

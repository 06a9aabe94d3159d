#pragma once

#include <chrono>
#include <cstdint>
#include <set>
#include <string>

#include "gate/server/Players.h"
#include "protocol/messages/gate/GateMessages.schema.h"
#include "protocol/messages/gate/Passport.h"

namespace Gate::Server {

class Connection;

// Decides who may log in to which account. An account belongs to the key, or to the token, of its first
// login. A client only shows its key to the gate, which asks a question in return. The game server then
// checks by the signed answer that the key is the client's own. An answer counts once, since others may have
// overheard it.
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
    // For a client that has shown a key: it brings the ticket along when it answers the question.
    static Text NewTicket(Clock::time_point now = Clock::now());
    Text Ask(const Account& account, const Text& ticket) const;
    // Whether a client may enter the game. With its first right answer, the account belongs to its key.
    bool Admits(Account& account, const Data::Protocol::ClientEnterServerRequest& request, const Door& door,
                Clock::time_point now = Clock::now());
    // True for an answer that was meant for another address than this door's, whatever else is in it. So it
    // is for clients who come through a forwarded port. Nobody is let in by it, and it is no wrong try.
    static bool IsForElsewhere(const Text& answer, const Door& door);

private:
    std::string QuestionFor(const Account& account, const Text& ticket) const;

    const std::string secret_ = Players::NewToken();
    std::set<Clock::time_point> answered_;  // the tickets that were answered of late
};

}  // namespace Gate::Server

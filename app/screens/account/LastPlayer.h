#pragma once

#include <string>

#include "client/modules/LoginModule.h"

namespace Quen {

// Who has played on this machine last, for the next login: somebody who types a name, or the player of this
// machine, who has the publisher's account and needs none. Both are kept, whoever of them plays. A typed name
// and its password are kept once they have a player.
struct LastPlayer {
    std::string Account;
    std::string Password;
    bool HasTyped = false;  // whether he was the last one
    std::string Owner;      // what the player of this machine calls himself; empty as long as nobody knows

    static LastPlayer Read();
    // Call it when somebody is in the game, or has another name there.
    static void Keep(const Kavra::Client::KavraClient& client);
    // Call it when somebody goes back to the login because he has no player. Former versions kept such names,
    // too.
    static void Forget(const Kavra::Client::Modules::LoginModule& login);
};

}  // namespace Quen

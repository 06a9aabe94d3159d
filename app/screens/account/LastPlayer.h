#pragma once

#include <string>

#include "client/modules/LoginModule.h"

namespace Quen {

// Who has played on this machine last, for the next login. A typed name and its password are kept once they
// have a player, also when others play by the publisher's account later.
struct LastPlayer {
    std::string Account;
    std::string Password;
    bool HasTyped = false;  // false when the last one came by the publisher's account

    static LastPlayer Read();
    // Call it when somebody is in the game.
    static void Keep(const Kavra::Client::Modules::LoginModule& login);
    // Call it when somebody goes back to the login because he has no player. Former versions kept such names,
    // too.
    static void Forget(const Kavra::Client::Modules::LoginModule& login);
};

}  // namespace Quen

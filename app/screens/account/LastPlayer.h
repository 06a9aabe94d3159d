#pragma once

#include <string>
#include <vector>

#include "client/modules/LoginModule.h"

namespace Quen {

// Who has played on this machine, for the next login: those who type a name, and the player of this machine,
// who has the publisher's account and needs none. A typed name is kept once it has a player, and of the last
// one also the password.
struct LastPlayer {
    std::vector<std::string> Names;  // typed ones, the last one first; a single empty one when there is none
    std::string Password;            // of the first name
    bool HasTyped = false;           // whether the last player was the first of these names
    std::string Owner;  // what the player of this machine calls himself; empty as long as nobody knows

    // Whom somebody means who types `name`: that name if it has played here, or else one that differs only in
    // capitals, or in blanks at its ends. A name that is new here stays as it is.
    std::string Meant(const std::string& name) const;
    // Whether the player of this machine is meant, who has no password. Typed names come first.
    bool IsOwner(const std::string& name) const;

    static LastPlayer Read();
    // Call it when somebody is in the game, or has another name there.
    static void Keep(const Kavra::Client::KavraClient& client);
    // Call it when somebody goes back to the login because he has no player. Former versions kept such names,
    // too.
    static void Forget(const Kavra::Client::Modules::LoginModule& login);
};

}  // namespace Quen

#pragma once

#include <string>

// Checks the addresses that players type to open their lobby to others, or to join one. Anything else raises
// ArgumentException, with a sentence that tells what to type instead.
namespace Quen::LobbyAddress {

// An address of this machine that others can reach; "0.0.0.0" stands for all of them.
std::string OfHost(const std::string& typed);
// "host:port" of another player's lobby.
std::string OfGuest(const std::string& typed);

// The address by which others in its network reach this machine; "127.0.0.1" when it is in no network.
std::string InNetwork();

}  // namespace Quen::LobbyAddress

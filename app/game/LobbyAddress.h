#pragma once

#include <string>

// What players type to open their lobby to others, or to come into one. What is no such thing raises
// ArgumentException, in a sentence that tells what to type instead.
namespace Quen::LobbyAddress {

// An address by which others reach this machine; "0.0.0.0" stands for all that it has.
std::string OfHost(const std::string& typed);
// "host:port" of somebody else's.
std::string OfGuest(const std::string& typed);

// By which others in its network reach this machine. Only itself does when it is in none.
std::string InNetwork();

}  // namespace Quen::LobbyAddress

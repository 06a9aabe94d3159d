#pragma once

#include <asio/ip/address.hpp>
#include <string>

namespace Varnis::Net {

// What the addresses of one household have in common, for limits by address: all of an IPv4 address, and the
// first half of an IPv6 one, since a household can have any number of those.
std::string NetworkOf(const asio::ip::address& address);

}  // namespace Varnis::Net

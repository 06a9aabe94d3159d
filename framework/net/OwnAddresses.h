#pragma once

#include <asio/ip/address.hpp>
#include <vector>

namespace Varnis::Net {

// All addresses of this machine, the loopback ones included.
std::vector<asio::ip::address> OwnAddresses();

}  // namespace Varnis::Net

#pragma once

#include <asio/ip/address.hpp>
#include <vector>

namespace Varnis::Net {

// All addresses that this machine has, for itself and in its networks.
std::vector<asio::ip::address> OwnAddresses();

}  // namespace Varnis::Net

#include "framework/net/NetworkOf.h"

namespace Varnis::Net {

std::string NetworkOf(const asio::ip::address& address) {
    if (address.is_v4()) return address.to_string();
    // A server that listens for both kinds gets IPv4 addresses in this form.
    if (address.to_v6().is_v4_mapped())
        return asio::ip::make_address_v4(asio::ip::v4_mapped, address.to_v6()).to_string();
    const auto bytes = address.to_v6().to_bytes();
    return {bytes.begin(), bytes.begin() + bytes.size() / 2};
}

}  // namespace Varnis::Net

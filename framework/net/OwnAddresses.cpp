#include "framework/net/OwnAddresses.h"

#include <algorithm>
#include <ifaddrs.h>
#include <memory>
#include <netinet/in.h>

namespace Varnis::Net {

std::vector<asio::ip::address> OwnAddresses() {
    ifaddrs* first = nullptr;
    if (getifaddrs(&first) != 0) return {};
    const std::unique_ptr<ifaddrs, decltype(&freeifaddrs)> all(first, freeifaddrs);
    std::vector<asio::ip::address> addresses;
    for (const ifaddrs* one = first; one != nullptr; one = one->ifa_next) {
        if (one->ifa_addr == nullptr) continue;
        if (one->ifa_addr->sa_family == AF_INET) {
            const auto* const ipv4 = reinterpret_cast<const sockaddr_in*>(one->ifa_addr);
            addresses.emplace_back(asio::ip::address_v4(ntohl(ipv4->sin_addr.s_addr)));
        } else if (one->ifa_addr->sa_family == AF_INET6) {
            asio::ip::address_v6::bytes_type bytes;
            std::ranges::copy(reinterpret_cast<const sockaddr_in6*>(one->ifa_addr)->sin6_addr.s6_addr,
                              bytes.begin());
            addresses.emplace_back(asio::ip::address_v6(bytes));
        }
    }
    return addresses;
}

}  // namespace Varnis::Net

#include "app/game/LobbyAddress.h"

#include <algorithm>
#include <cctype>

#include "framework/core/base/Exceptions.h"
#include "framework/core/util/Format.h"
#include "framework/net/IPUtil.h"
#include "framework/net/OwnAddresses.h"

namespace Quen::LobbyAddress {

using Varnis::ArgumentException;
using Varnis::Format;
using Varnis::Net::IPAddress;
namespace IPUtil = Varnis::Net::IPUtil;

std::string InNetwork() {
    for (const IPAddress& address : Varnis::Net::OwnAddresses())
        if (address.is_v4() && !address.is_loopback()) return address.to_string();
    return "127.0.0.1";
}

std::string OfHost(const std::string& typed) {
    asio::error_code isNone;
    const IPAddress address = asio::ip::make_address(typed == "localhost" ? "127.0.0.1" : typed, isNone);
    const std::string known = InNetwork();
    if (address.is_unspecified() && !isNone) return typed;
    // Clients find a lobby by "address:port", which has no room for the long addresses.
    if ((address.is_loopback() && address.to_string() != known) || address.is_v6())
        throw ArgumentException(
            Format("Nobody else comes in by {0}. Open your lobby with --address {1}", typed, known));
    if (isNone || (!address.is_loopback() && std::ranges::count(Varnis::Net::OwnAddresses(), address) == 0))
        throw ArgumentException(
            Format("{0} is no address of this machine. Open your lobby with --address {1}", typed, known));
    return address.to_string();
}

std::string OfGuest(const std::string& typed) {
    Varnis::Text host;
    std::int32_t port = 0;
    const bool isWhole = IPUtil::TryParseHostPort(typed, host, port) && port > 0 && port <= 0xFFFF;
    const auto isInName = [](char letter) {
        return std::isalnum(static_cast<unsigned char>(letter)) != 0 || letter == '.' || letter == '-';
    };
    if (isWhole && !host.IsNullOrEmpty() && std::ranges::all_of(host.View(), isInName)) return typed;
    throw ArgumentException(Format(
        "\"{0}\" leads to no lobby. It takes an address and a port, as --server 192.168.1.7:9200", typed));
}

}  // namespace Quen::LobbyAddress

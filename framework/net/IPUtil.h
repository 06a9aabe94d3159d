#pragma once

#include <asio/ip/address.hpp>
#include <asio/ip/tcp.hpp>
#include <cstdint>
#include <functional>
#include <mutex>
#include <optional>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

#include "framework/core/base/Text.h"

// Host names, addresses and ports for connections.
namespace Varnis::Net {

using IPAddress = asio::ip::address;
using IPEndPoint = asio::ip::tcp::endpoint;

enum class AddressFamily : std::uint8_t { IPv4, IPv6 };
AddressFamily FamilyOf(const IPAddress& address);

// Decides between IPv4 and IPv6 for hosts that have both. The first such host is tried out; all later ones
// take the same family without a try. Calls from other threads wait during that try.
class FamilyChoice {
public:
    // Tells whether a connection to the address succeeds.
    using Probe = std::function<bool(const IPAddress& address)>;

    // Returns the address to use. If neither connects, nothing is decided and SocketException is raised.
    IPAddress Choose(std::string_view host, const IPAddress& ipv4, const IPAddress& ipv6, const Probe& probe);

private:
    std::mutex lock_;
    bool isChecked_ = false;
    bool isOnlyIPv6_ = false;
};

// Any thread may call these functions. Those that look up a name or try a connection block.
namespace IPUtil {

struct ResolvedHost {
    AddressFamily Family = AddressFamily::IPv4;
    // Addresses of that family, in the order in which to try them. At least one.
    std::vector<IPAddress> Addresses;
    // Everything that the look-up returned. Empty if the host was given as an address.
    std::vector<IPAddress> Entry;
};

// Finds the addresses of a host, given as a name or as an address. Blocks for the look-up, and once in the
// life of the process for up to two calls of Ping with `port`. Raises SocketException if there is no address.
ResolvedHost GetIPAddress(std::string_view host, std::int32_t port);
// As GetIPAddress, each address with the port.
std::vector<IPEndPoint> GetIPEndPoints(std::string_view host, std::int32_t port);
// These use the first address of GetIPAddress.
bool TryGetIPAddress(std::string_view host, std::int32_t port, IPAddress& address, AddressFamily& family);
bool TryGetIPEndPoint(std::string_view host, std::int32_t port, IPEndPoint& endPoint, AddressFamily& family);
IPEndPoint ToIPEndPoint(std::string_view host, std::int32_t port);
// Reads "host:port" and looks up the host. Empty if the text has another form.
std::optional<IPEndPoint> ToIPEndPoint(std::string_view address);

// Returns "address:port". An IPv4 address that is mapped to IPv6 gives the same text as the IPv4 address.
std::string ToText(const IPEndPoint& endPoint);

// Reads "host:port". False if the text has not exactly one ':' (the host is null then) or the port is no
// number (it is 0 then).
bool TryParseHostPort(std::string_view address, Text& host, std::int32_t& port);
// As TryParseHostPort, but raises FormatException where that returns false.
std::pair<std::string, std::int32_t> ParseHostPort(std::string_view address);
// Raises ArgumentException if the number is outside 0..65535.
std::uint16_t ToPort(std::int32_t port);

// Returns ::ffff:1.2.3.4 for 1.2.3.4. Raises ArgumentException for an IPv6 address, and FormatException for a
// text that is no address.
IPAddress MapToIPv6(const IPAddress& address);
IPAddress MapToIPv6(std::string_view address);
bool IsIPv4MappedToIPv6(const IPAddress& address);

// False for an empty list.
bool IsOnlyIPv6(const std::vector<IPAddress>& addresses);
bool IsOnlyIPv4(const std::vector<IPAddress>& addresses);

// Tells whether a connection succeeds within 3000 ms, and logs why not.
bool Ping(const IPAddress& address, std::int32_t port);

// An address of this machine. Null if it has none of that family.
Text GetDefaultHost(AddressFamily family);
// Tells whether a program on this machine listens on the port.
bool PortInUse(std::int32_t port);

// If set, hosts that have both families are reached over IPv4, without a try. Off at first.
bool IgnoreCheckIPv6();
void SetIgnoreCheckIPv6(bool ignore);

}  // namespace IPUtil

}  // namespace Varnis::Net

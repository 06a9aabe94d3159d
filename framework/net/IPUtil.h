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

// Addresses to connect to.
namespace Varnis::Net {

using IPAddress = asio::ip::address;
using IPEndPoint = asio::ip::tcp::endpoint;

enum class AddressFamily : std::uint8_t { IPv4, IPv6 };
AddressFamily FamilyOf(const IPAddress& address);

// Which family to use for hosts that have both. The first such host decides: it is tried out, and all later
// ones follow without a try. Whoever comes meanwhile waits.
class FamilyChoice {
public:
    // Whether a connection to an address comes about.
    using Probe = std::function<bool(const IPAddress& address)>;

    // The address to use. When neither connects, nothing is decided and SocketException is raised.
    IPAddress Choose(std::string_view host, const IPAddress& ipv4, const IPAddress& ipv6, const Probe& probe);

private:
    std::mutex lock_;
    bool isChecked_ = false;
    bool isOnlyIPv6_ = false;
};

// Any thread may call these. Those that look up a name or try a connection block; see each.
namespace IPUtil {

struct ResolvedHost {
    AddressFamily Family = AddressFamily::IPv4;
    // All of that family, to be tried in this order. At least one.
    std::vector<IPAddress> Addresses;
    // Everything that the look-up gave. Empty for an address that was given as text.
    std::vector<IPAddress> Entry;
};

// The addresses of a host, which is a name or the text of an address. Blocks for the look-up, and once in the
// life of the process for up to two probes by Ping, to `port`. SocketException when there is none.
ResolvedHost GetIPAddress(std::string_view host, std::int32_t port);
// The same with the port.
std::vector<IPEndPoint> GetIPEndPoints(std::string_view host, std::int32_t port);
// The first of them, and its family.
bool TryGetIPAddress(std::string_view host, std::int32_t port, IPAddress& address, AddressFamily& family);
bool TryGetIPEndPoint(std::string_view host, std::int32_t port, IPEndPoint& endPoint, AddressFamily& family);
IPEndPoint ToIPEndPoint(std::string_view host, std::int32_t port);
// Of "host:port"; empty when the text is none.
std::optional<IPEndPoint> ToIPEndPoint(std::string_view address);

// "address:port", the same for both forms of an IPv4 address.
std::string ToText(const IPEndPoint& endPoint);

// "host:port". Without exactly one ':' the host is null. A port that is no number reads as 0. Both are false.
bool TryParseHostPort(std::string_view address, Text& host, std::int32_t& port);
// The same; FormatException in place of false.
std::pair<std::string, std::int32_t> ParseHostPort(std::string_view address);
// ArgumentException when there is no such port.
std::uint16_t ToPort(std::int32_t port);

// ::ffff:1.2.3.4 for 1.2.3.4. ArgumentException for an IPv6 address, FormatException for a text that is none.
IPAddress MapToIPv6(const IPAddress& address);
IPAddress MapToIPv6(std::string_view address);
bool IsIPv4MappedToIPv6(const IPAddress& address);

// True when there are addresses and all are of that family.
bool IsOnlyIPv6(const std::vector<IPAddress>& addresses);
bool IsOnlyIPv4(const std::vector<IPAddress>& addresses);

// Whether a connection comes about within 3000 ms. Why not is logged.
bool Ping(const IPAddress& address, std::int32_t port);

// This machine's own address; null when it has none of that family.
Text GetDefaultHost(AddressFamily family);
// Whether somebody on this machine listens on a port.
bool PortInUse(std::int32_t port);

// Hosts with both families take IPv4, without a probe and whatever was decided before. Off at first.
bool IgnoreCheckIPv6();
void SetIgnoreCheckIPv6(bool ignore);

}  // namespace IPUtil

}  // namespace Varnis::Net

#include "framework/net/IPUtil.h"

#include <algorithm>
#include <asio/io_context.hpp>
#include <asio/ip/host_name.hpp>
#include <atomic>
#include <chrono>
#include <fstream>
#include <sstream>

#include "framework/core/base/ExceptionExt.h"
#include "framework/core/log/Console.h"
#include "framework/core/util/NumberText.h"
#include "framework/net/IOThreads.h"
#include "framework/net/SocketException.h"

namespace Varnis::Net {

using asio::ip::tcp;

namespace {

bool IsOnly(AddressFamily family, const std::vector<IPAddress>& addresses) {
    return !addresses.empty() && std::ranges::all_of(addresses, [&](const IPAddress& address) {
        return FamilyOf(address) == family;
    });
}

const IPAddress& FirstOf(AddressFamily family, const std::vector<IPAddress>& addresses) {
    return *std::ranges::find(addresses, family, FamilyOf);
}

std::vector<IPAddress> LookUp(std::string_view host) {
    asio::error_code error;
    const auto found = tcp::resolver(IOContext()).resolve(host, "", tcp::resolver::flags(), error);
    if (error) throw SocketException(error.message());
    std::vector<IPAddress> addresses;
    for (const auto& entry : found) addresses.push_back(entry.endpoint().address());
    return addresses;
}

std::atomic<bool>& IgnoreCheck() {
    static std::atomic<bool> ignore{false};
    return ignore;
}

}  // namespace

AddressFamily FamilyOf(const IPAddress& address) {
    return address.is_v6() ? AddressFamily::IPv6 : AddressFamily::IPv4;
}

IPAddress FamilyChoice::Choose(std::string_view host, const IPAddress& ipv4, const IPAddress& ipv6,
                               const Probe& probe) {
    const std::scoped_lock lock(lock_);
    if (!isChecked_) {
        const bool hasIPv4 = probe(ipv4);
        if (!hasIPv4 && !probe(ipv6)) throw SocketException("Host Not Resolved : " + std::string(host));
        isOnlyIPv6_ = !hasIPv4;
        isChecked_ = true;
    }
    return isOnlyIPv6_ ? ipv6 : ipv4;
}

namespace IPUtil {

ResolvedHost GetIPAddress(std::string_view host, std::int32_t port) {
    asio::error_code isName;
    const IPAddress literal = asio::ip::make_address(host, isName);
    if (!isName) return {FamilyOf(literal), {literal}, {}};

    const std::vector<IPAddress> entry = LookUp(host);
    for (const AddressFamily family : {AddressFamily::IPv4, AddressFamily::IPv6})
        if (IsOnly(family, entry)) return {family, entry, entry};

    static auto& choice = *new FamilyChoice();
    const IPAddress& ipv4 = FirstOf(AddressFamily::IPv4, entry);
    const IPAddress& ipv6 = FirstOf(AddressFamily::IPv6, entry);
    const IPAddress address =
        IgnoreCheckIPv6()
            ? ipv4
            : choice.Choose(host, ipv4, ipv6, [&](const IPAddress& tried) { return Ping(tried, port); });
    return {FamilyOf(address), {address}, entry};
}

std::vector<IPEndPoint> GetIPEndPoints(std::string_view host, std::int32_t port) {
    const std::uint16_t number = ToPort(port);
    std::vector<IPEndPoint> endPoints;
    for (const IPAddress& address : GetIPAddress(host, port).Addresses)
        endPoints.emplace_back(address, number);
    return endPoints;
}

bool TryGetIPAddress(std::string_view host, std::int32_t port, IPAddress& address, AddressFamily& family) {
    const ResolvedHost found = GetIPAddress(host, port);
    if (found.Addresses.empty()) return false;
    address = found.Addresses.front();
    family = found.Family;
    return true;
}

bool TryGetIPEndPoint(std::string_view host, std::int32_t port, IPEndPoint& endPoint, AddressFamily& family) {
    IPAddress address;
    if (!TryGetIPAddress(host, port, address, family)) return false;
    endPoint = IPEndPoint(address, ToPort(port));
    return true;
}

IPEndPoint ToIPEndPoint(std::string_view host, std::int32_t port) {
    return GetIPEndPoints(host, port).front();
}

std::optional<IPEndPoint> ToIPEndPoint(std::string_view address) {
    Text host;
    std::int32_t port = 0;
    if (!TryParseHostPort(address, host, port)) return std::nullopt;
    return ToIPEndPoint(host, port);
}

bool TryParseHostPort(std::string_view address, Text& host, std::int32_t& port) {
    host = nullptr;
    port = 0;
    const std::size_t colon = address.find(':');
    if (colon == std::string_view::npos || address.find(':', colon + 1) != std::string_view::npos)
        return false;
    host = address.substr(0, colon);
    if (TryParseNumber(address.substr(colon + 1), port)) return true;
    port = 0;
    return false;
}

std::pair<std::string, std::int32_t> ParseHostPort(std::string_view address) {
    Text host;
    std::int32_t port = 0;
    if (!TryParseHostPort(address, host, port)) throw FormatException("An address is \"host:port\".");
    return {host.Str(), port};
}

std::uint16_t ToPort(std::int32_t port) {
    if (port < 0 || port > 0xFFFF) throw ArgumentException("There is no port " + std::to_string(port) + ".");
    return static_cast<std::uint16_t>(port);
}

std::string ToText(const IPEndPoint& endPoint) {
    IPAddress address = endPoint.address();
    if (IsIPv4MappedToIPv6(address))
        address = asio::ip::make_address_v4(asio::ip::v4_mapped, address.to_v6());
    else if (address.is_v6())  // without the name of the network card, which differs between machines
        address = asio::ip::address_v6(address.to_v6().to_bytes());
    return address.to_string() + ":" + std::to_string(endPoint.port());
}

IPAddress MapToIPv6(const IPAddress& address) {
    if (!address.is_v4()) throw ArgumentException("Must pass an IPv4 address to MapToIPv6");
    return asio::ip::make_address_v6(asio::ip::v4_mapped, address.to_v4());
}

IPAddress MapToIPv6(std::string_view address) {
    asio::error_code error;
    const IPAddress mapped = asio::ip::make_address("::ffff:" + std::string(address), error);
    if (error) throw FormatException("An invalid IP address was specified.");
    return mapped;
}

bool IsIPv4MappedToIPv6(const IPAddress& address) {
    return address.is_v6() && address.to_v6().is_v4_mapped();
}

bool IsOnlyIPv6(const std::vector<IPAddress>& addresses) {
    return IsOnly(AddressFamily::IPv6, addresses);
}
bool IsOnlyIPv4(const std::vector<IPAddress>& addresses) {
    return IsOnly(AddressFamily::IPv4, addresses);
}

bool Ping(const IPAddress& address, std::int32_t port) {
    constexpr std::chrono::milliseconds kTimeOut(3000);
    const std::string text = address.to_string();
    try {
        Log::Console::Write("Check Connect : " + text + "\n");
        asio::io_context context;
        tcp::socket socket(context);
        asio::error_code error = asio::error::timed_out;
        socket.async_connect({address, ToPort(port)},
                             [&](const asio::error_code& result) { error = result; });
        context.run_for(kTimeOut);
        if (error) throw SocketException(error.message());
        return true;
    } catch (const std::exception& error) {
        ExceptionExt::PrintStackTrace(error, "Check Connect Error : " + text + " : ");
        return false;
    }
}

Text GetDefaultHost(AddressFamily family) {
    try {
        for (const IPAddress& address : LookUp(asio::ip::host_name()))
            if (FamilyOf(address) == family) return address.to_string();
    } catch (const std::exception&) {
        // The name of this machine cannot be looked up, so it has no address to return.
    }
    return nullptr;
}

bool PortInUse(std::int32_t port) {
    // Lines "number address:port remote:port state ...", all hexadecimal.
    constexpr std::uint64_t kListening = 0x0A;
    for (const char* const table : {"/proc/net/tcp", "/proc/net/tcp6"}) {
        std::ifstream lines(table);
        std::string line;
        std::getline(lines, line);
        while (std::getline(lines, line)) {
            std::istringstream fields(line);
            std::string number, local, remote, state;
            fields >> number >> local >> remote >> state;
            if (std::stoull(state, nullptr, 16) == kListening &&
                std::stoi(local.substr(local.rfind(':') + 1), nullptr, 16) == port)
                return true;
        }
    }
    return false;
}

bool IgnoreCheckIPv6() {
    return IgnoreCheck();
}
void SetIgnoreCheckIPv6(bool ignore) {
    IgnoreCheck() = ignore;
}

}  // namespace IPUtil

}  // namespace Varnis::Net

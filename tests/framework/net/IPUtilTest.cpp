/*
 * Checks how addresses, hosts and ports are parsed, how IPv4 is mapped into IPv6, and whether
 * listeners on this machine are found. The last test replaces the network by a probe that looks
 * into a list, so that it can decide what is reachable and record each attempt.
 */
#include <asio/io_context.hpp>
#include <gtest/gtest.h>

#include "framework/net/IPUtil.h"
#include "framework/net/SocketException.h"
#include "tests/framework/net/wire/TestServer.h"

namespace Varnis::Net {

using asio::ip::make_address;
using asio::ip::tcp;

TEST(IPUtil, AddressesAsTextNeedNoLookUp) {
    const IPUtil::ResolvedHost ipv4 = IPUtil::GetIPAddress("127.0.0.1", 80);
    EXPECT_EQ(ipv4.Family, AddressFamily::IPv4);
    EXPECT_EQ(ipv4.Addresses, std::vector{make_address("127.0.0.1")});
    EXPECT_TRUE(ipv4.Entry.empty());
    EXPECT_EQ(IPUtil::GetIPAddress("::1", 80).Family, AddressFamily::IPv6);

    EXPECT_EQ(IPUtil::ToIPEndPoint("127.0.0.1:8080"), tcp::endpoint(make_address("127.0.0.1"), 8080));
    EXPECT_EQ(IPUtil::ToIPEndPoint("::1"), std::nullopt);
    // 65535 is the highest port, so this is the first number that is out of range.
    EXPECT_THROW(IPUtil::ToIPEndPoint("127.0.0.1", 65536), ArgumentException);
}

TEST(IPUtil, ReadsHostAndPort) {
    struct Case {
        const char* address;
        Text host;
        std::int32_t port;
        bool isGood;
    };
    // The host is filled in whenever there is exactly one colon, even if the port is bad. With no
    // colon or several, it becomes null. A failure also sets the port to 0, so the old values
    // never remain.
    const Case cases[] = {{"srv:80", "srv", 80, true},         {"srv:http", "srv", 0, false},
                          {"srv:", "srv", 0, false},           {"srv", nullptr, 0, false},
                          {"::1", nullptr, 0, false},          {"srv:1:2", nullptr, 0, false},
                          {"srv:99999999999", "srv", 0, false}};
    for (const Case& expected : cases) {
        Text host = "old";
        std::int32_t port = 7;
        EXPECT_EQ(IPUtil::TryParseHostPort(expected.address, host, port), expected.isGood)
            << expected.address;
        EXPECT_EQ(host, expected.host) << expected.address;
        EXPECT_EQ(port, expected.port) << expected.address;
    }
}

TEST(IPUtil, MapsIPv4IntoIPv6) {
    const IPAddress mapped = IPUtil::MapToIPv6(make_address("10.0.0.1"));
    EXPECT_EQ(mapped, make_address("::ffff:10.0.0.1"));
    EXPECT_EQ(mapped, IPUtil::MapToIPv6("10.0.0.1"));
    EXPECT_TRUE(IPUtil::IsIPv4MappedToIPv6(mapped));
    EXPECT_FALSE(IPUtil::IsIPv4MappedToIPv6(make_address("10.0.0.1")));
    EXPECT_FALSE(IPUtil::IsIPv4MappedToIPv6(make_address("::1")));
    EXPECT_THROW(IPUtil::MapToIPv6(make_address("::1")), ArgumentException);
    EXPECT_THROW(IPUtil::MapToIPv6("somewhere"), FormatException);
}

TEST(IPUtil, FindsListeners) {
    asio::io_context context;
    tcp::acceptor acceptor(context, {make_address("127.0.0.1"), 0});
    const std::int32_t port = acceptor.local_endpoint().port();
    // The context does not run, so both checks must succeed without the acceptor taking a
    // connection.
    EXPECT_TRUE(IPUtil::PortInUse(port));
    EXPECT_TRUE(IPUtil::Ping(make_address("127.0.0.1"), port));
    acceptor.close();
    const WireClient::ClosedServer closed(static_cast<std::uint16_t>(port));
    EXPECT_FALSE(IPUtil::PortInUse(port));
    EXPECT_FALSE(IPUtil::Ping(make_address("127.0.0.1"), port));
}

// The first host with a reachable address decides between IPv4 and IPv6 for all hosts.
TEST(FamilyChoice, FirstHostDecidesForAll) {
    const IPAddress ipv4 = make_address("10.0.0.1"), ipv6 = make_address("fd00::1");
    std::vector<IPAddress> reachable, tried;
    const auto probe = [&](const IPAddress& address) {
        tried.push_back(address);
        return std::ranges::find(reachable, address) != reachable.end();
    };

    FamilyChoice choice;
    // Neither address can be reached. The exception must leave the choice open, so that the next
    // call probes again.
    EXPECT_THROW(choice.Choose("srv", ipv4, ipv6, probe), SocketException);
    reachable = {ipv6};
    EXPECT_EQ(choice.Choose("srv", ipv4, ipv6, probe), ipv6);
    reachable = {ipv4};
    // The choice is already IPv6, so this host gets its IPv6 address without a probe, although
    // just IPv4 is reachable now.
    EXPECT_EQ(choice.Choose("other", ipv4, ipv6, probe), ipv6);
    // Two probes come from the failed call and two from the one that chose IPv6. IPv4 is tried
    // first each time.
    EXPECT_EQ(tried, (std::vector{ipv4, ipv6, ipv4, ipv6}));

    tried.clear();
    FamilyChoice second;
    EXPECT_EQ(second.Choose("srv", ipv4, ipv6, probe), ipv4);
    EXPECT_EQ(second.Choose("srv", ipv4, ipv6, probe), ipv4);
    // IPv4 answered at once, so IPv6 was not tried, and the second call needed no probe.
    EXPECT_EQ(tried, std::vector{ipv4});
}

}  // namespace Varnis::Net

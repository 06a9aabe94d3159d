#include <cctype>
#include <gtest/gtest.h>
#include <string>
#include <vector>

#include "framework/net/NetworkOf.h"
#include "framework/net/Strangers.h"

namespace Varnis::Net {
namespace {

// Clients come one after the other, each from the network that a letter names. With a capital letter, he
// leaves before the next one comes. There is room for four.
TEST(Strangers, GoWhenTooManyAreThere) {
    const struct {
        const char* Come;
        std::vector<int> Go;  // by the order in which they came
    } cases[] = {
        {"abcd", {}},
        {"abcdef", {0, 1}},
        {"aBBBBBBBBcde", {}},
        {"aBBBBBBBBcdef", {0}},
        {"abbb", {}},
        {"abbbbb", {1, 2}},
        {"abbbcdef", {1, 2, 0, 3}},
        {"aabbc", {0}},
        {"abbBBcdef", {1, 0, 2}},
    };
    for (const auto& test : cases) {
        SCOPED_TRACE(test.Come);
        Strangers<const char> strangers(4);
        std::vector<int> gone;
        for (const char* one = test.Come; *one != 0; ++one) {
            const std::string network(1, static_cast<char>(std::tolower(*one)));
            if (const char* const oldest = strangers.Add(*one, network))
                gone.push_back(static_cast<int>(oldest - test.Come));
            if (std::isupper(*one)) strangers.Remove(*one);
        }
        EXPECT_EQ(gone, test.Go);
    }
}

TEST(NetworkOf, IsTheSameForAHousehold) {
    const auto network = [](const char* address) { return NetworkOf(asio::ip::make_address(address)); };
    EXPECT_EQ(network("::ffff:192.0.2.1"), network("192.0.2.1"));
    EXPECT_NE(network("192.0.2.2"), network("192.0.2.1"));
    EXPECT_EQ(network("2001:db8:1:2::5"), network("2001:db8:1:2:3:4:5:6"));
    EXPECT_NE(network("2001:db8:1:3::5"), network("2001:db8:1:2::5"));
}

}  // namespace
}  // namespace Varnis::Net

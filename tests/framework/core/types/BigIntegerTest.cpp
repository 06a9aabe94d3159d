/*
 * Checks whole numbers of unlimited size in their text and byte forms and in their order. The byte
 * form is two's complement with the lowest byte first, cut to the shortest length that keeps the
 * sign. Most checks go from text to number to bytes and back, so reading and writing confirm each
 * other.
 */
#include <gtest/gtest.h>

#include "framework/core/base/Exceptions.h"
#include "framework/core/types/BigInteger.h"

namespace Varnis {
namespace {

using Bytes = std::vector<std::uint8_t>;

TEST(BigIntegerTest, BytesAndTextsAgree) {
    // 128 needs a second byte of 0, since 0x80 alone has its top bit set and reads as -128. For
    // the same reason -129 takes two bytes, 0x7F and 0xFF.
    const struct {
        const char* text;
        Bytes bytes;
    } cases[] = {
        {"0", {0}},
        {"1", {1}},
        {"127", {0x7F}},
        {"128", {0x80, 0}},
        {"-1", {0xFF}},
        {"-128", {0x80}},
        {"-129", {0x7F, 0xFF}},
        {"-256", {0, 0xFF}},
        {"1000000000", {0, 0xCA, 0x9A, 0x3B}},
        {"18446744073709551615", {0xFF, 0xFF, 0xFF, 0xFF, 0xFF, 0xFF, 0xFF, 0xFF, 0}},
        {"-340282366920938463463374607431768211456", {0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0xFF}},
    };
    for (const auto& [text, bytes] : cases) {
        EXPECT_EQ(BigInteger::Parse(text).ToBytes(), bytes) << text;
        EXPECT_EQ(BigInteger::FromBytes(bytes).ToString(), text);
        Bytes longer = bytes;
        // Repeating the sign, 0xFF below zero and 0 otherwise, makes the form longer but must not
        // change the value.
        longer.insert(longer.end(), 3, text[0] == '-' ? 0xFF : 0);
        EXPECT_EQ(BigInteger::FromBytes(longer), BigInteger::Parse(text)) << text;
    }
    EXPECT_EQ(BigInteger::FromBytes({}), 0);
    EXPECT_EQ(BigInteger(UINT64_MAX).ToString(), "18446744073709551615");
    EXPECT_EQ(BigInteger(INT64_MIN).ToString(), "-9223372036854775808");
    for (const char* text : {"", "1.5", "1,000", "5-", "0xFF"}) {
        EXPECT_THROW(BigInteger::Parse(text), FormatException) << text;
    }
}

// Texts from outside may be very long. Reading them must not take quadratic time.
TEST(BigIntegerTest, AMegabyteOfDigits) {
    std::string text = "-1";
    while (text.size() < 1'000'000) text += "0123456789";
    const BigInteger number = BigInteger::Parse(text);
    // Comparing inside EXPECT_TRUE keeps a failure from printing a million digits.
    EXPECT_TRUE(BigInteger::FromBytes(number.ToBytes()).ToString() == text);
}

TEST(BigIntegerTest, Compares) {
    const char* const ascending[] = {
        "-70000", "-257", "-256", "-2", "-1", "0", "1", "255", "256", "257", "18446744073709551616"};
    for (std::size_t i = 0; i < std::size(ascending); ++i) {
        for (std::size_t k = 0; k < std::size(ascending); ++k) {
            // Positions in the rising list give the expected order for every pair, with equality
            // where both indices meet.
            EXPECT_EQ(BigInteger::Parse(ascending[i]) <=> BigInteger::Parse(ascending[k]), i <=> k)
                << ascending[i] << " " << ascending[k];
        }
    }
}

}  // namespace
}  // namespace Varnis

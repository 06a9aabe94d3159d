/*
 * Checks the conversion between UTF-8 bytes and positions counted in UTF-16 units. A cut may fall
 * inside a pair, so half of a pair is carried as three bytes of its own and can be joined again
 * later. ReplaceInvalidUtf8 turns what cannot be kept into U+FFFD.
 */
#include <gtest/gtest.h>

#include "framework/core/base/Exceptions.h"
#include "framework/core/util/Utf16.h"

namespace Varnis {
namespace {

// Characters of one, two, three and four bytes. The last of these takes two units.
constexpr std::string_view kMixed = "a\u00e9\u4f60\U0001F600z";
// The units 0xD83D and 0xDE00 of U+1F600, each encoded alone, which strict UTF-8 forbids.
constexpr std::string_view kHighHalf = "\xED\xA0\xBD";
constexpr std::string_view kLowHalf = "\xED\xB8\x80";

TEST(Utf16Test, PositionsCountUnits) {
    EXPECT_EQ(LengthUtf16(kMixed), 6u);
    // Unit 4 is the second half of the pair and leads to byte 6, where the whole character starts.
    // A unit past the end leads to the end, byte 11.
    const std::size_t bytes[] = {0, 1, 3, 6, 6, 10, 11, 11};
    for (std::size_t unit = 0; unit < std::size(bytes); ++unit) {
        EXPECT_EQ(ByteOfUnit(kMixed, unit), bytes[unit]) << unit;
    }
    EXPECT_EQ(UnitOfByte(kMixed, 6), 3u);
    EXPECT_EQ(UnitOfByte(kMixed, 10), 5u);
}

TEST(Utf16Test, SubstringsKeepHalvesOfPairs) {
    const struct {
        std::size_t start;
        std::size_t length;
        std::string text;
    } cases[] = {
        {0, 6, std::string(kMixed)},
        {1, 2, "\u00e9\u4f60"},
        {3, 2, "\U0001F600"},
        {2, 2, "\u4f60" + std::string(kHighHalf)},
        {4, 2, std::string(kLowHalf) + "z"},
        {4, 0, ""},
        {4, 1, std::string(kLowHalf)},
        {6, 0, ""},
    };
    for (const auto& [start, length, text] : cases) {
        EXPECT_EQ(SubstringUtf16(kMixed, start, length), text) << start << " " << length;
    }
    EXPECT_EQ(SubstringUtf16(kMixed, 5), "z");
    EXPECT_THROW(SubstringUtf16(kMixed, 0, 7), IndexOutOfRangeException);
    EXPECT_THROW(SubstringUtf16(kMixed, 7), IndexOutOfRangeException);
    // The start plus this length wraps around to 0, so the range check must not rely on that sum.
    EXPECT_THROW(SubstringUtf16(kMixed, 1, static_cast<std::size_t>(-1)), IndexOutOfRangeException);
}

TEST(Utf16Test, UnitsComeBack) {
    // After a proper pair come a low half alone, a high half before a letter and a high half at
    // the end; each has to survive the round trip.
    const std::u16string units = {u'a', 0xD83D, 0xDE00, 0xDE00, 0xD83D, u'b', 0xD83D};
    const std::string text = FromUtf16(units);
    EXPECT_EQ(ToUtf16(text), units);
    EXPECT_EQ(LengthUtf16(text), units.size());
    // If a text is cut between the two units of a character, the parts can be joined again.
    const std::string joined = std::string(kHighHalf) + std::string(kLowHalf);
    EXPECT_EQ(ToUtf16(joined), u"\U0001F600");
    EXPECT_EQ(ReplaceInvalidUtf8(joined), "\U0001F600");
}

TEST(Utf16Test, InvalidBytesAreReplaced) {
    // Marks are counted by bytes, so the cut-off character of two bytes gives two, but half of a
    // pair gives a single one for its three bytes. F4 90 80 80 would be U+110000, just beyond the
    // last character.
    const struct {
        std::string_view bytes;
        std::string_view text;
    } cases[] = {
        {kMixed, kMixed},
        {"a\xFFz", "a\uFFFDz"},
        {"\xC0\x80", "\uFFFD\uFFFD"},  // the character 0, encoded in more bytes than needed
        {"\xF4\x90\x80\x80", "\uFFFD\uFFFD\uFFFD\uFFFD"},
        {"\xE4\xBD", "\uFFFD\uFFFD"},
        {kHighHalf, "\uFFFD"},
    };
    for (const auto& [bytes, text] : cases) EXPECT_EQ(ReplaceInvalidUtf8(bytes), text);
    EXPECT_EQ(LengthUtf16("a\xFFz"), 3u);

    // High halves in a row must not pair with each other, so each becomes one mark. With this
    // many, recursion or repeated copying would show.
    std::string halves;
    for (int count = 0; count < 500'000; ++count) halves += kHighHalf;
    EXPECT_EQ(LengthUtf16(ReplaceInvalidUtf8(halves)), 500'000u);
}

}  // namespace
}  // namespace Varnis

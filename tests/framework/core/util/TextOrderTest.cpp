/*
 * Checks text comparison for sorting and the handling of case beyond ASCII.
 */
#include <gtest/gtest.h>

#include "framework/core/util/TextOrder.h"

namespace Varnis {
namespace {

TEST(TextOrderTest, CompareTextOrdersAsPeopleDo) {
    // Case decides only between texts that are otherwise equal: "aB" stands before "Ab", yet both
    // stand before "abc".
    const char* const ascending[] = {"",       "1",      "a",      "A",      "ab",     "aB",
                                     "Ab",     "abc",    "b",      "Zebra",  "\u00e9", "\u00c9",
                                     "\u0436", "\u0416", "\u4f60", "\u4f60a"};
    for (std::size_t i = 0; i < std::size(ascending); ++i) {
        for (std::size_t k = 0; k < std::size(ascending); ++k) {
            const int order = CompareText(ascending[i], ascending[k]);
            // Compares signs for each pair in both directions, so an element must also equal
            // itself.
            EXPECT_EQ(order <=> 0, i <=> k) << ascending[i] << " " << ascending[k];
        }
    }
}

TEST(TextOrderTest, CaseIsIgnoredInEveryScript) {
    EXPECT_TRUE(EqualsIgnoreCase("Stra\u00dfe \u00c4\u0178\u03a9\u0416\uff21",
                                 "sTRA\u00dfE \u00e4\u00ff\u03c9\u0436\uff41"));
    EXPECT_FALSE(EqualsIgnoreCase("abc", "abcd"));
    // These two differ by 0x20, just as "A" and "a" do, so merely flipping that bit would confuse
    // them.
    EXPECT_FALSE(EqualsIgnoreCase("[", "{"));
    EXPECT_FALSE(EqualsIgnoreCase("\u00d7", "\u00f7"));  // × and ÷ are not two cases of one letter
    EXPECT_TRUE(StartsWithIgnoreCase("0XAB", "0x"));
    EXPECT_FALSE(StartsWithIgnoreCase("0", "0x"));
    EXPECT_EQ(ToLower("\u0100\u0101 \u1EA0.M3Z"), "\u0101\u0101 \u1EA1.m3z");
}

}  // namespace
}  // namespace Varnis

/*
 * Fills an UnkindWords by hand and checks that Mask and Contains agree: a text in which Mask sets
 * stars contains an unkind word, and one that it leaves alone does not.
 */
#include <gtest/gtest.h>

#include "tables/sheets/UnkindWords.h"

namespace Kavra::Data {
namespace {

TEST(UnkindWordsTest, AStarStandsForEachLetterWhicheverWayTheyAreWritten) {
    UnkindWords words;
    // The last two entries have no letters. They must not match anywhere, or the expected texts
    // would have more stars.
    for (const char* const word : {"ass", "quovvy", "Quovvyzim", "噗嘰", "噗嘰喵咚", "жук", "", "-"})
        words.Insert(word);
    // The longest word wins: "quovvyzim" gets nine stars although "quovvy" is listed too. Stars
    // count letters, not bytes, and spaces, hyphens and other marks between the letters stay where
    // they are.
    const std::pair<const char*, const char*> cases[] = {
        {"So a QuovvyZim!", "So a *********!"},
        {"quiet quovvyzim", "quiet *********"},
        {"superquovvyzimmer", "super*********mer"},
        {"quovv yzim", "***** ****"},
        {"ｑｕｏｖｖｙ", "******"},
        {"quovvy噗嘰quovvy", "**************"},
        {"q-u-o-v-v-y", "*-*-*-*-*-*"},
        {"quo\u200Bvvy", "***\u200B***"},
        {"MyQuovvy7", "My******7"},
        {"你噗嘰好", "你**好"},
        {"你噗。嘰喵~咚", "你*。**~*"},
        {"ЖУК", "***"},
    };
    for (const auto& [typed, shown] : cases) {
        EXPECT_EQ(words.Mask(typed), shown);
        EXPECT_TRUE(words.Contains(typed)) << typed;
    }
}

TEST(UnkindWordsTest, HonestWordsStay) {
    UnkindWords words;
    for (const char* const word : {"ass", "hell", "tit", "pen is", "assholes", "笨蛋"}) words.Insert(word);
    // An allowed word protects the unkind one inside it only there; standing alone, the same
    // characters are still masked. A comma within the allowed word, as in the list below, does not
    // end this protection.
    words.Allow("笨蛋糕");
    EXPECT_EQ(words.Mask("笨蛋，笨蛋糕"), "**，笨蛋糕");
    for (const char* const typed :
         {"Class", "first-class grass", "Hello, seashell!", "Title", "as soon as", "He'll win",
          "The pen is red", "Compass 3", "All the grass holes", "笨，蛋糕", ""}) {
        EXPECT_EQ(words.Mask(typed), typed);
        EXPECT_FALSE(words.Contains(typed)) << typed;
    }
}

}  // namespace
}  // namespace Kavra::Data

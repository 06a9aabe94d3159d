#include <gtest/gtest.h>

#include "framework/io/Properties.h"

using namespace Varnis;

namespace {

// The entries as "key:value|key:value|".
std::string Show(const Properties& properties) {
    std::string text;
    for (const auto& [key, value] : properties) text += key.Str() + ":" + value.Str() + "|";
    return text;
}

}  // namespace

TEST(Properties, ParsesText) {
    struct Case {
        std::string_view text, entries;
        int stored;
    };
    for (const auto& [text, entries, stored] : std::initializer_list<Case>{
             {"", "", 0},
             {"a = b = c\n=x\nnoseparator\n", "a:b = c|:x|", 2},
             {"  # note=1\n\na=1 # note", "a:1 # note|", 1},
             {"a=1\nb=0\na=2", "a:2|b:0|", 3},
             {"a=hello \\\n   world\nb=1", "a:hello    world|b:1|", 2},
             {"a=1\\\n2\\\n3", "a:123|", 1},
             {"a=1\\", "a:1|", 1},
             {"a=1\\\n", "a:1|", 1},
             {"a=1\\\r\nb=2\r\n", "a:1\\|b:2|", 2},
         }) {
        Properties properties;
        EXPECT_EQ(properties.TryParseText(text), stored) << text;
        EXPECT_EQ(Show(properties), entries) << text;
    }
}

TEST(Properties, FormatDecidesWhichMarksThereAre) {
    Properties properties;
    EXPECT_EQ(properties.TryParseText("#a: 1;b:2\\;c:3", {":", "", ";", ""}), 3);
    EXPECT_EQ(Show(properties), "#a:1|b:2\\|c:3|");
}

/*
 * Checks the text helpers for searching, replacing, layout, cutting out regions, encodings, sizes,
 * times and joining. Texts are UTF-8, but positions and lengths count UTF-16 units, so a character
 * beyond U+FFFF takes two. The searches return whether they found something and store the
 * position, or -1, in an argument; positions outside the text throw instead.
 */
#include <filesystem>
#include <fstream>
#include <gtest/gtest.h>
#include <map>

#include "framework/core/base/Exceptions.h"
#include "framework/core/util/Hex.h"
#include "framework/core/util/MeasureText.h"
#include "framework/core/util/TextEncoding.h"
#include "framework/core/util/TextJoin.h"
#include "framework/core/util/TextUtils.h"
#include "framework/core/util/Utf16.h"

namespace Varnis::CUtils {
namespace {

TEST(TextUtilsTest, SearchesCountUnits) {
    constexpr std::string_view text =
        "a\U0001F600ba\u4f60ab";  // units: a 0, pair 1-2, b 3, a 4, U+4F60 5, a 6, b 7
    std::int32_t index = 0;
    EXPECT_TRUE(TryIndexOf(text, "b", index));
    EXPECT_EQ(index, 3);
    EXPECT_TRUE(TryLastIndexOf(text, "a", index));
    EXPECT_EQ(index, 6);
    EXPECT_TRUE(TryIndexOf(text, "a", index, 1));
    EXPECT_EQ(index, 4);
    // The last number counts units: 1 to 3 miss the "a" at 4, and one more reaches it.
    EXPECT_FALSE(TryIndexOf(text, "a", index, 1, 3));
    EXPECT_EQ(index, -1);
    EXPECT_TRUE(TryIndexOf(text, "a", index, 1, 4));
    // A backward search begins at the given index, so the "a" at 6 is not seen.
    EXPECT_TRUE(TryLastIndexOf(text, "a", index, 5));
    EXPECT_EQ(index, 4);
    EXPECT_FALSE(TryLastIndexOf(text, "ab", index, 6));  // the match would end after index 6
    // Going back three units from 3 covers 3, 2 and 1, which stops short of the "a" at 0.
    EXPECT_FALSE(TryLastIndexOf(text, "a", index, 3, 3));
    EXPECT_FALSE(TryLastIndexOf("", "a", index, 0));
    EXPECT_THROW(TryIndexOf(text, "a", index, 9), IndexOutOfRangeException);
    // Start plus count would overflow 32 bits, and the check must still refuse it.
    EXPECT_THROW(TryIndexOf(text, "a", index, 1, INT32_MAX), IndexOutOfRangeException);

    // The second number is an end that is not included: units 1 to 3 are the pair and "b".
    EXPECT_EQ(SubStringRange(text, 1, 4), "\U0001F600b");
    EXPECT_THROW(SubStringRange(text, 4, 3), IndexOutOfRangeException);
}

TEST(TextUtilsTest, ReplaceAllStartsAgain) {
    // Results are searched again until nothing matches: "a///b" becomes "a//b" and then "a/b".
    EXPECT_EQ(ReplaceAll("a///b", "//", "/"), "a/b");
    EXPECT_EQ(ReplaceAll("a/././b", "/./", "/"), "a/b");
    EXPECT_EQ(ReplaceAll("aabb", "ab", ""), "");
    EXPECT_EQ(ReplaceAll("a\\b", '\\', '/'), "a/b");
    // A replacement that contains the searched text would bring it back forever, and an empty one
    // would match anywhere.
    EXPECT_THROW(ReplaceAll("a", "a", "aa"), ArgumentException);
    EXPECT_THROW(ReplaceAll("a", "", "b"), ArgumentException);
}

TEST(TextUtilsTest, Layout) {
    // The last argument places the text: left by default, 1 right, 2 centred with the odd
    // character behind it, and 3 returns just the filling.
    EXPECT_EQ(FillPlaceHolder("ab", 5, '.'), "ab...");
    EXPECT_EQ(FillPlaceHolder("ab", 5, '.', 1), "...ab");
    EXPECT_EQ(FillPlaceHolder("ab", 5, '.', 2), ".ab..");
    EXPECT_EQ(FillPlaceHolder("ab", 5, '.', 3), "...");
    EXPECT_EQ(FillPlaceHolder("abcdef", 3), "abcdef");
    // The emoji counts as two units, which leaves room for one filling character.
    EXPECT_EQ(FillPlaceHolder("\U0001F600", 3, U'\u4f60'), "\U0001F600\u4f60");
    EXPECT_EQ(Indent("a\nb"), "    a\n    b\n");
    EXPECT_EQ(Indent("a", 2, '-', 1), "--a\n");
    EXPECT_EQ(FormatBlockTableString("ab\nc"), "┌──┐\n│ab│\n│c │\n└──┘\n");

    const auto inBrackets = [](std::string_view line) { return "<" + std::string(line) + ">"; };
    // Both kinds of line end are recognised and written as "\n". A final line end opens no further
    // line, but an empty text still counts as one line.
    EXPECT_EQ(ProcessAllLines("a\r\n\nb\r\n", inBrackets), "<a>\n<>\n<b>");
    EXPECT_EQ(ProcessAllLines("", inBrackets), "<>");
    EXPECT_EQ(Trim(" \t\u3000a b\u00A0\n"), "a b");
    EXPECT_EQ(Trim(" \n"), "");
}

TEST(TextUtilsTest, Regions) {
    std::string region;
    // The region reaches from the first opening mark to the last closing one, so inner marks stay
    // in it.
    EXPECT_TRUE(GetTextRegion("x[a]y[b]z", "[", "]", region));
    EXPECT_EQ(region, "a]y[b");
    EXPECT_TRUE(GetTextRegion("x[a]y[b]z", "[", "]", region, true));
    EXPECT_EQ(region, "[a]y[b]");
    EXPECT_TRUE(GetTextRegion("<<>>", "<<", ">>", region));
    EXPECT_EQ(region, "");
    for (const char* text : {"", "]x[", "[x", "x]", "aba"}) {
        // In "aba" the marks "ab" and "ba" would share the "b", which does not count as a region.
        EXPECT_FALSE(GetTextRegion(text, text[0] == 'a' ? "ab" : "[", text[0] == 'a' ? "ba" : "]", region))
            << text;
    }
    // The group that is never closed is dropped.
    EXPECT_EQ(GetArray2D("{1, 2} { 3 }{4"), (std::vector<std::string>{"1, 2", "3"}));
    EXPECT_EQ(GetArray2D("}{1}"), std::vector<std::string>());
    EXPECT_EQ(GetArray2D("|1|2|", '|', '|'), std::vector<std::string>());
}

// Asks whether BinToHex can be called with bytes and a T. An int would otherwise convert to bool
// silently, and a call with a start but no length would compile.
template <class T>
concept IsPrefix = requires(std::vector<std::uint8_t> bytes, T prefix) {
    BinToHex(bytes, prefix);
};
static_assert(IsPrefix<bool> && !IsPrefix<int>, "A forgotten length must not become a prefix.");

TEST(TextUtilsTest, Hexadecimal) {
    using Bytes = std::vector<std::uint8_t>;
    const Bytes bytes = {0x0A, 0xFF, 0x10};
    EXPECT_EQ(BinToHex(bytes), "0aff10");
    EXPECT_EQ(BinToHex(bytes, true), "0x0aff10");
    // The overloads with a range write capital letters, the others small ones.
    EXPECT_EQ(BinToHex(bytes, 1, 2), "FF10");
    EXPECT_EQ(BinToHex(bytes, 0, 1, true), "0x0A");
    EXPECT_THROW(BinToHex(bytes, 2, 2), IndexOutOfRangeException);
    EXPECT_THROW(BinToHex(bytes, 1, INT32_MAX), IndexOutOfRangeException);
    // With an odd number of digits the first one forms a byte alone: ABC is read as A and BC.
    EXPECT_EQ(HexToBin("0xABC"), (Bytes{0x0A, 0xBC}));
    EXPECT_EQ(HexToBin("0X0aFF"), (Bytes{0x0A, 0xFF}));
    // A blank before a digit is accepted, while blanks alone are a format error below.
    EXPECT_EQ(HexToBin(" f"), Bytes{0x0F});
    EXPECT_EQ(HexToBin(""), Bytes());
    for (const char* text : {"0xG0", "  ", "1-", "\u4f60"})
        EXPECT_THROW(HexToBin(text), FormatException) << text;
}

TEST(TextUtilsTest, Encodings) {
    const auto decode = [](std::string_view text) { return DecodeUTF8(BytesOf(text)); };
    // The literal is split because "A" would otherwise be read as a further digit of the escape
    // \xBF.
    EXPECT_EQ(decode("\xEF\xBB\xBF"
                     "A"),
              "A");
    // A byte order mark with nothing behind it is kept as a character.
    EXPECT_EQ(decode("\xEF\xBB\xBF"), "\uFEFF");
    EXPECT_EQ(ToBase64("h\u00e9"), "aMOp");
    EXPECT_EQ(FromBase64("aMOp"), "h\u00e9");
    EXPECT_EQ(FromBase64(""), "");
    EXPECT_THROW(FromBase64("*"), FormatException);

    const std::string path = testing::TempDir() + "TextUtilsTest.txt";
    // The stream is a temporary and closes at the end of this statement, so the file is complete
    // before it is read.
    std::ofstream(path, std::ios::binary) << UTF8_BOM << "a\r\n\xFF";
    // The byte order mark is dropped, the line end is kept, and the invalid byte is replaced.
    EXPECT_EQ(ReadAllText(path), "a\r\n\uFFFD");
    std::filesystem::remove(path);
    EXPECT_THROW(ReadAllText(path), IOException);
}

TEST(TextUtilsTest, SizesAndTimes) {
    constexpr std::int64_t k = 1024;
    // A larger unit is used from 11 of it on. The digits behind the point are the rest in the next
    // smaller unit, not a decimal fraction: 12800 is 12 * 1024 + 512, hence "12.512k".
    for (const auto& [bytes, text] : std::initializer_list<std::pair<std::int64_t, const char*>>{
             {-5, "-5b"},
             {11263, "11263b"},
             {11264, "11.0k"},
             {12800, "12.512k"},
             {11 * k * k, "11.0m"},
             {11 * k * k * k, "11.0g"},
             {11 * k * k * k * k + k * k * k, "11.1t"}}) {
        EXPECT_EQ(ToBytesSizeString(bytes), text);
    }
    // Here a unit is used once there are more than 10 of it, so 5 * k * k stays at 5120K, and
    // fractions are decimal. The default format leaves out a zero completely.
    for (const auto& [bytes, text] :
         std::initializer_list<std::pair<std::int64_t, const char*>>{{0, "B"},
                                                                     {10 * k, "10240B"},
                                                                     {10 * k + 1, "10K"},
                                                                     {5 * k * k, "5120K"},
                                                                     {k * k * 25 / 2, "12.5M"}}) {
        EXPECT_EQ(ToBytesString(bytes), text);
    }
    EXPECT_EQ(ToBytesString(20 * k, "0.0", false), "20.0k");

    EXPECT_EQ(FormatTime(DateTime(2024, 1, 31, 23, 59, 59)), "20240131_235959");
    EXPECT_EQ(FormatTime(DateTime(2024, 1, 5), "DD.MM. DD"), "05.01. 05");
    EXPECT_EQ(FormatTime(59), "0:00:59");
    EXPECT_EQ(FormatTime(3725), "1:02:05");
    // Hours run on past a day: 363600 / 3600 is 101.
    EXPECT_EQ(FormatTime(363600, "hh h mm"), "101 h 00");
}

TEST(TextUtilsTest, Joins) {
    const std::vector<std::string> list = {"a", "b"};
    EXPECT_EQ(ListToString(list), "a, b");
    // The separator stands inside the closing bracket here, while MapToString puts it between the
    // bracketed entries.
    EXPECT_EQ(ArrayToString(list, ",", "[", "]"), "[a,][b]");
    // The null element is written as nothing but keeps its separator.
    EXPECT_EQ(ArrayToString(std::vector<Value>{1, nullptr, 2.5}, "|"), "1||2.5");
    EXPECT_EQ(ListToString(
                  list, [](const std::string& element) { return element + "!"; }, " "),
              "a! b!");
    EXPECT_EQ(ListToString(Ref<std::vector<std::string>>()), "");
    EXPECT_EQ(ListToString(MakeRef<std::vector<std::string>>(list)), "a, b");

    const std::map<std::string, std::int32_t> map = {{"x", 1}, {"y", 2}};
    EXPECT_EQ(MapToString(map), "x=1\ny=2");
    EXPECT_EQ(MapToString(map, ":", ";", "<", ">"), "<x:1>;<y:2>");
    EXPECT_EQ(MapToString(
                  map, [](const auto& key, auto) { return key; }, ","),
              "x,y");

    std::string commands;
    // The callback adds the digits and the final dot; the comma and line break between commands
    // come from ForEachBuildCommand.
    ForEachBuildCommand(commands, 3, [](std::string& text, std::int32_t index, bool isLast) {
        text += std::to_string(index) + (isLast ? "." : "");
    });
    EXPECT_EQ(commands, "0,\n1,\n2.");
}

}  // namespace
}  // namespace Varnis::CUtils

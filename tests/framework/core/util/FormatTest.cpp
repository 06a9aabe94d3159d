#include <gtest/gtest.h>
#include <limits>

#include "framework/core/util/Format.h"

namespace Varnis {

enum class Weather : std::uint8_t { Sun = 1, Rain = 200 };

template <>
struct TypeEntry<Weather> {
    static const TypeInfo& Get() {
        static constexpr EnumMember members[] = {{"Sun", 1}, {"Rain", 200}};
        static const auto& type = *new TypeInfo({.Kind = TypeKind::Enum,
                                                 .FullName = "Varnis.Weather",
                                                 .Members = members,
                                                 .Underlying = &TypeOf<std::uint8_t>});
        return type;
    }
};

namespace {

TEST(FormatTest, FillsPlaces) {
    EXPECT_EQ(Format("{1}-{0}-{1}", 1, "two"), "two-1-two");
    EXPECT_EQ(Format("[{0,5}|{0,-5}|{0,1}]", "ab"), "[   ab|ab   |ab]");
    EXPECT_EQ(Format("[{0,3}]", "\U0001F600"), "[ \U0001F600]");
    EXPECT_EQ(Format("X{{count={0}}}", 5), "X{count=5}");
    EXPECT_EQ(Format("{0}{1}", true, nullptr), "True");
    EXPECT_EQ(Format("{0,6:F1}", 2.25), "   2.3");
    EXPECT_EQ(Format("{0:yyyy-MM-dd HH:mm}", DateTime(2024, 1, 31, 8)), "2024-01-31 08:00");
    EXPECT_EQ(Format("{0} {0:G} {0:D4}", Weather::Rain), "Rain Rain 0200");
    EXPECT_EQ(Format("{0:D2}", "text"), "text");
    EXPECT_EQ(Format("100%"), "100%");
    for (const char* format : {"{", "}", "{0", "0}", "{}", "{x}", "{-1}", "{1}", "{0,}", "{0,x}",
                               "{0,2000000}", "{99999999999999999999}", "{0:Q}", "{0:D2"}) {
        EXPECT_THROW(Format(format, 1), FormatException) << format;
    }
    // The limit counts the whole result.
    const Value seven = 7;
    EXPECT_EQ(Format("a{0}b", std::span(&seven, 1), 3), "a7b");
    for (const auto* format : {"a{0}bc", "{0,4}", "abcd"})
        EXPECT_THROW(Format(format, std::span(&seven, 1), 3), FormatException) << format;
}

struct Case {
    double value;
    const char* form;
    const char* text;
};

TEST(FormatTest, FormsOfNumbers) {
    for (const auto& [value, form, text] : std::initializer_list<Case>{
             {0, "#.##", ""},
             {5120, "#.##", "5120"},
             {0.5, "#.##", ".5"},
             {10.125, "#.##", "10.13"},
             {1.005, "0.##", "1.01"},
             {1.5, "0.##", "1.5"},
             {1.999, "0.##", "2"},
             {-0.001, "0.##", "0"},
             {-12.5, "0.00", "-12.50"},
             {7, "0000", "0007"},
             {12345, "0000", "12345"},
             {1234567.891, "#,##0.0", "1,234,567.9"},
             {12, "#,##0", "12"},
             {1e21, "#,#", "1,000,000,000,000,000,000,000"},
             {12.5, ".0", "12.5"},
             {1234, "00-00", "12-34"},
             {5, "'#'0\\.0 km", "#0.5 km"},
             {2.345, "F", "2.35"},
             {2.5, "F0", "3"},
             {-0.04, "F1", "0.0"},
             {1e22, "F1", "10000000000000000000000.0"},
             {123456, "G3", "1.23E+05"},
             {0.00012345, "G2", "0.00012"},
             {1e16, "G", "1E+16"},
             {60, "G0", "60"},
             {std::numeric_limits<double>::infinity(), "0.00", "Infinity"},
         }) {
        EXPECT_EQ(FormatNumber(value, form), text) << value << " " << form;
    }
    EXPECT_EQ(FormatNumber(0.1f, "0.####"), "0.1");
    EXPECT_THROW(FormatNumber(1.5, "D2"), FormatException);
    EXPECT_THROW(FormatNumber(1.5, "X"), FormatException);
}

TEST(FormatTest, FormsOfIntegersAndDecimals) {
    EXPECT_EQ(FormatNumber(-5, "D3"), "-005");
    EXPECT_EQ(FormatNumber(0, "D"), "0");
    EXPECT_EQ(FormatNumber(-5, "G"), "-5");
    EXPECT_EQ(FormatNumber(0x730001, "X8"), "00730001");
    EXPECT_EQ(FormatNumber(0xAB, "x"), "ab");
    EXPECT_EQ(FormatNumber(std::int8_t{-1}, "X4"), "00FF");
    EXPECT_EQ(FormatNumber(std::int64_t{-1}, "X"), "FFFFFFFFFFFFFFFF");
    EXPECT_EQ(FormatNumber(UINT64_MAX, "0"), "18446744073709551615");
    EXPECT_EQ(FormatNumber(Decimal::Parse("-2.50"), "G"), "-2.50");
    EXPECT_EQ(FormatNumber(Decimal::Parse("2.50"), "0.##"), "2.5");
    EXPECT_EQ(FormatNumber(BigInteger::Parse("123456789012345678901234567890"), "#,#"),
              "123,456,789,012,345,678,901,234,567,890");
}

}  // namespace
}  // namespace Varnis

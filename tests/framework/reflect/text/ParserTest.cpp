/*
 * Checks the text parser in both directions: texts are turned into values of a given type, and
 * values are written back as text. Single values, nested regions, broken input, limits and
 * registered adapters are covered in turn. The fixture empties the recorded log before a test and
 * expects it empty afterwards, so a test that provokes an error has to take its entry. The region
 * marks and the registered adapters belong to the whole process, so a test that changes them
 * affects the tests that run after it.
 */
#include <gtest/gtest.h>
#include <limits>
#include <numeric>

#include "framework/core/collections/ArrayOf.h"
#include "framework/core/types/ContainerTypes.h"
#include "framework/reflect/text/BaseParserAdapter.h"
#include "framework/reflect/text/Parser.h"
#include "framework/reflect/text/TextRegionIterator.h"
#include "tests/framework/core/threading/RecordedLog.h"
#include "tests/framework/reflect/text/TextValues.schema.h"

using namespace Varnis;
using Samples::Values::Colour;
using Samples::Values::Item;
using Samples::Values::Point;
using Samples::Values::Rights;
using Samples::Values::Share;

namespace {

using Bytes = Array<std::uint8_t>;

class ParserTest : public testing::Test {
protected:
    void SetUp() override { RecordedLog::Take(); }
    // Each test has to take the log entries that it expects.
    void TearDown() override { EXPECT_EQ(RecordedLog::Take(), std::vector<std::string>()); }
};

// Puts a bar after each region, so that empty ones can be seen: "a, b,," gives "a| b||", which is
// three regions. The last separator ends the third region and does not start a fourth.
std::string Regions(std::string_view text) {
    std::string regions;
    for (TextRegionIterator region(text); region.MoveNext();) regions.append(region.Current()).append("|");
    return regions;
}

}  // namespace

TEST_F(ParserTest, ReadsSingleValues) {
    struct Case {
        TypeFunction type;
        Text text;
        bool isRead;
        // Also checked when reading fails. It is then the default of the type, such as 0 for an
        // integer, but null for an enum.
        Value value;
    };
    // Hexadecimal digits fill the bits of the type, so eight F are -1 as a signed 32-bit number
    // and 0xFF is -1 in 8 bits, while 0x1FF does not fit. Whole numbers accept a fraction only if
    // it is zero: 12.0 is read, 12.5 is not. An enum takes any decimal number, but a hexadecimal
    // one only if a name belongs to it, as with 0x7 and 0x9.
    for (const auto& [type, text, isRead, value] : std::initializer_list<Case>{
             {&TypeOf<Text>, nullptr, true, nullptr},
             {&TypeOf<Text>, " a ", true, " a "},
             {&TypeOf<char16_t>, " +65 ", true, u'A'},
             {&TypeOf<char16_t>, "A", false, u'\0'},
             {&TypeOf<bool>, " tRue ", true, true},
             {&TypeOf<bool>, "-2", true, true},
             {&TypeOf<bool>, "0", true, false},
             {&TypeOf<bool>, "yes", false, false},
             {&TypeOf<std::int32_t>, " 1,000- ", true, -1000},
             {&TypeOf<std::int32_t>, "12.0", true, 12},
             {&TypeOf<std::int32_t>, "12.5", false, 0},
             {&TypeOf<std::int32_t>, "", false, 0},
             {&TypeOf<std::int32_t>, "0x FFFFFFFF ", true, -1},
             {&TypeOf<std::uint32_t>, "0XFFFFFFFF", true, 0xFFFFFFFFU},
             {&TypeOf<std::int8_t>, "0xFF", true, std::int8_t{-1}},
             {&TypeOf<std::int8_t>, "0x1FF", false, std::int8_t{0}},
             {&TypeOf<std::uint8_t>, "256", false, std::uint8_t{0}},
             {&TypeOf<double>, "(1,000.5e1)", true, -10005.0},
             {&TypeOf<float>, "0x10", true, 10.0F},
             {&TypeOf<Decimal>, "1.50", true, Decimal::Parse("1.5")},
             {&TypeOf<BigInteger>, "-123456789012345678901234567890", true,
              BigInteger::Parse("-123456789012345678901234567890")},
             {&TypeOf<Colour>, "blue", true, Colour::Blue},
             {&TypeOf<Colour>, "9", true, static_cast<Colour>(9)},
             {&TypeOf<Colour>, "0x7", true, Colour::Blue},
             {&TypeOf<Colour>, "0x9", false, nullptr},
             {&TypeOf<Colour>, "green", false, nullptr},
             {&TypeOf<Rights>, "read, Write", true, static_cast<Rights>(3)},
             {&TypeOf<DateTime>, "20240131_235959_123", true, DateTime(2024, 1, 31, 23, 59, 59, 123)},
             {&TypeOf<DateTime>, "2024-01-31", false, DateTime()},
             {&TypeOf<TimeSpan>, " -15 ", true, TimeSpan(-15)},
             {&TypeOf<TimeSpan>, "1.5", false, TimeSpan()},
         }) {
        SCOPED_TRACE(type().FullName() + " from \"" + text.Str() + "\"");
        // The old content proves that a failed read overwrites its target too.
        Value read = "left over";
        EXPECT_EQ(Parser::TryStringToObject(text, type(), read), isRead);
        EXPECT_EQ(read, value);
    }
}

// Each value is written, read back with its own type and written again. The second text must equal
// the first, which checks the contents of objects and collections without comparing them one by
// one.
TEST_F(ParserTest, WritesWhatItReads) {
    const auto item = MakeRef<Item>();
    item->name = "n";
    item->parts = MakeRef<ArrayList<Ref<Item>>>();
    item->parts->Add(MakeRef<Item>());
    // A null element is written as the empty region {}, so the list keeps its second place. Null
    // fields, in contrast, get no entry: the inner item is written without a name.
    item->parts->Add(nullptr);
    // The expected text below has no entry for this field, although it holds a value.
    item->secret = "not written";

    Array2D<std::int32_t> grid(2, 2);
    // Numbers the cells 1 to 4 row by row, so the text "{1,2},{3,4}" shows that a region stands
    // for a row.
    std::iota(grid.begin(), grid.end(), 1);

    struct Case {
        Value value;
        std::string_view text;
    };
    // Texts inside a collection are put in brackets because a comma in them would split them:
    // "a,b" becomes {a,b}. Numbers and enum names need none. Bytes are written as hexadecimal
    // digits without separators, so an array of byte arrays becomes {01},{02}.
    for (const auto& [value, text] : std::initializer_list<Case>{
             {u'A', "65"},
             {true, "True"},
             {std::numeric_limits<std::int64_t>::min(), "-9223372036854775808"},
             {0.1F, "0.1"},
             {1e300, "1E+300"},
             {DateTime(2024, 1, 31, 23, 59, 59, 123), "20240131_235959_123"},
             {TimeSpan(-15), "-15"},
             {BigInteger::Parse("123456789012345678901234567890"), "123456789012345678901234567890"},
             {ArrayOf<std::uint8_t>({0x0A, 0xFF}), "0aff"},
             {ArrayOf<std::int32_t>({1, 2, 3}), "1,2,3"},
             {ArrayOf<Text>({"a,b", ""}), "{a,b},{}"},
             {ArrayOf<Ref<Bytes>>({ArrayOf<std::uint8_t>({1}), ArrayOf<std::uint8_t>({2})}), "{01},{02}"},
             {MakeRef<Array2D<std::int32_t>>(grid), "{1,2},{3,4}"},
             {MakeRef<ArrayList<Colour>>(ArrayList<Colour>{Colour::Blue, Colour::Red}), "Blue,Red"},
             {MakeRef<ArrayList<Point>>(ArrayList<Point>{{1, 2}, {3, 4}}), "{{x=1},{y=2}},{{x=3},{y=4}}"},
             {MakeRef<HashMap<std::int32_t, Text>>(HashMap<std::int32_t, Text>{{2, "b"}, {1, "a"}}),
              "{2,{b}},{1,{a}}"},
             {item,
              "{x=5},{colour=Red},{place={x=0},{y=0}},"
              "{parts={{x=5},{colour=Red},{place={x=0},{y=0}}},{}},{name=n}"},
         }) {
        SCOPED_TRACE(text);
        EXPECT_EQ(Parser::ObjectToString(value), text);
        const Value read = Parser::StringToObject(std::string(text), value.Type());
        // Stops here on null, since the checks below need a value.
        ASSERT_FALSE(read.IsNull());
        EXPECT_EQ(read.Type(), value.Type());
        EXPECT_EQ(Parser::ObjectToString(read), text);
    }
    EXPECT_EQ(Parser::ObjectToString(nullptr), "");
    // A number without a name is written as digits, which the parser also reads back, as the case
    // "9" above shows.
    EXPECT_EQ(Parser::ObjectToString(static_cast<Colour>(9)), "9");
}

TEST_F(ParserTest, Regions) {
    // Brackets count only at the start of a region and if they are closed. Text before a region,
    // or between its end and the next separator, is dropped: "{a}b,c" gives a and c. Without a
    // further separator the rest is a region of its own, as in "{a}b". An open bracket that is
    // never closed is plain text, and only the outer pair of nested brackets is removed.
    for (const auto& [text, regions] : std::initializer_list<std::pair<std::string_view, std::string_view>>{
             {"", ""},
             {"a, b,,", "a| b||"},
             {"{a}b,c", "a|c|"},
             {"{a}b", "a|b|"},
             {"x{a}", "a|"},
             {"{a,b", "{a|b|"},
             {"a},b", "a},b|"},
             {"{1,{a}},{},{b}", "1,{a}||b|"},
         }) {
        EXPECT_EQ(Regions(text), regions) << text;
    }

    // These marks are static and apply to the whole process, so they are put back below; otherwise
    // later tests would read and write with the wrong ones. Each is one UTF-16 unit but takes
    // several bytes in a UTF-8 text.
    BaseParserAdapter::REGION_L = u'«';
    BaseParserAdapter::REGION_R = u'»';
    BaseParserAdapter::SEPARATOR = u'、';
    const Value texts = ArrayOf<Text>({"a,b", "{"});
    EXPECT_EQ(Parser::ObjectToString(texts), "«a,b»、«{»");
    // The usual marks are plain text now, so the comma does not split "a,b" and the single bracket
    // is a value.
    EXPECT_EQ(Regions("«a,b»、«{»"), "a,b|{|");
    BaseParserAdapter::REGION_L = u'{';
    BaseParserAdapter::REGION_R = u'}';
    BaseParserAdapter::SEPARATOR = u',';
}

TEST_F(ParserTest, BadElements) {
    // In arrays and objects, a broken element becomes 0 if its type has no null.
    EXPECT_EQ(Parser::ObjectToString(Parser::StringToObject<Ref<Array<std::int32_t>>>("1,,x,2")), "1,0,0,2");
    // The second row is shorter than the first and is filled up with 0.
    EXPECT_EQ(Parser::ObjectToString(Parser::StringToObject<Ref<Array2D<std::int32_t>>>("{1,2},{3}")),
              "{1,2},{3,0}");
    // Arrays put the zero value in place of an unknown name. A list is stricter: "Red,green" is an
    // error in the next test.
    EXPECT_EQ((*Parser::StringToObject<Ref<Array<Colour>>>("Blue,green"))[1], Colour{});
    // Names of fields are case-sensitive, so X does not set x. The broken x becomes 0 and does not
    // keep its default of 5. An entry is split at its first equals sign, which leaves "a=b" as the
    // name. Entries for the secret or for unknown fields are skipped.
    const auto item =
        Parser::StringToObject<Ref<Item>>("{colour=green},{x=x},{X=1},{secret=s},{unknown},{name=a=b}");
    EXPECT_EQ(item->colour, Colour{});
    EXPECT_EQ(item->x, 0);
    EXPECT_EQ(item->name, "a=b");
    EXPECT_TRUE(item->secret.IsNull());
    // An entry with a broken key is left out.
    EXPECT_EQ(Parser::ObjectToString(Parser::StringToObject<Ref<HashMap<Colour, Text>>>("{Red,{a}},{x,{b}}")),
              "{Red,{a}}");
    // Such repairs are silent, unlike the errors below.
    EXPECT_EQ(RecordedLog::Take(), std::vector<std::string>());
}

TEST_F(ParserTest, ErrorsAreLoggedAndGiveNull) {
    struct Case {
        TypeFunction type;
        std::string text;
        std::string error;
    };
    // Builds 800 empty rows, 400 written as {} and 400 as bare commas. With a first row of 400
    // columns, a text of about 2000 characters would ask for 801 * 400 = 320,400 cells.
    std::string rows = std::string(400, ',');
    for (int row = 0; row < 400; ++row) rows = "{}," + rows;
    // A text that merely does not fit, such as "256" for a byte, fails without a log entry. The
    // cases here also leave one. A key that occurs twice spoils the whole map, while a broken key
    // only loses its entry.
    for (const auto& [type, text, error] : std::initializer_list<Case>{
             {&TypeOf<char16_t>, "70000", "Arithmetic operation resulted in an overflow."},
             {&TypeOf<Bytes>, "0g", "The text holds no hexadecimal digits."},
             {&TypeOf<Array3D<std::int32_t>>, "1", "Not Support Array Rank : 3"},
             {&TypeOf<Array2D<std::int32_t>>, "{" + std::string(400, ',') + "}," + rows,
              "Too many empty slots."},
             {&TypeOf<ArrayList<Colour>>, "Red,green", "Specified cast is not valid."},
             {&TypeOf<HashMap<std::int32_t, Text>>, "{1,{a}},{1,{b}}",
              "An item with the same key has already been added."},
             {&TypeOf<Item>, "{x=1},{name}", "No value for Samples.Values.Item.name"},
             {&TypeOf<Samples::Values::Thing>, "{name=a}",
              "Cannot create an instance of Samples.Values.Thing."},
         }) {
        SCOPED_TRACE(type().FullName());
        Value read = "left over";
        EXPECT_FALSE(Parser::TryStringToObject(text, type(), read));
        EXPECT_TRUE(read.IsNull());
        // Exactly one entry is expected, even if the error arose in a nested value. Taking it here
        // keeps it out of the next case and out of TearDown.
        EXPECT_EQ(RecordedLog::Take(), std::vector<std::string>{"ERROR Parser - " + error});
    }
    // Writing reports errors in the same way: a null text and a log entry, but no exception.
    EXPECT_TRUE(Parser::ObjectToString(MakeRef<Array3D<std::int32_t>>(1, 1, 1)).IsNull());
    EXPECT_EQ(RecordedLog::Take(), std::vector<std::string>{"ERROR Parser - Not Support Array Rank : 3"});
}

TEST_F(ParserTest, NestingHasALimit) {
    const std::string tooDeep = "ERROR Parser - Nesting overflow : more than 256 values";
    // The object refers to itself twice. Without a limit for the whole walk, 2^256 paths would be followed.
    const auto loop = MakeRef<Item>();
    loop->next = loop;
    loop->other = loop;
    EXPECT_TRUE(Parser::ObjectToString(loop).IsNull());
    EXPECT_EQ(RecordedLog::Take(), std::vector<std::string>{tooDeep});
    // Opens the circle again, so that the object no longer holds itself.
    loop->next = nullptr;
    loop->other = nullptr;

    // Makes a chain of items without brackets: a depth of 3 gives "next=next=x=1". The number in
    // the innermost item counts as a value too, so 255 items reach the limit of 256 and 256 items
    // exceed it.
    const auto nested = [](int depth) {
        std::string text;
        for (int i = 1; i < depth; ++i) text += "next=";
        return text + "x=1";
    };
    EXPECT_TRUE(Parser::StringToObject<Ref<Item>>(nested(255)) != nullptr);
    EXPECT_TRUE(Parser::StringToObject<Ref<Item>>(nested(256)) == nullptr);
    EXPECT_EQ(RecordedLog::Take(), std::vector<std::string>{tooDeep});

    // Open brackets have a limit and a message of their own.
    EXPECT_TRUE(Parser::StringToObject<Ref<Array<std::int32_t>>>(std::string(257, '{')) == nullptr);
    EXPECT_EQ(RecordedLog::Take(), std::vector<std::string>{"ERROR Parser - Too many open brackets."});
}

namespace {

// Writes and reads shares in the form "1/2".
class ShareParser : public TypeParserAdapter {
public:
    // Serves as the key of the registration: a second parser for the same type is refused.
    const TypeInfo& ParserType() const override { return TypeOf<Share>(); }
    bool TryParse(const Text& text, Value& value) const override {
        const std::size_t split = text.Str().find('/');
        if (split == std::string::npos) return false;
        // stoi stops at the first character that is no digit, so for "1/2" the whole text gives 1
        // and the rest after the slash gives 2.
        value = Share{std::stoi(text.Str()), std::stoi(text.Str().substr(split + 1))};
        return true;
    }
    Text ToString(const Value& value) const override {
        const auto share = value.As<Share>();
        return std::to_string(share.part) + "/" + std::to_string(share.whole);
    }
};

// Writes objects of all classes in Samples.Other as the names of their classes.
class NameParser : public ShareParser {
public:
    // Has the parser chosen by Accept instead of by ParserType. It inherits Share as its type from
    // ShareParser, yet both can be registered side by side.
    bool IsAssignableFrom() const override { return true; }
    // The dot at the end of the prefix keeps out namespaces whose names merely start alike.
    bool Accept(const TypeInfo& type) const override { return type.FullName().starts_with("Samples.Other."); }
    Text ToString(const Value& value) const override { return value.Type().FullName(); }
};

}  // namespace

// A registration lasts until the end of the process, so no other test has shares.
TEST_F(ParserTest, TypesMayHaveTheirOwnForm) {
    static const TypeInfo other({.FullName = "Samples.Other.Thing"});
    Parser::RegistParser(MakeRef<NameParser>());
    Parser::RegistParser(MakeRef<ShareParser>());
    EXPECT_THROW(Parser::RegistParser(MakeRef<ShareParser>()), DuplicateKeyException);
    EXPECT_EQ(Parser::GetTypeAdapter(TypeOf<Item>()), nullptr);
    // Nothing is registered for this type itself, so the adapter is found through Accept.
    EXPECT_NE(dynamic_cast<const NameParser*>(Parser::GetTypeAdapter(other)), nullptr);

    // Brackets around an element are optional when reading, but the parser writes them around each
    // share.
    const auto shares = Parser::StringToObject<Ref<ArrayList<Share>>>("{1/2},3/4");
    EXPECT_EQ(Parser::ObjectToString(shares), "{1/2},{3/4}");
    // The sevens show that a failed read resets the share. The text has no slash, so TryParse
    // returns false and nothing is logged.
    Share share{7, 7};
    EXPECT_FALSE(Parser::TryStringToObject("1", share));
    EXPECT_EQ(share.part, 0);
}

/*
 * Checks the text form that TextOutputStream writes and TextInputStream reads. Each value ends
 * with a separator, and a text, a character, a date or a block of bytes is led by its size, so
 * that its content may contain the separator itself. A table of values is written, compared and
 * read back. The other tests change the separators, carry an object and look at input that cannot
 * be read.
 */
#include <functional>
#include <gtest/gtest.h>
#include <limits>
#include <string>

#include "framework/core/collections/ArrayOf.h"
#include "framework/core/stream/StringWriter.h"
#include "framework/io/codec/MessageFactoryGenerator.h"
#include "framework/io/side/TextInputStream.h"
#include "framework/io/side/TextOutputStream.h"
#include "tests/framework/io/side/Letter.schema.h"

using namespace Varnis;
using namespace Varnis::IO;

namespace {

// One byte needs a leading zero and both need letters, so the digits show padding and case.
constexpr std::uint8_t kBytes[] = {0x0A, 0xFF};

struct Case {
    const char* Written;
    std::function<void(IOutputStream&)> Put;
    std::function<bool(IInputStream&)> GetsBack;
};

// The size of a text counts UTF-16 units: in "é😀x" the emoji takes two, which makes 4. Null has
// the size -1, and an empty text has 0 with nothing after it. Bytes are written as hex digits and
// the size counts the digits, so two bytes give 4. An array comes out in small letters and a plain
// block in capitals, and both can be read. A date has 19 characters: 8, 6 and 3 digits with two
// underscores between them.
const Case kCases[] = {
    {"-5,", [](auto& o) { o.PutS32(-5); }, [](auto& i) { return i.GetS32() == -5; }},
    {"255,", [](auto& o) { o.PutU8(255); }, [](auto& i) { return i.GetU8() == 255; }},
    {"True,", [](auto& o) { o.PutBool(true); }, [](auto& i) { return i.GetBool(); }},
    {"18446744073709551615,", [](auto& o) { o.PutVU64(~0ull); },
     [](auto& i) { return i.GetVU64() == ~0ull; }},
    {"0.1,", [](auto& o) { o.PutF32(0.1F); }, [](auto& i) { return i.GetF32() == 0.1F; }},
    {"-Infinity,", [](auto& o) { o.PutF64(-std::numeric_limits<double>::infinity()); },
     [](auto& i) { return i.GetF64() < std::numeric_limits<double>::lowest(); }},
    {"-1.50,", [](auto& o) { o.PutDEC(Decimal::Parse("-1.50")); },
     [](auto& i) { return i.GetDEC().ToString() == "-1.50"; }},
    {"1,,,", [](auto& o) { o.PutUnicode(u','); }, [](auto& i) { return i.GetUnicode() == u','; }},
    {"3,a,b,", [](auto& o) { o.PutUTF("a,b"); }, [](auto& i) { return i.GetUTF() == "a,b"; }},
    {"4,é😀x,", [](auto& o) { o.PutUTF("é😀x"); }, [](auto& i) { return i.GetUTF() == "é😀x"; }},
    {"-1,", [](auto& o) { o.PutUTF(nullptr); }, [](auto& i) { return i.GetUTF().IsNull(); }},
    {"0,", [](auto& o) { o.PutUTF(""); }, [](auto& i) { return i.GetUTF() == ""; }},
    {"4,0aff,", [](auto& o) { o.PutBytes(ArrayOf(kBytes)); },
     [](auto& i) { return (*i.GetBytes())[1] == 255; }},
    {"4,0AFF,", [](auto& o) { o.PutBytes(kBytes); }, [](auto& i) { return (*i.GetBytes())[0] == 10; }},
    {"-1,", [](auto& o) { o.PutBytes(nullptr); }, [](auto& i) { return i.GetBytes() == nullptr; }},
    {"4,0AFF,", [](auto& o) { o.PutRawBytes(kBytes); },
     [](auto& i) {
         std::uint8_t bytes[2];
         // GetRawBytes fills a buffer of the caller, which must have the size of the stored block,
         // here 2.
         i.GetRawBytes(bytes);
         return std::ranges::equal(bytes, kBytes);
     }},
    {"19,20240131_235959_123,", [](auto& o) { o.PutDateTime(DateTime(2024, 1, 31, 23, 59, 59, 123)); },
     [](auto& i) { return i.GetDateTime() == DateTime(2024, 1, 31, 23, 59, 59, 123); }},
    // These are written as several simple values.
    {"1500,", [](auto& o) { o.PutTimeSpan(TimeSpan::FromMilliseconds(1500)); },
     [](auto& i) { return i.GetTimeSpan() == TimeSpan::FromMilliseconds(1500); }},
    {"2,1,a,0,",
     [](auto& o) {
         // The count 2 comes first. Then "a" is written with size 1, and the empty text as a size
         // of 0 alone.
         o.PutUTFList(std::vector<Text>{"a", ""});
     },
     [](auto& i) { return i.GetUTFList()->Count() == 2; }},
};

TextInputStream Reading(std::string_view text) {
    return TextInputStream(MakeRef<TextReader>(text));
}

}  // namespace

TEST(TextStream, ValuesHaveTheirTextAndComeBack) {
    for (const Case& one : kCases) {
        SCOPED_TRACE(one.Written);
        TextOutputStream output(MakeRef<StringWriter>());
        one.Put(output);
        EXPECT_EQ(output.ToString(), one.Written);
        TextInputStream input = Reading(output.ToString());
        EXPECT_TRUE(one.GetsBack(input));
        // Nothing may be left over: the closing separator belongs to the value and is read with
        // it.
        EXPECT_EQ(input.GetReader()->Read(), -1);
    }
}

TEST(TextStream, CarriesObjectsAndLinesWithOtherSeparators) {
    const auto codec = MakeRef<MessageFactoryGenerator>();
    const auto letter = MakeRef<Samples::Letter>();
    // Contains the separator chosen below, so reading it back works only by its size.
    letter->text = "Ann|Bob";
    letter->pages = 2;
    TextOutputStream output(MakeRef<StringWriter>(), codec);
    output.Separator = u'|';
    output.SizeSeparator = u':';
    output.WriteLine("letter");
    output.PutObj(letter);
    // 14 and 7 are the lengths of "Samples.Letter" and "Ann|Bob". Sizes end with the colon and
    // values with the bar, while the line ends with a line break alone.
    EXPECT_EQ(output.ToString(), "letter\n0|14:Samples.Letter|7:Ann|Bob|2|-1|");

    TextInputStream input(MakeRef<TextReader>(output.ToString()), codec);
    // The separators are not stored in the text, so the reader has to be set to the same ones as
    // the writer.
    input.Separator = u'|';
    input.SizeSeparator = u':';
    EXPECT_EQ(input.ReadLine(), "letter");
    EXPECT_EQ(input.GetObj<Samples::Letter>()->text, "Ann|Bob");
}

TEST(TextStream, TellsWhatItCannotRead) {
    std::uint8_t bytes[4];
    // Without a separator the number might go on, so "12" counts as cut off and not as 12.
    EXPECT_THROW(Reading("12").GetS32(), EOFException);
    EXPECT_THROW(Reading("x,").GetS32(), FormatException);
    EXPECT_THROW(Reading("256,").GetU8(), OverflowException);
    EXPECT_THROW(Reading("1,").GetBool(), FormatException);
    // A character must have the size 1. Neither 2 nor the -1 of a null text is accepted.
    EXPECT_THROW(Reading("2,ab,").GetUnicode(), FormatException);
    EXPECT_THROW(Reading("-1,").GetUnicode(), FormatException);
    EXPECT_THROW(Reading("8,20240131,").GetDateTime(), FormatException);
    // The text holds two bytes but the buffer has four, and it is not filled in part.
    EXPECT_THROW(Reading("4,0aff,").GetRawBytes(bytes), ArgumentException);
    EXPECT_THROW(Reading("1,").GetStruct<std::int32_t>(), NotSupportedException);
    // Where a size is expected, "x" gives a null text, although GetS32 throws for the same input.
    EXPECT_TRUE(Reading("x,").GetUTF().IsNull());
    // In the first text the three characters are there, but no separator follows. In the second
    // the size is the largest 32-bit number, and the text ends long before. Both must end in an
    // error that repeats what was read.
    for (const char* text : {"3,abX", "2147483647,ab,"}) {
        try {
            Reading(text).GetUTF();
            ADD_FAILURE() << text;
        } catch (const Exception& error) {
            EXPECT_EQ(error.Message(), "Bat ending for : " + std::string(text));
        }
    }
}

/*
 * Checks the converters for single values, which are stricter than the parser and report bad text
 * by an exception instead of a log entry. Decode and Encode look up a converter by type and pass
 * the work on to it. A type without a converter is no error for them: they then return null or an
 * empty text. Only a converter that is called directly complains about a value of the wrong type.
 */
#include <gtest/gtest.h>

#include "framework/core/types/ContainerTypes.h"
#include "framework/reflect/text/TextConverters.h"
#include "tests/framework/reflect/text/TextValues.schema.h"

using namespace Varnis;
using Samples::Values::Colour;

TEST(TextConverters, ReadsStrictlyAndWritesItBack) {
    const TextConverters converters;
    struct Case {
        Value value;
        std::string_view text;
        std::string_view written;
        // A text that Decode must reject for this type, or null if it takes any text.
        const char* refused;
    };
    // Several refused texts are forms that the parser reads, such as 0x10 for an integer, a minus
    // at the end of a whole number or a number for a bool. Decimals do take the minus at the end
    // and keep their last zeros, so "1.50-" comes back as "-1.50".
    for (const auto& [value, text, written, refused] : std::initializer_list<Case>{
             {" a ", " a ", " a ", nullptr},
             {u'A', " 65 ", "65", "-1"},
             {true, " tRUE ", "True", "1"},
             {42, " +42 ", "42", "0x10"},
             {std::uint8_t{255}, "255", "255", "256"},
             {std::int64_t{-5}, "-5", "-5", "5-"},
             {1.5F, "1.5", "1.5", "(1)"},
             {1000.0, "1,000e0", "1000", "1-"},
             {Decimal::Parse("-1.50"), "1.50-", "-1.50", "1e1"},
             {DateTime(2024, 1, 31), "20240131_000000_000", "20240131_000000_000", "20240131"},
             {TimeSpan(-15), "-15", "-15", "00:00:01"},
             {BigInteger::Parse("99999999999999999999"), "99999999999999999999", "99999999999999999999",
              "1.0"},
             {Colour::Blue, "blue", "Blue", "green"},
         }) {
        SCOPED_TRACE(text);
        const TypeInfo& type = value.Type();
        EXPECT_EQ(converters.Decode(type, text), value);
        EXPECT_EQ(converters.Encode(type, value), written);
        if (refused != nullptr) {
            EXPECT_THROW(converters.Decode(type, refused), Exception);
        }
    }
    const TypeInfo& bytes = TypeOf<Array<std::uint8_t>>();
    // The prefix and capital letters are accepted when reading, but the digits are written small
    // and without a prefix.
    EXPECT_EQ(converters.Encode(bytes, converters.Decode(bytes, "0XAFF")), "0aff");
    EXPECT_TRUE(converters.Decode(bytes, nullptr).IsNull());
    EXPECT_EQ(converters.Encode(TypeOf<Colour>(), static_cast<Colour>(9)), "9");
}

TEST(TextConverters, ErrorNamesTextAndType) {
    const TextConverters converters;
    try {
        converters.Decode(TypeOf<std::int32_t>(), "x");
        // Reached only if Decode did not throw; it ends the test as failed.
        FAIL();
    } catch (const Exception& error) {
        EXPECT_EQ(error.Message(), "Can not convert 'x' to 'int' : Input was not in a correct format.");
        // The original error is kept inside the new one and has to be thrown again to find out its
        // type.
        EXPECT_THROW(std::rethrow_exception(error.Inner()), FormatException);
    }
}

TEST(TextConverters, OnlySingleValues) {
    const TextConverters converters;
    for (const TypeFunction type : Types<Value, Samples::Values::Item, ArrayList<std::int32_t>>) {
        const ITextConverter* converter = nullptr;
        EXPECT_FALSE(converters.TryGetConverter(type(), converter)) << type().FullName();
        EXPECT_TRUE(converters.Decode(type(), "x").IsNull());
    }
    // The value is no integer, and Encode answers with an empty text.
    EXPECT_EQ(converters.Encode(TypeOf<std::int32_t>(), MakeRef<Samples::Values::Item>()), "");

    const ITextConverter* converter = nullptr;
    ASSERT_TRUE(converters.TryGetConverter(TypeOf<std::int32_t>(), converter));
    // Called directly, the converter throws instead, and it does not turn the text "1" into a
    // number either.
    EXPECT_THROW(converter->Encode(TypeOf<std::int32_t>(), "1"), InvalidCastException);
}

/*
 * Checks the exact bytes that LittleEdian and BigEdian write and that the values come back, both
 * through a Stream and through a byte array with a position that moves along. PassAll does one
 * round trip for either class and returns the bytes as hexadecimal, so its two expected texts show
 * where the byte orders differ. The other tests cover the ends of an array and the 16-bit counts
 * in front of texts, lists and arrays.
 */
#include <gtest/gtest.h>

#include "framework/core/stream/MemoryStream.h"
#include "framework/core/util/Hex.h"
#include "framework/io/stream/FixedEdian.h"

using namespace Varnis;
using namespace Varnis::IO;

using Bytes = std::vector<std::uint8_t>;

namespace {

enum class Level : std::int32_t { Low = 0x34, High = 0x1234 };
enum class Shift : std::int8_t { Down = -1 };

}  // namespace

DESCRIBE_TYPE(Level);
DESCRIBE_TYPE(Shift);

const TypeInfo& Varnis::TypeEntry<Level>::Get() {
    // A local static is built on the first call and lives until the program ends, so the returned
    // reference stays valid.
    static const TypeInfo type(
        {.Kind = TypeKind::Enum, .FullName = "Level", .Underlying = &TypeOf<std::int32_t>});
    return type;
}
const TypeInfo& Varnis::TypeEntry<Shift>::Get() {
    static const TypeInfo type(
        {.Kind = TypeKind::Enum, .FullName = "Shift", .Underlying = &TypeOf<std::int8_t>});
    return type;
}

namespace {

// Writes one value of each kind to a stream and reads all of them back.
template <class Edian>
std::string PassAll() {
    MemoryStream stream;
    Edian::PutBool(stream, true);
    Edian::PutS8(stream, -1);
    Edian::PutU16(stream, 0xFFFE);
    Edian::PutU32(stream, 0x01020304);
    Edian::PutS64(stream, 5);
    Edian::PutF32(stream, 1);
    Edian::PutF64(stream, -2);
    // Only the low byte is kept: 0x1234 becomes 34, which reads back as Level::Low.
    Edian::PutEnum8(stream, Level::High);
    Edian::PutEnum8(stream, Shift::Down);
    // The three bytes after é encode U+D800, half of a surrogate pair. It is replaced by U+FFFD,
    // so the text has 2 + 3 = 5 bytes after its length.
    Edian::PutUTF(stream, "é\xED\xA0\x80");
    // Null and empty share one form: this text comes back as null, while the null bytes below come
    // back as an empty array.
    Edian::PutUTF(stream, "");
    Edian::PutBytes(stream, nullptr);

    stream.SetPosition(0);
    EXPECT_TRUE(Edian::GetBool(stream));
    EXPECT_EQ(Edian::GetS8(stream), -1);
    EXPECT_EQ(Edian::GetS16(stream), -2);
    EXPECT_EQ(Edian::GetU32(stream), 0x01020304u);
    EXPECT_EQ(Edian::GetS64(stream), 5);
    EXPECT_EQ(Edian::GetF32(stream), 1);
    EXPECT_EQ(Edian::GetF64(stream), -2);
    EXPECT_EQ(Edian::template GetEnum8<Level>(stream), Level::Low);
    EXPECT_EQ(Edian::template GetEnum8<Value>(stream, TypeOf<Shift>()), Value(Shift::Down));
    EXPECT_EQ(Edian::GetUTF(stream), "é\uFFFD");
    EXPECT_TRUE(Edian::GetUTF(stream).IsNull());
    EXPECT_EQ(Edian::GetBytes(stream)->Count(), 0);
    // Fails unless the reads took exactly as many bytes as the writes made.
    EXPECT_THROW(Edian::GetU8(stream), EOFException);
    return CUtils::BinToHex(stream.Data());
}

}  // namespace

TEST(FixedEdian, LittleAndBig) {
    EXPECT_EQ(PassAll<LittleEdian>(),
              "01ff"
              "feff"
              "04030201"
              "0500000000000000"
              "0000803f"
              "00000000000000c0"
              "34ff"
              "0500c3a9efbfbd"
              "0000"
              "00000000");
    // Integers and the length of a text are turned round, but floating-point numbers are not: 1.0f
    // is 0000803f in both results.
    EXPECT_EQ(PassAll<BigEdian>(),
              "01ff"
              "fffe"
              "01020304"
              "0000000000000005"
              "0000803f"
              "00000000000000c0"
              "34ff"
              "0005c3a9efbfbd"
              "0000"
              "00000000");
}

TEST(FixedEdian, ArraysKeepTheirBounds) {
    Bytes data(12);
    std::size_t pos = 1;
    BigEdian::PutS16(data, pos, -2);
    LittleEdian::PutUTF(data, pos, "ab");
    BigEdian::PutBool(data, pos, true);
    EXPECT_EQ(data, (Bytes{0, 0xFF, 0xFE, 2, 0, 'a', 'b', 1, 0, 0, 0, 0}));
    EXPECT_EQ(pos, 8u);
    // Null takes just its length, four zero bytes, which fill the places 8 to 11 exactly.
    LittleEdian::PutBytes(data, pos, nullptr);
    EXPECT_EQ(pos, data.size());

    pos = 1;
    EXPECT_EQ(BigEdian::GetU16(data, pos), 0xFFFE);
    EXPECT_EQ(LittleEdian::GetUTF(data, pos), "ab");
    EXPECT_TRUE(BigEdian::GetBool(data, pos));
    EXPECT_EQ(LittleEdian::GetBytes(data, pos)->Count(), 0);
    EXPECT_THROW(LittleEdian::GetU8(data, pos), IndexOutOfRangeException);

    // The bytes that fit before the end are written.
    pos = 10;
    EXPECT_THROW(BigEdian::PutU32(data, pos, 0x01020304), IndexOutOfRangeException);
    EXPECT_EQ(data[11], 2);
    // Lengths beyond the end of the array, and a negative one.
    pos = 1;
    // FF FE is a little-endian length of 65279.
    EXPECT_THROW(LittleEdian::GetUTF(data, pos), IndexOutOfRangeException);
    pos = 3;
    // The bytes 2, 0, 'a', 'b' make the length 0x62610002.
    EXPECT_THROW(LittleEdian::GetBytes(data, pos), IndexOutOfRangeException);
    pos = std::numeric_limits<std::size_t>::max();
    // Two bytes after this position would wrap round to 1, so comparing the sum with the size is
    // not enough.
    EXPECT_THROW(LittleEdian::GetU16(data, pos), IndexOutOfRangeException);
    pos = 0;
    // Four bytes of FF are the length -1, which gives null and no exception.
    EXPECT_FALSE(LittleEdian::GetBytes(Bytes(4, 0xFF), pos));
}

TEST(FixedEdian, CollectionsOfUpTo65535Elements) {
    // The callbacks choose the byte order of the elements; the class that is called decides that
    // of the count.
    const auto put = [](Stream& data, std::int16_t value) { BigEdian::PutS16(data, value); };
    const auto get = [](Stream& data) { return BigEdian::GetS16(data); };
    MemoryStream stream;
    BigEdian::PutList(stream, MakeRef<ArrayList<std::int16_t>>(std::initializer_list<std::int16_t>{1, -1}),
                      put);
    // A null array is written as the count 0, so it reads back as an empty collection.
    BigEdian::PutArray(stream, Ref<Array<std::int16_t>>(), put);
    EXPECT_EQ(stream.ToArray(), (Bytes{0, 2, 0, 1, 0xFF, 0xFF, 0, 0}));
    stream.SetPosition(0);
    const auto array = BigEdian::GetArray<std::int16_t>(stream, get);
    ASSERT_EQ(array->Count(), 2);
    EXPECT_EQ((*array)(1), -1);
    EXPECT_EQ(BigEdian::GetList<std::int16_t>(stream, get)->Count(), 0);

    stream.SetLength(0);
    LittleEdian::PutUTF(stream, std::string(65535, 'x'));
    EXPECT_EQ(stream.Length(), 65537);
    EXPECT_THROW(LittleEdian::PutUTF(stream, std::string(65536, 'x')), IOException);
    EXPECT_THROW(LittleEdian::PutArray(stream, MakeRef<Array<std::int16_t>>(65536), put), IOException);
    // The size is checked before anything is written: the length is still 2 + 65535 after both
    // refusals.
    EXPECT_EQ(stream.Length(), 65537);
}

/*
 * Checks the binary format of the object streams against tables of values with their expected
 * bytes. Check writes each value to three kinds of output, which must agree, and then reads it
 * from memory and from a SlowStream, with bytes to spare, with none and with one missing. The
 * tests after it cover what a table cannot show: varints that do not end, a position shared by
 * several streams, limits on length, and structures whose stored size differs from the type.
 */
#include <cmath>
#include <functional>
#include <gtest/gtest.h>

#include "base/geometry/BoundingBox.h"
#include "framework/core/collections/ArrayOf.h"
#include "framework/core/components/BitSet.h"
#include "framework/core/util/Hex.h"
#include "framework/io/stream/MemoryInputStream.h"
#include "framework/io/stream/MemoryOutputStream.h"
#include "tests/framework/io/stream/SlowStream.h"

using namespace Varnis;
using namespace Varnis::IO;

using Bytes = std::vector<std::uint8_t>;

namespace {

constexpr std::int32_t kMin32 = std::numeric_limits<std::int32_t>::min();
constexpr std::int32_t kMax32 = std::numeric_limits<std::int32_t>::max();
constexpr std::int64_t kMin64 = std::numeric_limits<std::int64_t>::min();

// One io function serves both directions, so the order of its calls is the format. The fields
// start at 1 so that a test can tell a field set to zero from one that was left alone.
struct Point {
    float X = 1, Y = 1;

    template <class Archive>
    void io(Archive& archive) {
        archive.F32(X);
        archive.F32(Y);
    }
};

// Takes more memory than it writes bytes.
struct Area {
    // The padding after Kind and Height exists only in memory. Written, the fields take 1 + 8 + 2
    // = 11 bytes, and this sum is the size put in front of the structure.
    std::uint8_t Kind = 1;
    Point Corner;
    std::int16_t Height = 1;

    template <class Archive>
    void io(Archive& archive) {
        archive.U8(Kind);
        archive.Body(Corner);
        archive.S16(Height);
    }
};

// Takes 4096 * 8 = 32768 bytes, one more than a signed 16-bit size can hold.
struct Terrain {
    std::array<std::int64_t, 4096> Heights{};

    template <class Archive>
    void io(Archive& archive) {
        for (std::int64_t& height : Heights) archive.S64(height);
    }
};

Bytes ToVector(const Ref<ByteArray>& bytes) {
    return {bytes->begin(), bytes->end()};
}

// What is written, its bytes in hexadecimal, and a check of what is read.
struct Case {
    const char* Hex;
    // The table entries are generic lambdas, stored here as calls on the interfaces, so one entry
    // runs unchanged with every kind of stream.
    std::function<void(IOutputStream&)> Put;
    // Must read exactly the bytes that Put wrote, because Check compares the position afterwards.
    std::function<bool(IInputStream&)> GetsBack;
};

// Used with varints off, so PutVS32 and its relatives write the full 4 or 8 bytes. Numbers are
// little-endian. A text has a 16-bit count of UTF-16 units in front, not of bytes or characters:
// é, 😀 and a lone half make 1 + 2 + 1 = 4. The count ffff means null, so null and empty stay
// apart; for byte arrays, the 32-bit length ffffffff does the same. Any byte other than 0 reads as
// true. A structure has its size in front, in 16 bits.
const Case kFixed[] = {
    {"01", [](auto& o) { o.PutBool(true); }, [](auto& i) { return i.GetBool(); }},
    {"02", [](auto& o) { o.PutU8(2); }, [](auto& i) { return i.GetBool(); }},
    {"ff", [](auto& o) { o.PutS8(-1); }, [](auto& i) { return i.GetS8() == -1; }},
    {"3412", [](auto& o) { o.PutU16(0x1234); }, [](auto& i) { return i.GetU16() == 0x1234; }},
    {"feff", [](auto& o) { o.PutS16(-2); }, [](auto& i) { return i.GetS16() == -2; }},
    {"04030201", [](auto& o) { o.PutU32(0x01020304); }, [](auto& i) { return i.GetU32() == 0x01020304; }},
    {"00000080", [](auto& o) { o.PutS32(kMin32); }, [](auto& i) { return i.GetS32() == kMin32; }},
    {"0807060504030201", [](auto& o) { o.PutU64(0x0102030405060708); },
     [](auto& i) { return i.GetU64() == 0x0102030405060708; }},
    {"0000000000000080", [](auto& o) { o.PutS64(kMin64); }, [](auto& i) { return i.GetS64() == kMin64; }},
    {"0000803f", [](auto& o) { o.PutF32(1); }, [](auto& i) { return i.GetF32() == 1; }},
    {"0000000000000080", [](auto& o) { o.PutF64(-0.0); }, [](auto& i) { return std::signbit(i.GetF64()); }},
    // First -0.5, then a number that shows the order of the words: flags, high, low, middle.
    {"00000180000000000500000000000000", [](auto& o) { o.PutDEC(Decimal::Parse("-0.5")); },
     [](auto& i) { return i.GetDEC().ToString() == "-0.5"; }},
    {"04000000030000000100000002000000", [](auto& o) { o.PutDEC(Decimal::FromWords(1, 2, 3, 4)); },
     [](auto& i) { return i.GetDEC() == Decimal::FromWords(1, 2, 3, 4); }},
    {"00d8", [](auto& o) { o.PutUnicode(0xD800); }, [](auto& i) { return i.GetUnicode() == 0xD800; }},

    {"ffffffff", [](auto& o) { o.PutVS32(-1); }, [](auto& i) { return i.GetVS32() == -1; }},
    {"ffffffff", [](auto& o) { o.PutVU32(~0u); }, [](auto& i) { return i.GetVU32() == ~0u; }},
    {"feffffffffffffff", [](auto& o) { o.PutVS64(-2); }, [](auto& i) { return i.GetVS64() == -2; }},
    {"2c01000000000000", [](auto& o) { o.PutVU64(300); }, [](auto& i) { return i.GetVU64() == 300; }},

    {"ffff", [](auto& o) { o.PutUTF(nullptr); }, [](auto& i) { return i.GetUTF().IsNull(); }},
    {"0000", [](auto& o) { o.PutUTF(""); }, [](auto& i) { return i.GetUTF() == ""; }},
    {"0100"
     "4100",
     [](auto& o) { o.PutUTF("A"); }, [](auto& i) { return i.GetUTF() == "A"; }},
    // A character of two units, and one half of such a character.
    {"0400"
     "e900"
     "3dd8"
     "00de"
     "00dc",
     [](auto& o) { o.PutUTF("é😀\xED\xB0\x80"); }, [](auto& i) { return i.GetUTF() == "é😀\xED\xB0\x80"; }},

    {"ffffffff", [](auto& o) { o.PutBytes(nullptr); }, [](auto& i) { return !i.GetBytes(); }},
    {"00000000", [](auto& o) { o.PutBytes(MakeRef<ByteArray>()); },
     [](auto& i) { return i.GetBytes()->Count() == 0; }},
    {"020000000708",
     [](auto& o) {
         o.PutBytes(ArrayOf<std::uint8_t>({7, 8}));
     },
     [](auto& i) {
         return ToVector(i.GetBytes()) == Bytes{7, 8};
     }},
    {"0708",
     [](auto& o) {
         // Raw bytes have no length in front, so the reader has to know how many to expect.
         o.PutRawBytes(Bytes{7, 8});
     },
     [](auto& i) {
         Bytes bytes(2);
         // The size of the buffer tells how much to read; the call fills all of it or throws.
         i.GetRawBytes(bytes);
         return bytes == Bytes{7, 8};
     }},

    {"040005000000", [](auto& o) { o.PutStruct(BitSet32(5)); },
     [](auto& i) { return i.template GetStruct<BitSet32>().Mask() == 5; }},
    {"0400ffffffff", [](auto& o) { o.PutStruct(std::int32_t{-1}); },
     [](auto& i) { return i.template GetStruct<std::int32_t>() == -1; }},
    {"1800"
     "0000803f"
     "00000040"
     "00004040"
     "000080bf"
     "000000c0"
     "000040c0",
     [](auto& o) { o.PutStruct(Geometry::BoundingBox(1, 2, 3, -1, -2, -3)); },
     [](auto& i) {
         return i.template GetStruct<Geometry::BoundingBox>() == Geometry::BoundingBox(1, 2, 3, -1, -2, -3);
     }},
    {"0b00"
     "03"
     "0000803f"
     "00000040"
     "0400",
     [](auto& o) {
         // The nested Corner has no size of its own: 0b00 in front covers all 11 bytes.
         o.PutStruct(Area{3, {1, 2}, 4});
     },
     [](auto& i) {
         const Area area = i.template GetStruct<Area>();
         return area.Kind == 3 && area.Corner.X == 1 && area.Corner.Y == 2 && area.Height == 4;
     }},
};

// Used with varints on. Each byte holds seven bits, lowest group first, and its high bit says that
// another byte follows: 300 is 0x2C + 2 * 128, thus ac 02. Signed numbers are doubled and the
// lowest bit holds the sign, so -64 becomes 2 * 64 + 1 = 129, thus 81 01. This is not the usual
// zigzag code, where -1 would be 01 and not 03. Doubling kMin32 needs 33 bits, which still fit
// into five bytes. Doubling kMin64 overflows to 0 and leaves only the sign, which reads back as 0.
const Case kShort[] = {
    {"00", [](auto& o) { o.PutVS32(0); }, [](auto& i) { return i.GetVS32() == 0; }},
    {"02", [](auto& o) { o.PutVS32(1); }, [](auto& i) { return i.GetVS32() == 1; }},
    {"03", [](auto& o) { o.PutVS32(-1); }, [](auto& i) { return i.GetVS32() == -1; }},
    {"7e", [](auto& o) { o.PutVS64(63); }, [](auto& i) { return i.GetVS64() == 63; }},
    {"8001", [](auto& o) { o.PutVS64(64); }, [](auto& i) { return i.GetVS64() == 64; }},
    {"8101", [](auto& o) { o.PutVS64(-64); }, [](auto& i) { return i.GetVS64() == -64; }},
    {"d804", [](auto& o) { o.PutVS32(300); }, [](auto& i) { return i.GetVS32() == 300; }},
    {"feffffff0f", [](auto& o) { o.PutVS32(kMax32); }, [](auto& i) { return i.GetVS32() == kMax32; }},
    {"8180808010", [](auto& o) { o.PutVS32(kMin32); }, [](auto& i) { return i.GetVS32() == kMin32; }},
    // The smallest number is the only one that comes back as another.
    {"01", [](auto& o) { o.PutVS64(kMin64); }, [](auto& i) { return i.GetVS64() == 0; }},
    {"7f", [](auto& o) { o.PutVU32(127); }, [](auto& i) { return i.GetVU32() == 127; }},
    {"ac02", [](auto& o) { o.PutVU32(300); }, [](auto& i) { return i.GetVU32() == 300; }},
    {"ffffffffffffffffff01", [](auto& o) { o.PutVU64(~0ull); }, [](auto& i) { return i.GetVU64() == ~0ull; }},
    // The length of a text is never a varint.
    {"0000", [](auto& o) { o.PutUTF(""); }, [](auto& i) { return i.GetUTF() == ""; }},
};

// Runs every case through all streams with the given integer format. A case needs at least one
// byte, because the last round of reading takes one away.
void Check(std::span<const Case> cases, bool useVLQ) {
    for (const Case& one : cases) {
        SCOPED_TRACE(one.Hex);
        MemoryOutputStream memory;
        // This buffer has room for every case from the start, while `growing` has to enlarge its
        // own. Both ways must give the same bytes.
        memory.Buffer()->SetCapacity(64);
        MemoryOutputStream growing;
        SlowStream slow;
        OutputStream toSlow(Borrow(slow));
        for (IOutputStream* output : std::initializer_list<IOutputStream*>{&memory, &growing, &toSlow}) {
            output->SetUSE_VLQ(useVLQ);
            one.Put(*output);
        }
        EXPECT_EQ(CUtils::BinToHex(memory.Buffer()->Data()), one.Hex);
        EXPECT_EQ(growing.Buffer()->ToArray(), memory.Buffer()->ToArray());
        EXPECT_EQ(slow.Bytes, memory.Buffer()->ToArray());

        // Reads the value with other bytes after it, as the last value, and with its last byte missing.
        const auto size = static_cast<int>(slow.Bytes.size());
        for (const int more : {11, 0, -1}) {
            SlowStream bytes(slow.Bytes);
            // Fills up with zeros if `more` is positive. It has to come before the readers are
            // made, because fromMemory works directly on this storage.
            bytes.Bytes.resize(static_cast<std::size_t>(size + more));
            InputStream fromSlow(Borrow(bytes));
            MemoryInputStream fromMemory(MakeRef<MemoryStream>(std::span(bytes.Bytes)));
            for (IInputStream* input : std::initializer_list<IInputStream*>{&fromMemory, &fromSlow}) {
                input->SetUSE_VLQ(useVLQ);
                if (more >= 0) {
                    EXPECT_TRUE(one.GetsBack(*input));
                } else {
                    EXPECT_THROW(one.GetsBack(*input), EOFException);
                }
                // With bytes to spare, the reader must stop right after the value and not keep
                // bytes it fetched ahead. With the last byte missing, it must have used up all
                // that were there, so the position is size - 1.
                EXPECT_EQ(input->Position(), std::min(size, size + more));
            }
        }
    }
}

}  // namespace

TEST(ObjectStream, ValuesHaveTheirBytesAndComeBack) {
    Check(kFixed, false);
}

TEST(ObjectStream, ShortIntegersTakeAsFewBytesAsTheyNeed) {
    Check(kShort, true);
}

// Ten bytes of 80 add nothing but ask for more. The eleventh, 81, adds its 1 at bit 70, which
// wraps to bit 70 - 64 = 6 and gives 64. Reading stops there, although its high bit asks for yet
// another byte.
TEST(ObjectStream, VarintsEndAfterElevenBytes) {
    Bytes bytes(13, 0x80);
    bytes[10] = 0x81;
    MemoryInputStream input(MakeRef<MemoryStream>(std::span(bytes)));
    input.SetUSE_VLQ(true);
    EXPECT_EQ(input.GetVU64(), 64u);
    EXPECT_EQ(input.Position(), 11);

    const Bytes cutOff{0xAC};
    MemoryStream plain{std::span(cutOff)};
    // Called directly on a stream, VLQEdian takes the end of the data as the end of the number: AC
    // without its high bit is 2C. At the very end it returns 0. InputStream throws EOFException
    // for the same bytes.
    EXPECT_EQ(VLQEdian::GetVU32(plain), 0x2Cu);
    EXPECT_EQ(VLQEdian::GetVS64(plain), 0);
    // Continues at position 11, where the reader stopped. 300 * 2 + 1 = 601 is written as D9 04,
    // which just fits, and the bytes land in the vector because the stream does not copy it.
    VLQEdian::PutVS32(*input.Buffer(), -300);
    EXPECT_EQ(bytes[11], 0xD9);
}

TEST(ObjectStream, LongTextsPassThroughEveryStream) {
    std::string text;
    // Gives 2970 single letters and 30 groups of three UTF-16 units, 3060 units or 6120 bytes.
    // SlowStream returns at most three bytes at a time, so units and surrogate pairs are split
    // between reads.
    for (int i = 0; i < 3000; ++i) text += i % 100 == 0 ? "比😀" : "x";
    SlowStream slow;
    OutputStream(Borrow(slow)).PutUTF(text);
    MemoryOutputStream memory;
    memory.PutUTF(text);
    EXPECT_EQ(slow.Bytes, memory.Buffer()->ToArray());
    slow.SetPosition(0);
    // The reader made from this buffer starts at the position of the buffer, so the writer has to
    // be rewound first.
    memory.SetPosition(0);
    EXPECT_EQ(InputStream(Borrow(slow)).GetUTF(), text);
    EXPECT_EQ(MemoryInputStream(memory.Buffer()).GetUTF(), text);
}

// A reader, a writer and direct calls of the byte stream share one position.
TEST(ObjectStream, SharesThePositionWithItsByteStream) {
    MemoryStream stream;
    MemoryOutputStream output(Borrow(stream));
    MemoryInputStream input(Borrow(stream));
    output.PutS32(1);
    stream.WriteByte(2);
    output.PutU16(3);
    EXPECT_EQ(output.Position(), 7);
    EXPECT_EQ(stream.Length(), 7);
    // The shared position is at the end after the writes, so the reader finds nothing.
    EXPECT_THROW(input.GetU8(), EOFException);

    stream.SetPosition(0);
    EXPECT_EQ(input.GetS32(), 1);
    // Replaces the 2 at index 4, where the reader stopped, and moves the reader on to the 3.
    output.PutU8(9);
    EXPECT_EQ(input.GetU16(), 3);
    EXPECT_EQ(stream.ToArray(), (Bytes{1, 0, 0, 0, 9, 3, 0}));

    // After Reset, old bytes must not appear again.
    output.Reset();
    // Moving past the end is allowed. The next write fills the gap with zeros, not with the
    // earlier 1, 0, 0.
    output.SetPosition(3);
    output.PutU8(7);
    EXPECT_EQ(stream.ToArray(), (Bytes{0, 0, 0, 7}));
    output.SetPosition(1);
    EXPECT_EQ(input.GetU8(), 0);
    stream.SetLength(3);
    EXPECT_THROW(input.GetU16(), EOFException);
    // One byte was left for a value of two. The failed read still used it up.
    EXPECT_EQ(input.Position(), 3);

    stream.Dispose();
    EXPECT_THROW(output.PutU8(1), ObjectDisposedException);
    EXPECT_THROW(input.GetU8(), ObjectDisposedException);
}

TEST(ObjectStream, RefusesWhatIsTooLong) {
    // Returns an empty text if nothing was thrown, so a missing exception shows up as a wrong
    // message.
    const auto messageOf = [](auto action) -> std::string {
        try {
            action();
        } catch (const IOException& error) {
            return error.Message();
        }
        return {};
    };
    MemoryOutputStream output;
    // 32766 units is the longest text allowed. The limit counts units, not bytes: 2 + 2 * 32766
    // are written.
    const std::string longest(32766, 'x');
    output.PutUTF(longest);
    EXPECT_EQ(output.Length(), 2 + 2 * 32766);
    output.Reset();
    EXPECT_EQ(messageOf([&] { output.PutUTF(longest + "y"); }),
              "PutUTF overflow : " + longest + "y\nSize=32767");
    output.BYTES_LIMIT = 2;
    output.PutBytes(Bytes(2));
    output.Reset();
    EXPECT_EQ(messageOf([&] { output.PutBytes(Bytes(3)); }), "Bytes overflow : 3");
    const std::string tooLarge = messageOf([&] { output.PutStruct(Terrain()); });
    EXPECT_TRUE(tooLarge.starts_with("PutStruct overflow : ") && tooLarge.ends_with("Terrain len=32768"))
        << tooLarge;
    // The refused bytes and the refused structure left nothing behind, not even a length.
    EXPECT_EQ(output.Length(), 0);

    // Two lengths without data follow. A negative one means null, whatever its value; the other is
    // one above the default limit.
    output.PutS32(-7);
    output.PutS32(IOStream::DEFAULT_BYTES_LIMIT + 1);
    MemoryInputStream input(output.Buffer());
    // Reset takes a reader back to the start and keeps the bytes, while it empties a writer.
    input.Reset();
    EXPECT_FALSE(input.GetBytes());
    EXPECT_EQ(messageOf([&] { input.GetBytes(); }), "Bytes overflow : 10485761");
    // Only the two lengths were read. The limit of 2 set on the writer does not apply to the
    // reader, which has its own.
    EXPECT_EQ(input.Position(), 8);
}

TEST(ObjectStream, AnnouncedLengthsTakeNoMemory) {
    // Announces 2147483647 bytes, but only three follow. The limit is raised below so that the
    // length is accepted and the reader meets the end of the data instead.
    SlowStream slow({0xFF, 0xFF, 0xFF, 0x7F, 1, 2, 3});
    InputStream input(Borrow(slow));
    input.BYTES_LIMIT = kMax32;
    EXPECT_THROW(input.GetBytes(), EOFException);
    // The reader asks for small pieces and does not make room for the announced length in advance.
    EXPECT_LE(slow.LargestRead, 4096u);
}

TEST(ObjectStream, StructuresOfAnotherSize) {
    // Four points, each after its 16-bit size: 0, -1, 4 and 9. The first two hold nothing, and the
    // third has only X = 2. Fields that are not stored become 0, not the 1 of their initializers.
    const Bytes bytes{0, 0, 0xFF, 0xFF, 4, 0, 0, 0, 0, 0x40, 9, 0, 0, 0, 0, 0x40, 0, 0, 0, 0x40, 77, 5};
    MemoryInputStream input(MakeRef<MemoryStream>(std::span(bytes)));
    for (const std::pair<float, float> expected : {std::pair{0, 0}, {0, 0}, {2, 0}}) {
        const auto point = input.GetStruct<Point>();
        EXPECT_EQ(std::pair(point.X, point.Y), expected);
    }
    // Size 9 is one more than Point uses. The spare 77 is skipped, so the next value starts at 5.
    input.GetStruct<Point>();
    EXPECT_EQ(input.GetU8(), 5);
}

#include <cmath>
#include <functional>
#include <gtest/gtest.h>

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

struct Point {
    float X = 1, Y = 1;

    template <class Archive>
    void io(Archive& archive) {
        archive.F32(X);
        archive.F32(Y);
    }
};

// Holds more room in memory than its layout has bytes.
struct Area {
    std::uint8_t Kind = 1;
    Point Corner;
    std::int16_t Height = 1;

    template <class Archive>
    void io(Archive& archive) {
        archive.U8(Kind);
        Corner.io(archive);
        archive.S16(Height);
    }
};

Ref<ByteArray> MakeBytes(const Bytes& bytes) {
    auto result = MakeRef<ByteArray>(static_cast<int>(bytes.size()));
    std::ranges::copy(bytes, result->AsSpan().begin());
    return result;
}
Bytes ToVector(const Ref<ByteArray>& bytes) {
    return {bytes->AsSpan().begin(), bytes->AsSpan().end()};
}

// What is written, its bytes, and whether what comes back is what it should be.
struct Case {
    const char* Hex;
    std::function<void(IOutputStream&)> Put;
    std::function<bool(IInputStream&)> GetsBack;
};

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
    // -0.5, then a number whose words differ: flags, high, low, middle.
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
    // A character of two units, and half of one.
    {"0400"
     "e900"
     "3dd8"
     "00de"
     "00dc",
     [](auto& o) { o.PutUTF("é😀\xED\xB0\x80"); }, [](auto& i) { return i.GetUTF() == "é😀\xED\xB0\x80"; }},

    {"ffffffff", [](auto& o) { o.PutBytes(nullptr); }, [](auto& i) { return !i.GetBytes(); }},
    {"00000000", [](auto& o) { o.PutBytes(MakeBytes({})); },
     [](auto& i) { return i.GetBytes()->Count() == 0; }},
    {"020000000708",
     [](auto& o) {
         o.PutBytes(MakeBytes({7, 8}));
     },
     [](auto& i) {
         return ToVector(i.GetBytes()) == Bytes{7, 8};
     }},
    {"0708",
     [](auto& o) {
         o.PutRawBytes(Bytes{7, 8});
     },
     [](auto& i) {
         Bytes bytes(2);
         i.GetRawBytes(bytes);
         return bytes == Bytes{7, 8};
     }},

    {"040005000000", [](auto& o) { o.PutStruct(BitSet32(5)); },
     [](auto& i) { return i.template GetStruct<BitSet32>().Mask() == 5; }},
    {"0400ffffffff", [](auto& o) { o.PutStruct(std::int32_t{-1}); },
     [](auto& i) { return i.template GetStruct<std::int32_t>() == -1; }},
    {"0b00"
     "03"
     "0000803f"
     "00000040"
     "0400",
     [](auto& o) {
         o.PutStruct(Area{3, {1, 2}, 4});
     },
     [](auto& i) {
         const Area area = i.template GetStruct<Area>();
         return area.Kind == 3 && area.Corner.X == 1 && area.Corner.Y == 2 && area.Height == 4;
     }},
};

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
    // The one number that does not survive.
    {"01", [](auto& o) { o.PutVS64(kMin64); }, [](auto& i) { return i.GetVS64() == 0; }},
    {"7f", [](auto& o) { o.PutVU32(127); }, [](auto& i) { return i.GetVU32() == 127; }},
    {"ac02", [](auto& o) { o.PutVU32(300); }, [](auto& i) { return i.GetVU32() == 300; }},
    {"ffffffffffffffffff01", [](auto& o) { o.PutVU64(~0ull); }, [](auto& i) { return i.GetVU64() == ~0ull; }},
    // Texts keep their fixed count.
    {"0000", [](auto& o) { o.PutUTF(""); }, [](auto& i) { return i.GetUTF() == ""; }},
};

void Check(std::span<const Case> cases, bool useVLQ) {
    for (const Case& one : cases) {
        SCOPED_TRACE(one.Hex);
        MemoryOutputStream memory;
        SlowStream slow;
        OutputStream toSlow(Borrow(slow));
        for (IOutputStream* output :
             {static_cast<IOutputStream*>(&memory), static_cast<IOutputStream*>(&toSlow)}) {
            output->SetUSE_VLQ(useVLQ);
            one.Put(*output);
        }
        EXPECT_EQ(CUtils::BinToHex(memory.Buffer()->Data()), one.Hex);
        EXPECT_EQ(slow.Bytes, memory.Buffer()->ToArray());

        MemoryInputStream fromMemory(memory.Buffer());
        InputStream fromSlow(Borrow(slow));
        for (IInputStream* input :
             {static_cast<IInputStream*>(&fromMemory), static_cast<IInputStream*>(&fromSlow)}) {
            input->SetUSE_VLQ(useVLQ);
            input->SetPosition(0);
            EXPECT_TRUE(one.GetsBack(*input));
            EXPECT_EQ(input->Position(), input->Length());

            // Without its last byte every value ends in the same error.
            input->SetPosition(0);
            if (input == &fromMemory) {
                fromMemory.Buffer()->SetLength(fromMemory.Length() - 1);
            } else {
                slow.Bytes.pop_back();
            }
            EXPECT_THROW(one.GetsBack(*input), EOFException);
            EXPECT_EQ(input->Position(), input->Length());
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

/*
 * Checks the binary form that JavaOutputStream writes and JavaInputStream reads. A table pairs
 * each value with its bytes, and one test runs every row there and back over a shared memory
 * stream, then cuts it short. The other tests cover the calls that this form does not support and
 * the longest text it can hold.
 */
#include <functional>
#include <gtest/gtest.h>
#include <string>

#include "framework/core/util/Hex.h"
#include "framework/io/side/JavaInputStream.h"
#include "framework/io/side/JavaOutputStream.h"

using namespace Varnis;
using namespace Varnis::IO;

namespace {

// GetsBack both reads the value and compares it, so the table can mix types.
struct Case {
    const char* Hex;
    std::function<void(IOutputStream&)> Put;
    std::function<bool(IInputStream&)> GetsBack;
};

// Numbers go low byte first: 16909060 is 0x01020304 and becomes 04030201. The size ahead of a text
// has two bytes and counts bytes, not characters: "éa" has size 3. A null text is written like an
// empty one and comes back empty, whereas null bytes get the size -1 and come back as null.
const Case kCases[] = {
    {"01", [](auto& o) { o.PutBool(true); }, [](auto& i) { return i.GetBool(); }},
    {"3412", [](auto& o) { o.PutU16(0x1234); }, [](auto& i) { return i.GetU16() == 0x1234; }},
    {"04030201", [](auto& o) { o.PutS32(16909060); }, [](auto& i) { return i.GetS32() == 16909060; }},
    {"feffffffffffffff", [](auto& o) { o.PutS64(-2); }, [](auto& i) { return i.GetS64() == -2; }},
    {"0000803f", [](auto& o) { o.PutF32(1); }, [](auto& i) { return i.GetF32() == 1; }},
    {"00d8", [](auto& o) { o.PutUnicode(0xD800); }, [](auto& i) { return i.GetUnicode() == 0xD800; }},
    {"0000", [](auto& o) { o.PutUTF(nullptr); }, [](auto& i) { return i.GetUTF() == ""; }},
    {"0300c3a961", [](auto& o) { o.PutUTF("éa"); }, [](auto& i) { return i.GetUTF() == "éa"; }},
    // Half of a surrogate pair is not valid UTF-8.
    {"0300efbfbd", [](auto& o) { o.PutUTF("\xED\xA0\x80"); }, [](auto& i) { return i.GetUTF() == "\uFFFD"; }},
    {"ffffffff", [](auto& o) { o.PutBytes(nullptr); }, [](auto& i) { return i.GetBytes() == nullptr; }},
    {"020000000708",
     [](auto& o) {
         o.PutBytes(std::vector<std::uint8_t>{7, 8});
     },
     [](auto& i) { return (*i.GetBytes())[1] == 8; }},
};

// Returns the message of an Error, or "no error" if nothing was thrown. An exception of another
// type passes through and fails the test.
template <class Error>
std::string MessageOf(const std::function<void()>& action) {
    try {
        action();
    } catch (const Error& error) {
        return error.Message();
    }
    return "no error";
}

}  // namespace

TEST(JavaStream, ValuesHaveTheirBytesAndComeBack) {
    for (const Case& one : kCases) {
        SCOPED_TRACE(one.Hex);
        const auto memory = MakeRef<MemoryStream>();
        // Both streams work on the same memory and share its position, so it has to be set back
        // before reading.
        JavaOutputStream output(memory);
        JavaInputStream input(memory);
        one.Put(output);
        EXPECT_EQ(CUtils::BinToHex(memory->Data()), one.Hex);
        memory->SetPosition(0);
        EXPECT_TRUE(one.GetsBack(input));
        // Reading must use up exactly what was written, or the next value in a stream would start
        // at the wrong place.
        EXPECT_EQ(input.Position(), memory->Length());
        // Without its last byte a value must not be returned in part. The bool has one byte, so it
        // is read from an empty stream.
        memory->SetLength(memory->Length() - 1);
        memory->SetPosition(0);
        EXPECT_EQ(MessageOf<EOFException>([&] { one.GetsBack(input); }), "EOF of stream");
    }
}

// The memory has bytes to read and room to write, so only the check can stop these calls.
TEST(JavaStream, RefusesWhatTheFormLacks) {
    const auto memory = MakeRef<MemoryStream>(64);
    memory->SetLength(64);
    JavaOutputStream output(memory);
    JavaInputStream input(memory);
    const std::function<void()> actions[] = {
        [&] { output.PutVS32(1); },
        [&] { output.PutVU64(1); },
        [&] { output.PutDEC(1); },
        [&] { output.PutStruct(std::int32_t{1}); },
        [&] { output.PutDateTime(DateTime()); },
        [&] { output.PutUTFList(std::vector<Text>()); },
        [&] { input.GetVU32(); },
        [&] { input.GetVS64(); },
        [&] { input.GetDEC(); },
        [&] { input.GetStruct<std::int32_t>(); },
        [&] { input.GetTimeSpan(); },
    };
    for (const auto& action : actions) EXPECT_THROW(action(), NotSupportedException);
    // The position has not moved, so each call was refused before it read or wrote a byte.
    EXPECT_EQ(memory->Position(), 0);
}

TEST(JavaStream, TextsEndBefore65535Bytes) {
    const auto memory = MakeRef<MemoryStream>();
    JavaOutputStream output(memory);
    // 65534 bytes are the most that a text may have. One more is refused, although 65535 would
    // still fit into two bytes.
    const std::string longest(65534, 'x');
    EXPECT_EQ(MessageOf<IOException>([&] { output.PutUTF(longest + "y"); }),
              "PutUTF overflow : " + longest + "y\nSize=65535");
    // The length is checked before the size goes out, so a refused text leaves the stream as it
    // was.
    EXPECT_EQ(memory->Length(), 0);
    output.PutUTF(longest);
    // 65534 is 0xFFFE and goes low byte first as feff. The 78 after it is the first "x".
    EXPECT_EQ(CUtils::BinToHex(memory->Data().first(3)), "feff78");
    memory->SetPosition(0);
    EXPECT_EQ(JavaInputStream(memory).GetUTF(), longest);
}

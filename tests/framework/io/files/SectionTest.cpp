/*
 * Tests sections of a stream that start with their own length in eight bytes. The writer leaves
 * zeros there and fills in the length on closing; the reader gets it from the front, and a
 * separate check compares it with what was really read.
 */
#include <gtest/gtest.h>

#include "framework/core/base/Exceptions.h"
#include "framework/core/stream/MemoryStream.h"
#include "framework/core/util/Hex.h"
#include "framework/io/files/Section.h"
#include "framework/io/stream/MemoryInputStream.h"

using namespace Varnis;
using namespace Varnis::IO;

TEST(Section, NestedOnesEachKnowTheirLength) {
    const auto stream = MakeRef<MemoryStream>();
    OutputStream output(stream);
    BeginSavePosition outer(output);
    output.PutU8(0xAA);
    BeginSavePosition inner(*stream);
    output.PutU16(0xBBBB);
    EXPECT_EQ(inner.Length(), 2);
    inner.Close();
    // It is left open on purpose: its length stays zero, but its bytes still count for the outer
    // section, which has 1 + 8 + 2 + 8 + 1 = 20.
    const BeginSavePosition abandoned(output);
    output.PutU8(0xCC);
    outer.Close();
    output.PutU8(0xDD);
    EXPECT_EQ(CUtils::BinToHex(stream->Data()),
              "1400000000000000"
              "aa"
              "0200000000000000"
              "bbbb"
              "0000000000000000"
              "cc"
              "dd");

    stream->SetPosition(0);
    const InputStream input(stream);
    EXPECT_EQ(BeginLoadPosition(input).Length(), 20);
    EXPECT_EQ(stream->Position(), 8);
    // Seven bytes are one too few for the length field.
    stream->SetPosition(stream->Length() - 7);
    EXPECT_THROW(BeginLoadPosition{*stream}, EOFException);
}

TEST(Section, BodyMustHaveItsStatedSize) {
    MemoryInputStream input;
    input.Buffer()->SetLength(8);
    const BeginValidateBodySize body(input, 4);
    input.GetU16();
    input.GetU8();
    try {
        body.Close();
        FAIL();
    } catch (const Exception& error) {
        EXPECT_EQ(error.Message(), "Validate BodySize Error : expect:4 != readed:3");
    }
    // A failed Close can be repeated. With the fourth byte read, the sizes match.
    input.GetU8();
    body.Close();
}

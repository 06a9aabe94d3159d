/*
 * Covers the two kinds of MemoryStream: one that owns a growing buffer, and one laid over bytes of
 * the caller, which has a fixed size. Length, position and capacity are checked separately,
 * because the position may lie beyond the length and the capacity may exceed it. The window gives
 * direct pointers into the buffer and answers with nullptr where it cannot serve a request.
 */
#include <gtest/gtest.h>

#include "framework/core/base/Exceptions.h"
#include "framework/core/stream/MemoryStream.h"

using namespace Varnis;
using namespace Varnis::IO;

using Bytes = std::vector<std::uint8_t>;

TEST(MemoryStream, GrowsAndReadsBackWhatWasWritten) {
    MemoryStream stream;
    Bytes expected;
    // Each round adds three bytes, so the stream ends with 3000.
    for (int i = 0; i < 1000; ++i) {
        stream.WriteByte(static_cast<std::uint8_t>(i));
        stream.Write(Bytes{1, 2});
        expected.insert(expected.end(), {static_cast<std::uint8_t>(i), 1, 2});
    }
    EXPECT_EQ(stream.ToArray(), expected);
    EXPECT_EQ(stream.Read(expected), 0u);

    // Only the last byte is left, so a request for five returns 1.
    stream.SetPosition(2999);
    Bytes rest(5);
    EXPECT_EQ(stream.Read(rest), 1u);
    EXPECT_EQ(rest[0], 2);
    EXPECT_EQ(stream.ReadByte(), -1);
    EXPECT_EQ(stream.Seek(-3, SeekOrigin::End), 2997);
    // Position 2997 starts the last round, where 999 was cut to its low eight bits, 231.
    EXPECT_EQ(stream.ReadByte(), 999 & 0xFF);
}

TEST(MemoryStream, NewLengthShowsZerosWhereOldContentWas) {
    MemoryStream stream;
    stream.Write(Bytes{1, 2, 3, 4, 5, 6});

    // Shortening moves the position from 6 to the new end. Growing again must show zeros, not the
    // old 3 and 4.
    stream.SetLength(2);
    EXPECT_EQ(stream.Position(), 2);
    stream.SetLength(4);
    EXPECT_EQ(stream.ToArray(), (Bytes{1, 2, 0, 0}));

    stream.SetLength(1);
    // A position beyond the end is allowed. Reading there gives -1, and writing first fills the
    // gap with zeros.
    stream.SetPosition(3);
    EXPECT_EQ(stream.ReadByte(), -1);
    stream.WriteByte(9);
    EXPECT_EQ(stream.ToArray(), (Bytes{1, 0, 0, 9}));
    stream.SetLength(1);
    stream.SetPosition(2);
    stream.Write(Bytes{7});
    EXPECT_EQ(stream.ToArray(), (Bytes{1, 0, 7}));
}

TEST(MemoryStream, CapacityKeepsTheData) {
    MemoryStream stream(3);
    EXPECT_EQ(stream.Capacity(), 3);
    EXPECT_EQ(stream.Length(), 0);
    stream.Write(Bytes{1, 2, 3});
    stream.SetCapacity(100);
    EXPECT_EQ(stream.Buffer().size(), 100u);
    EXPECT_EQ(stream.ToArray(), (Bytes{1, 2, 3}));
    // The capacity cannot fall below the length, which is 3.
    EXPECT_THROW(stream.SetCapacity(2), ArgumentException);
    EXPECT_THROW(MemoryStream(-1), ArgumentException);
    EXPECT_THROW(stream.SetPosition(-1), ArgumentException);
}

TEST(MemoryStream, OverAnArrayWritesIntoItAndStaysInside) {
    Bytes array{0, 1, 2, 3, 4};
    // The part covers indexes 1 to 3. After one read, two bytes fit, and a third is refused so
    // that index 4 stays untouched.
    MemoryStream part(array, 1, 3);
    EXPECT_EQ(part.Length(), 3);
    EXPECT_EQ(part.ReadByte(), 1);
    part.Write(Bytes{8, 9});
    EXPECT_EQ(array, (Bytes{0, 1, 8, 9, 4}));
    EXPECT_EQ(part.ToArray(), (Bytes{1, 8, 9}));
    // Buffer starts at the whole array, while ToArray copies only the part.
    EXPECT_EQ(part.Buffer().data(), array.data());
    EXPECT_THROW(part.WriteByte(7), NotSupportedException);
    EXPECT_THROW(part.SetLength(4), NotSupportedException);
    EXPECT_EQ(array.back(), 4);

    // 3 + 3 exceeds the five bytes, and an offset of 6 is invalid even for an empty part.
    EXPECT_THROW(MemoryStream(array, 3, 3), ArgumentException);
    EXPECT_THROW(MemoryStream(array, 6, 0), ArgumentException);
}

TEST(MemoryStream, OverConstantBytesIsOnlyRead) {
    const Bytes array{1, 2};
    MemoryStream stream{std::span(array)};
    EXPECT_EQ(stream.ReadByte(), 1);
    EXPECT_THROW(stream.WriteByte(7), NotSupportedException);
    EXPECT_THROW(stream.SetLength(1), NotSupportedException);
    // The window refuses without an exception and leaves the position alone, so the next read
    // gives 2.
    EXPECT_EQ(stream.Window().Write(1), nullptr);
    EXPECT_EQ(stream.ReadByte(), 2);
}

TEST(MemoryStream, WindowMovesThePosition) {
    // The argument is capacity, not length. Writing through the window moves the position and
    // extends the length.
    MemoryStream stream(8);
    *stream.Window().Write(1) = 5;
    stream.WriteByte(6);
    EXPECT_EQ(stream.Window().Read(1), nullptr);
    EXPECT_EQ(stream.ToArray(), (Bytes{5, 6}));
    stream.SetPosition(0);
    EXPECT_EQ(stream.Window().Peek(3), nullptr);
    EXPECT_EQ(*stream.Window().Read(2), 5);
    EXPECT_EQ(stream.Position(), 2);
    // With 8 bytes of capacity and position 2, only six fit. Expand makes room for seven.
    EXPECT_EQ(stream.Window().Write(7), nullptr);
    stream.Expand(7);
    EXPECT_NE(stream.Window().Write(7), nullptr);

    // With a position beyond the end, only Write can fill the gap.
    stream.SetLength(1);
    stream.SetPosition(3);
    EXPECT_EQ(stream.Window().Write(1), nullptr);
    EXPECT_EQ(stream.Position(), 3);
}

TEST(MemoryStream, ClosedStreamRefusesWorkButKeepsItsData) {
    MemoryStream stream;
    stream.WriteByte(5);
    stream.Dispose();
    stream.Dispose();
    EXPECT_THROW(stream.ReadByte(), ObjectDisposedException);
    EXPECT_THROW(stream.Write(Bytes{1}), ObjectDisposedException);
    // ToArray still works after Dispose, so a result can be collected from a closed stream.
    EXPECT_EQ(stream.ToArray(), Bytes{5});
}

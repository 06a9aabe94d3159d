/*
 * Compresses into a MemoryStream and reads the result back through a second GZipStream. Both only
 * borrow the memory stream, so it outlives them and its position has to be set to 0 before each
 * reading. The tests vary the sizes of pieces and buffers, the number of members and the format,
 * and check that incomplete or foreign data is reported and not taken for the end.
 */
#include <gtest/gtest.h>

#include "framework/core/base/Exceptions.h"
#include "framework/core/stream/GZipStream.h"
#include "framework/core/stream/MemoryStream.h"
#include "framework/core/util/Utf16.h"

using namespace Varnis;
using namespace Varnis::IO;

using Bytes = std::vector<std::uint8_t>;

namespace {

// Reads all that is left, in pieces of `size` bytes.
Bytes ReadInPieces(Stream& input, std::size_t size) {
    // Read may return fewer bytes than asked for, so only the first count bytes of the piece are
    // kept. A count of 0 means the end.
    Bytes all, piece(size);
    while (const std::size_t count = input.Read(piece))
        all.insert(all.end(), piece.begin(), piece.begin() + count);
    return all;
}

}  // namespace

TEST(GZipStream, GivesBackWhatWasWrittenInPiecesOfAnySize) {
    Bytes bytes(100'000);
    // The pattern repeats after 7 * 251 = 1757 bytes, so it must shrink well below half its size,
    // as the length check demands.
    for (std::size_t i = 0; i < bytes.size(); ++i) bytes[i] = static_cast<std::uint8_t>(i * i / 7 % 251);
    MemoryStream compressed;
    GZipStream writer(Borrow(compressed), CompressionMode::Compress);
    // Ten single bytes followed by one block of 99,990 have to form one continuous content.
    for (const std::uint8_t byte : std::span(bytes).first(10)) writer.WriteByte(byte);
    writer.Write(std::span(bytes).subspan(10));
    writer.Dispose();
    writer.Dispose();
    EXPECT_THROW(writer.WriteByte(1), ObjectDisposedException);
    EXPECT_LT(compressed.Length(), 50'000);

    // Bytes after the compressed data do not belong to it.
    compressed.WriteByte(77);
    for (const std::size_t size : {1, 1000, 1'000'000}) {
        compressed.SetPosition(0);
        GZipStream reader(Borrow(compressed), CompressionMode::Decompress);
        EXPECT_TRUE(ReadInPieces(reader, size) == bytes) << size;
        EXPECT_EQ(reader.ReadByte(), -1);
    }
}

TEST(GZipStream, ReadsAllMembers) {
    MemoryStream compressed;
    // The empty member in the middle must not be mistaken for the end of the data.
    for (const char* text : {"one, ", "", "two"}) {
        GZipStream writer(Borrow(compressed), CompressionMode::Compress);
        writer.Write(BytesOf(text));
        writer.Dispose();
    }
    // The head of a member takes at least 10 bytes and its tail 8, so buffers of 1 and 7 bytes
    // split both across several refills.
    for (const std::size_t bufferSize : {1, 7, 1000}) {
        compressed.SetPosition(0);
        GZipStream reader(Borrow(compressed), CompressionMode::Decompress, CompressionFormat::GZip,
                          bufferSize);
        EXPECT_EQ(AsText(ReadInPieces(reader, 3)), "one, two") << bufferSize;
    }
    // Only the tail of the last member loses a byte. The text is still complete, yet the reader
    // has to refuse it.
    compressed.SetLength(compressed.Length() - 1);
    compressed.SetPosition(0);
    GZipStream cut(Borrow(compressed), CompressionMode::Decompress);
    EXPECT_THROW(ReadInPieces(cut, 3), InvalidDataException);
}

TEST(GZipStream, SpeaksZlibToo) {
    // "abc", compressed by zlib itself.
    const Bytes bytes{0x78, 0x9C, 0x4B, 0x4C, 0x4A, 0x06, 0x00, 0x02, 0x4D, 0x01, 0x27};
    MemoryStream compressed;
    GZipStream writer(Borrow(compressed), CompressionMode::Compress, CompressionFormat::ZLib);
    writer.Write(Bytes{'a', 'b', 'c'});
    writer.Dispose();
    EXPECT_EQ(compressed.ToArray(), bytes);
    compressed.SetPosition(0);
    GZipStream reader(Borrow(compressed), CompressionMode::Decompress, CompressionFormat::ZLib);
    EXPECT_EQ(ReadInPieces(reader, 10), (Bytes{'a', 'b', 'c'}));
    compressed.SetPosition(0);
    // Without a format the reader expects GZip. The mismatch shows at the first read, not in the
    // constructor.
    GZipStream other(Borrow(compressed), CompressionMode::Decompress);
    EXPECT_THROW(other.ReadByte(), InvalidDataException);
    // A valid head that asks for a dictionary.
    Bytes asking{0x78, 0xBB, 1, 2, 3, 4, 5, 6};
    MemoryStream damaged(asking);
    GZipStream stuck(Borrow(damaged), CompressionMode::Decompress, CompressionFormat::ZLib);
    EXPECT_THROW(stuck.ReadByte(), InvalidDataException);
}

TEST(GZipStream, OnlyDisposeCompletesTheMember) {
    MemoryStream compressed;
    GZipStream writer(Borrow(compressed), CompressionMode::Compress);
    writer.Write(Bytes(5, 'x'));
    // Flush hands over the data so far, but does not write the tail of the member.
    writer.Flush();

    compressed.SetPosition(0);
    GZipStream reader(Borrow(compressed), CompressionMode::Decompress);
    Bytes data(5);
    // Asking for exactly five bytes succeeds. Only the next read needs the missing end and throws.
    EXPECT_EQ(reader.Read(data), 5u);
    EXPECT_EQ(data, Bytes(5, 'x'));
    EXPECT_THROW(reader.ReadByte(), InvalidDataException);

    EXPECT_THROW(reader.WriteByte(1), NotSupportedException);
    EXPECT_THROW(writer.ReadByte(), NotSupportedException);
}

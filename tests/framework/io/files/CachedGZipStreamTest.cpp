/*
 * Tests a stream that packs data in chunks of one fixed size, each preceded by its packed length
 * in eight little-endian bytes. A helper writes sample data through it and rewinds the result,
 * which the tests unpack by hand, read back through a second stream or damage on purpose. Writer
 * and reader must agree on the chunk size, since it isn't found out from the data. The last test
 * puts such a stream between other values in a real file.
 */
#include <gtest/gtest.h>

#include "framework/core/base/Exceptions.h"
#include "framework/core/stream/FileStream.h"
#include "framework/core/stream/MemoryStream.h"
#include "framework/core/util/GZipCompress.h"
#include "framework/core/util/Random.h"
#include "framework/io/files/CachedGZipStream.h"
#include "framework/io/files/FileHead.h"
#include "framework/io/files/Section.h"
#include "framework/io/stream/FixedEdian.h"
#include "tests/framework/core/stream/TempFolder.h"

using namespace Varnis;
using namespace Varnis::IO;

using Bytes = std::vector<std::uint8_t>;

namespace {

// Compresses the data in chunks of `size` bytes.
Ref<MemoryStream> Compressed(const Bytes& data, int size) {
    const auto memory = MakeRef<MemoryStream>();
    CachedGZipStream writer(memory, CompressionMode::Compress, size);
    // Pieces of 700 bytes don't line up with the chunks. For 1100 bytes and chunks of 1024, the
    // second piece of 400 gives 324 to the first chunk and 76 to the next.
    for (std::size_t i = 0; i < data.size(); i += 700)
        writer.Write(std::span(data).subspan(i, std::min<std::size_t>(700, data.size() - i)));
    writer.Dispose();
    // Dispose has already written the last, partly filled chunk. Flushing afterwards must not add
    // another.
    writer.Flush();
    writer.Flush();
    memory->SetPosition(0);
    return memory;
}

Bytes Read(Stream& input, std::size_t count) {
    Bytes data(count);
    EXPECT_EQ(input.Read(data), count);
    return data;
}

}  // namespace

TEST(CachedGZipStream, WritesChunksOfOneSize) {
    const Bytes text(1100, 'a');
    const Ref<MemoryStream> memory = Compressed(text, 1024);
    for (const Bytes& chunk : {Bytes(1024, 'a'), Bytes(76, 'a')}) {
        Bytes padded = chunk;
        padded.resize(1024);
        const auto length = static_cast<std::size_t>(LittleEdian::GetS64(*memory));
        EXPECT_EQ(GZipCompress::Decompress(Read(*memory, length)), padded);
    }
    EXPECT_EQ(memory->ReadByte(), -1);

    memory->SetPosition(0);
    CachedGZipStream reader(memory, CompressionMode::Decompress, 1024);
    EXPECT_EQ(Read(reader, 1100), text);
    // The real length isn't stored, so the reader also returns the padding: 2 * 1024 - 1100 = 948
    // zeros. Past that it throws instead of returning -1.
    EXPECT_EQ(Read(reader, 948), Bytes(948));
    EXPECT_THROW(reader.ReadByte(), EOFException);
    // Five zeros are padded to the same 1024 zeros, so both pack to the same length.
    EXPECT_EQ(Compressed(Bytes(1024), 1024)->Length(), Compressed(Bytes(5), 1024)->Length()) << "one chunk";
    EXPECT_EQ(Compressed({}, 1024)->Length(), 0);
}

TEST(CachedGZipStream, KeepsDataThatDoesNotShrink) {
    Random random(1);
    Bytes noise(10'000);
    for (std::uint8_t& byte : noise) byte = static_cast<std::uint8_t>(random.Next(256));
    // Random bytes grow when packed, so a chunk may take more room than its own size and must
    // still be accepted. Size 1 gives 10,000 chunks; 9,999 leaves a single byte for the second.
    for (const int size : {1, 20, 9'999}) {
        CachedGZipStream reader(Compressed(noise, size), CompressionMode::Decompress, size);
        EXPECT_TRUE(Read(reader, noise.size()) == noise) << size;
    }
}

TEST(CachedGZipStream, BadChunksAreErrors) {
    const Bytes good = Compressed(Bytes(100, 'a'), 100)->ToArray();
    const auto read = [](Bytes bytes, int size) {
        CachedGZipStream(MakeRef<MemoryStream>(bytes), CompressionMode::Decompress, size).ReadByte();
    };
    read(good, 100);
    // The chunk unpacks to 100 bytes: one too few for a size of 101, one too many for 99.
    EXPECT_THROW(read(good, 101), EOFException);
    EXPECT_THROW(read(good, 99), InvalidDataException);
    EXPECT_THROW(read({good.begin(), good.end() - 1}, 100), EOFException);
    Bytes changed = good;
    // Gzip data ends with a 4-byte checksum and a 4-byte length, so the fifth byte from the end
    // belongs to the checksum. The packed data itself stays intact.
    changed[changed.size() - 5] ^= 1;
    EXPECT_THROW(read(changed, 100), InvalidDataException);
    // A wrong length must not lead to an allocation of that size.
    for (const std::size_t place : {2, 4, 7}) {
        changed = good;
        changed[place] = 0xFF;
        EXPECT_THROW(read(changed, 100), ArgumentException);
    }
    EXPECT_THROW(CachedGZipStream(nullptr, CompressionMode::Compress, 0), ArgumentException);
}

TEST(CachedGZipStream, CarriesTheBodyOfAFile) {
    const TempFolder folder;
    constexpr int kNumbers = 100'000;
    constexpr int kChunk = 4096;
    {
        const auto file = MakeRef<FileStream>(folder / "a.bin", FileMode::Create);
        OutputStream head(file);
        IOUtil::SaveFileHeadASCII(head, "BODY");
        BeginSavePosition outer(head);
        head.PutS32(kNumbers);
        BeginSavePosition inner(head);
        const auto packed = MakeRef<CachedGZipStream>(file, CompressionMode::Compress, kChunk);
        OutputStream body(packed);
        for (int i = 0; i < kNumbers; ++i) body.PutS32(i);
        // The packed data must be in the file before the sections are closed, because closing
        // measures how far the file has got.
        body.Dispose();
        packed->Flush();
        inner.Close();
        outer.Close();
        head.PutUTF("end");
        head.Dispose();
    }
    const auto file = MakeRef<FileStream>(folder / "a.bin", FileMode::Read);
    InputStream head(file);
    EXPECT_TRUE(IOUtil::TryLoadFileHeadASCII(head, "BODY"));
    const BeginLoadPosition outer(head);
    const BeginValidateBodySize whole(head, outer.Length());
    EXPECT_EQ(head.GetS32(), kNumbers);
    const BeginLoadPosition inner(head);
    // The outer body also holds the 4-byte number and the 8-byte length of the inner one.
    EXPECT_EQ(inner.Length(), outer.Length() - 12);
    InputStream body(MakeRef<CachedGZipStream>(file, CompressionMode::Decompress, kChunk));
    int equal = 0;
    for (int i = 0; i < kNumbers; ++i) equal += body.GetS32() == i;
    EXPECT_EQ(equal, kNumbers);
    // The 400,000 bytes fill 97 chunks and part of a 98th, whose last 1,408 bytes are padding that
    // nobody asked for. The file still stands right behind the body, since chunks are taken from
    // it whole.
    whole.Close();
    EXPECT_EQ(head.GetUTF(), "end");
}

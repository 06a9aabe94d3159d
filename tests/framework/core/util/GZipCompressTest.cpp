#include <gtest/gtest.h>

#include "framework/core/base/Exceptions.h"
#include "framework/core/stream/FileStream.h"
#include "framework/core/util/GZipCompress.h"
#include "framework/core/util/Random.h"
#include "tests/framework/core/stream/TempFolder.h"

using namespace Varnis;

using Bytes = std::vector<std::uint8_t>;

namespace {

Bytes NoisyBytes(int count) {
    Random random(1);
    Bytes bytes(count);
    for (auto& byte : bytes) byte = static_cast<std::uint8_t>(random.Next(256));
    return bytes;
}

std::filesystem::directory_entry Entry(const std::filesystem::path& path) {
    return std::filesystem::directory_entry(path);
}

}  // namespace

TEST(GZipCompress, GivesBackWhatWasCompressed) {
    for (const Bytes& bytes :
         {Bytes{}, Bytes{7}, Bytes(200'000, 5), NoisyBytes(16384), NoisyBytes(100'001)}) {
        const Bytes compressed = GZipCompress::Compress(bytes);
        EXPECT_EQ(compressed[0], 0x1F);
        EXPECT_EQ(compressed[1], 0x8B);
        EXPECT_EQ(GZipCompress::Decompress(compressed), bytes) << bytes.size();
    }
    EXPECT_EQ(GZipCompress::Decompress(GZipCompress::Compress("größe 😀")), "größe 😀");
}

TEST(GZipCompress, BrokenDataIsAnError) {
    const Bytes whole = GZipCompress::Compress(NoisyBytes(50'000));
    for (const std::size_t length : {std::size_t{0}, std::size_t{5}, std::size_t{20'000}, whole.size() - 1})
        EXPECT_THROW(GZipCompress::Decompress(std::span(whole).first(length)), InvalidDataException)
            << length;
    Bytes changed = whole;
    changed[changed.size() - 6] ^= 1;
    EXPECT_THROW(GZipCompress::Decompress(changed), InvalidDataException);
    EXPECT_THROW(GZipCompress::Decompress(Bytes(100, 'x')), InvalidDataException);
    EXPECT_THROW(GZipCompress::Decompress("no base 64!"), FormatException);
}

TEST(GZipCompress, FolderKeepsItsFilesAndLeavesOutCompressedOnes) {
    const TempFolder folder;
    folder.Write("a.txt", "aaa");
    folder.Write("b", "bbb");
    folder.Write(".hidden", "h");
    folder.Write("sub/c.txt", "c");
    GZipCompress::Compress(Entry(folder.Path()));
    GZipCompress::Compress(Entry(folder.Path()));
    EXPECT_EQ(folder.Names(), "/.hidden/a.txt/a.txt.gz/b/b.gz/sub");

    std::filesystem::remove(folder / "a.txt");
    GZipCompress::Decompress(Entry(folder / "a.txt.gz"));
    EXPECT_EQ(folder.Read("a.txt"), "aaa");
}

TEST(GZipCompress, FailureLeavesOldFilesAlone) {
    const TempFolder folder;
    folder.Write("a.txt", "good");
    folder.Write("new.txt", "content");
    GZipCompress::Compress(Entry(folder / "new.txt"));
    const std::string compressed = folder.Read("new.txt.gz");
    folder.Write("a.txt.gz", compressed.substr(0, compressed.size() - 1));
    EXPECT_THROW(GZipCompress::Decompress(Entry(folder / "a.txt.gz")), InvalidDataException);
    EXPECT_EQ(folder.Read("a.txt"), "good");

    // Without an extension, the name of the output would be that of the input.
    folder.Write("plain", compressed);
    EXPECT_THROW(GZipCompress::Decompress(Entry(folder / "plain")), IOException);
    EXPECT_EQ(folder.Read("plain"), compressed);

    folder.Write("a.txt.gz", compressed);
    {
        const IO::FileStream reader(folder / "a.txt", IO::FileMode::Read);
        EXPECT_THROW(GZipCompress::Decompress(Entry(folder / "a.txt.gz")), IOException);
    }
    EXPECT_EQ(folder.Names(), "/a.txt/a.txt.gz/new.txt/new.txt.gz/plain");
    GZipCompress::Decompress(Entry(folder / "a.txt.gz"));
    EXPECT_EQ(folder.Read("a.txt"), "content");
}

TEST(GZipCompress, FolderPassesFilesOfEveryEnding) {
    const TempFolder folder;
    folder.Write("a.txt", "no gzip");
    EXPECT_THROW(GZipCompress::Decompress(Entry(folder.Path())), InvalidDataException);
    EXPECT_EQ(folder.Names(), "/a.txt");
}

/*
 * Checks the unpacking of zlib data into memory and into archive files, then the reading and
 * writing of zip files and the small program that packs a folder. The unpacking tests take
 * Compress and Release from the updater's tests for their input. The zip tests share a fixture
 * that owns a temporary folder with one archive path, and they mostly compare the whole archive
 * through Entries.
 */
#include "framework/archive/zip/Unzip.h"
#include "framework/archive/zip/ZipUtil.h"
#include "framework/core/util/Utf16.h"
#include "framework/io/files/StreamReads.h"
#include "tests/framework/archive/updater/Release.h"
#include "tests/framework/core/base/ErrorOf.h"

namespace Varnis::Zarcle {
namespace {

using MPQ::Updater::Compress;

TEST(Unzip, FillsExactlyTheGivenBytes) {
    const std::string content = "0123456789" + std::string(100'000, 'x');
    const std::string zlib = Compress(content);
    std::string out(content.size(), '\0');
    // Asks `out` for its data at each call, because the resize below may move the buffer. `count`
    // must not exceed the size of `out`.
    const auto inflate = [&](std::string_view from, std::size_t count) {
        return Unzip::Zarcle_DecompressZ(BytesOf(from), {reinterpret_cast<std::uint8_t*>(out.data()), count});
    };
    EXPECT_TRUE(inflate(zlib, 5));
    // The stream holds 100,010 bytes but five were asked for. The sixth byte is still zero, so
    // nothing was written past the given range.
    EXPECT_EQ(out.substr(0, 6), std::string("01234\0", 6));
    EXPECT_TRUE(inflate(zlib, content.size()));
    EXPECT_EQ(out, content);
    out.resize(content.size() + 1);
    // One byte more than the stream holds is an error, not a short result.
    EXPECT_EQ(ErrorOf([&] { inflate(zlib, out.size()); }), "EOF of stream");
    EXPECT_THROW(inflate(zlib.substr(0, zlib.size() / 2), content.size()), IOException);
    EXPECT_THROW(inflate("no zlib", 1), IOException);
}

TEST(Unzip, WritesAnArchiveOfTheListedSize) {
    MPQ::Updater::Release release;
    const auto updater = release.NewUpdater();
    release.folder.Write("a.mpq.z", Compress("0123456789"));
    // The old file has 28 bytes and the new one 10, so an archive that was overwritten without
    // being cut would keep an old tail and fail the comparison.
    release.folder.Write("a.mpq", "a longer archive from before");
    const MPQ::Updater::RemoteFileInfo zip{.file = (release.folder / "a.mpq.z").string()};
    const auto unzip = [&](std::int64_t size) {
        // A new counter for each run, so its value must be the size of this archive alone.
        Concurrent::AtomicLong counter;
        const MPQ::Updater::RemoteFileInfo archive{.size = size, .file = (release.folder / "a.mpq").string()};
        EXPECT_TRUE(Unzip::Zarcle_RunUnzipMPQ(*updater, zip, archive, counter));
        EXPECT_EQ(counter.Value(), size);
        return release.folder.Read("a.mpq");
    };
    EXPECT_EQ(unzip(10), "0123456789");
    // The listed size decides, not the compressed content: with 0 the ten packed bytes are left
    // unread and the file becomes empty.
    EXPECT_EQ(unzip(0), "");
    EXPECT_THROW(unzip(11), EOFException);
}

class ZipUtilTest : public testing::Test {
protected:
    static std::string ReadAll(IO::Stream& stream) { return IO::IOUtil::ReadAllText(stream); }
    // Returns the archive as "name=content " for each entry, in the order of the archive. The
    // callback returns false to go on to the next entry, and the whole call then returns false,
    // too.
    std::string Entries() const {
        std::string entries;
        EXPECT_FALSE(
            ZipUtil::ForEachZipEntry(file_, [&](const ZipUtil::ZipEntry& entry, ZipUtil::OpenStream& stream) {
                EXPECT_EQ(entry.Length, stream.Length());
                EXPECT_EQ(entry.Name, stream.EntryName());
                entries += entry.Name + "=" + ReadAll(stream) + " ";
                return false;
            }));
        return entries;
    }
    // Runs the program and returns what it prints.
    static std::string Main(const std::vector<std::string>& args) {
        testing::internal::CaptureStdout();
        const bool isDone = ZipUtil::Main(args);
        const std::string output = testing::internal::GetCapturedStdout();
        // Success prints nothing, so output and result must agree in every call, including those
        // that are expected to fail.
        EXPECT_EQ(isDone, output.empty());
        return output;
    }

    // Must stand before file_, which is built from it; members are initialized in the order of
    // their declaration.
    const TempFolder folder_;
    const std::string file_ = (folder_ / "a.zip").string();
};

TEST_F(ZipUtilTest, ArchivesGrowInWholeSteps) {
    const auto empty = ZipUtil::CreateZipFile(file_);
    // A new archive can be read before anything is added or closed; it just has no first entry.
    EXPECT_EQ(ZipUtil::LoadZipFirstEntry(file_), nullptr);
    empty->Add("b/第一", BytesOf("one"));
    empty->Close();
    folder_.Write("two", "2");
    // Opening an existing archive keeps its entries and adds to them. What is added shows up for
    // readers only after Close, so the next Entries still gives the old state.
    const auto more = ZipUtil::CreateZipFile(file_);
    more->AddFile("a", (folder_ / "two").string());
    more->Add("empty", {});
    EXPECT_EQ(Entries(), "b/第一=one ");
    more->Close();
    EXPECT_EQ(Entries(), "b/第一=one a=2 empty= ");

    const Ref<ZipUtil::OpenStream> first = ZipUtil::LoadZipFirstEntry(file_);
    EXPECT_EQ(first->ReadByte(), 'o');
    EXPECT_EQ(first->Position(), 1);
    EXPECT_THROW(first->Seek(0, IO::SeekOrigin::Begin), NotSupportedException);
    first->Dispose();
    EXPECT_THROW(first->ReadByte(), ObjectDisposedException);
    // Matches both "a" with 1 byte and "empty" with 0, but not the 3 bytes of "one". The first
    // match in archive order is loaded, hence "2".
    const auto isSmall = [](const ZipUtil::ZipEntry& entry) { return entry.Length < 2; };
    EXPECT_EQ(ReadAll(*ZipUtil::LoadZipEntry(file_, isSmall)), "2");
    EXPECT_TRUE(ZipUtil::ExistEntry(file_, isSmall));
    EXPECT_FALSE(ZipUtil::ExistEntry(file_, [](const ZipUtil::ZipEntry& entry) { return entry.Length > 9; }));
    folder_.Write("a.zip", "no archive");
    EXPECT_THROW(Entries(), IOException);
}

TEST_F(ZipUtilTest, ProgramPacksTheFilesOfAFolder) {
    folder_.Write("in/a", "1");
    folder_.Write("in/sub/b", "2");
    EXPECT_EQ(Main({"x"}), "Usage: CreateZipFile Path ZipFile\n");
    EXPECT_EQ(Main({"/no/folder", file_}), "Cannot find directory '/no/folder'\n");
    EXPECT_TRUE(Main({(folder_ / "in").string(), "/proc/a.zip"}).starts_with("Exception during processing "));
    // Unlike CreateZipFile on an archive, the program replaces what is there, so a file that is no
    // zip does not disturb it. The subfolder's file "b" is not packed.
    folder_.Write("a.zip", "an old file");
    EXPECT_EQ(Main({(folder_ / "in").string(), file_}), "");
    EXPECT_EQ(Entries(), "a=1 ");

    // The old archive stays if a file cannot be packed.
    folder_.Write("in/a", "2");
    // The first link has no target. The second has one, but its name is not valid UTF-8. Both must
    // be named in the message, and the archive must still hold "1" although in/a is now "2".
    for (const std::string name : {"dangling", "\xFF"}) {
        std::filesystem::create_symlink(name == "dangling" ? "nothing" : "a", folder_ / "in" / name);
        EXPECT_NE(Main({(folder_ / "in").string(), file_}).find(name), std::string::npos);
        EXPECT_EQ(Entries(), "a=1 ");
        std::filesystem::remove(folder_ / "in" / name);
    }
    std::filesystem::remove(folder_ / "in/a");
    EXPECT_EQ(Main({(folder_ / "in").string(), file_}), "");
    EXPECT_EQ(Entries(), "");
}

}  // namespace
}  // namespace Varnis::Zarcle

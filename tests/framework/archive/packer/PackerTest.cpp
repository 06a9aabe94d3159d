#include <map>
#include <sys/stat.h>

#include "framework/archive/MPQFileSystem.h"
#include "framework/archive/packer/Packer.h"
#include "framework/archive/updater/VersionList.h"
#include "framework/core/stream/FileStream.h"
#include "framework/core/stream/GZipStream.h"
#include "framework/core/stream/MemoryStream.h"
#include "framework/core/util/MD5.h"
#include "framework/core/util/Utf16.h"
#include "tests/framework/core/base/ErrorOf.h"
#include "tests/framework/core/stream/TempFolder.h"

namespace Varnis::MPQ {
namespace {

namespace fs = std::filesystem;
// Contents of files by their names.
using Contents = std::map<std::string, std::string>;

class PackerTest : public testing::Test {
protected:
    // Archives of 1,000 bytes, so that a few files fill one.
    std::vector<PackedArchive> Pack(std::string_view release = "release") {
        return MPQ::Pack(folder_ / "data", folder_ / release, 1000);
    }

    Contents ReadRelease(std::string_view release = "release") const {
        Contents contents;
        for (const auto& file : fs::directory_iterator(folder_ / release)) {
            const std::string name = file.path().filename().string();
            contents[name] = folder_.Read(std::string(release) + "/" + name);
        }
        return contents;
    }

    // Returns the names of the archives that differ, or that exist on one side only.
    static std::string ChangedArchives(const Contents& before, const Contents& after) {
        std::string names;
        for (const auto& [name, content] : before)
            if (name.ends_with(".mpq") && (!after.contains(name) || after.at(name) != content))
                names += name + " ";
        for (const auto& [name, content] : after)
            if (name.ends_with(".mpq") && !before.contains(name)) names += name + " ";
        return names;
    }

    static std::string ReadFrom(MPQFileSystem& files, std::string_view key) {
        const auto data = files.GetData(key);
        return data ? std::string(data->begin(), data->end()) : "none";
    }

    const TempFolder folder_;
};

TEST_F(PackerTest, ReleasesHoldAllFiles) {
    folder_.Write("data/serverlist.xml", "<servers/>");
    folder_.Write("data/ui/icons/帽子 1.png", std::string(700, 'h'));
    folder_.Write("data/ui/empty", "");
    folder_.Write("data/ui/large", std::string(5000, 'x'));
    const std::vector<PackedArchive> archives = Pack();
    EXPECT_EQ(archives.size(), 2u);

    MPQFileSystem files;
    ASSERT_TRUE(files.Init((folder_ / "release").string()));
    EXPECT_EQ(files.ListEntrys().size(), 4u);
    EXPECT_EQ(ReadFrom(files, "/serverlist.xml"), "<servers/>");
    EXPECT_EQ(ReadFrom(files, "/ui/icons/帽子 1.png"), std::string(700, 'h'));
    EXPECT_EQ(ReadFrom(files, "/ui/empty"), "");
    EXPECT_EQ(ReadFrom(files, "/ui/large"), std::string(5000, 'x'));

    // The list names all files of the release except itself.
    Contents release = ReadRelease();
    const std::string list = release.extract("update_version.txt").mapped();
    const auto check = [&](std::string_view key, std::string_view md5, std::int64_t size, const Text&) {
        const std::string content = release.extract(std::string(key)).mapped();
        EXPECT_EQ(md5, CMD5::CalculateMD5(std::string_view(content))) << key;
        EXPECT_EQ(size, std::ssize(content)) << key;
    };
    EXPECT_TRUE(Updater::TryForEachVersionTextEntrys(list, check));
    EXPECT_TRUE(release.empty()) << release.begin()->first;
}

TEST_F(PackerTest, DownloadsAreZlibStreamsOfTheArchives) {
    folder_.Write("data/a", std::string(5000, 'x'));
    const std::vector<PackedArchive> archives = Pack();
    const std::string packed = folder_.Read("release/" + archives[0].Name);
    const std::string download = folder_.Read("release/" + archives[0].Name + ".z");
    EXPECT_EQ(archives[0].Size, std::ssize(packed));
    EXPECT_EQ(archives[0].DownloadSize, std::ssize(download));
    EXPECT_EQ(download[0], 0x78);
    const auto file =
        MakeRef<IO::FileStream>(folder_ / "release" / (archives[0].Name + ".z"), IO::FileMode::Read);
    IO::GZipStream unpacked(file, IO::CompressionMode::Decompress, IO::CompressionFormat::ZLib);
    IO::MemoryStream bytes;
    IO::CopyTo(unpacked, bytes);
    EXPECT_EQ(AsText(bytes.ToArray()), packed);
}

TEST_F(PackerTest, ReleasesChangeOnlyWhereFilesDo) {
    for (int i = 10; i < 30; ++i) folder_.Write("data/" + std::to_string(i), std::string(300, 'a'));
    Pack();
    const Contents first = ReadRelease();
    EXPECT_EQ(first.size(), 2 * 7 + 2);
    Pack();
    EXPECT_EQ(ReadRelease(), first);
    Pack("another");
    EXPECT_EQ(ReadRelease("another"), first);

    // One file keeps its size, the other one grows beyond the size of an archive.
    folder_.Write("data/13", std::string(300, 'b'));
    folder_.Write("data/29", std::string(2000, 'b'));
    const std::vector<PackedArchive> archives = Pack();
    const Contents second = ReadRelease();
    EXPECT_EQ(ChangedArchives(first, second), "data-002.mpq data-007.mpq ");
    EXPECT_EQ(std::ranges::count_if(archives, &PackedArchive::IsNew), 2);

    // New files go into the smallest archive.
    folder_.Write("data/00", "new");
    folder_.Write("data/15b", "new");
    fs::remove(folder_ / "data/20");
    Pack();
    const Contents third = ReadRelease();
    EXPECT_EQ(ChangedArchives(second, third), "data-004.mpq ");

    for (int i = 10; i < 13; ++i) fs::remove(folder_ / "data" / std::to_string(i));
    Pack();
    EXPECT_EQ(ChangedArchives(third, ReadRelease()), "data-001.mpq ");
    EXPECT_FALSE(ReadRelease().contains("data-001.mpq.z"));
}

TEST_F(PackerTest, NewerContentsWinWhereOldArchivesRemain) {
    folder_.Write("data/a", "1");
    folder_.Write("data/b", "1");
    Pack();
    folder_.Write("data/a", "2");
    Pack();
    fs::copy(folder_ / "release", folder_ / "old", fs::copy_options::recursive);
    // A file that was removed and comes back is newer than all its earlier versions.
    fs::remove(folder_ / "data/a");
    Pack();
    folder_.Write("data/a", "3");
    Pack();
    for (const auto& [first, second] : {std::pair("old", "release"), std::pair("release", "old")}) {
        MPQFileSystem files;
        files.Init((folder_ / first).string());
        files.Init((folder_ / second).string());
        EXPECT_EQ(ReadFrom(files, "/a"), "3") << first;
        EXPECT_EQ(ReadFrom(files, "/b"), "1") << first;
    }
}

TEST_F(PackerTest, WhatCannotBePackedIsNamedAndLeavesTheOldRelease) {
    EXPECT_NE(ErrorOf([&] { Pack(); }).find("There are no files in "), std::string::npos);
    folder_.Write("data/a", "1");
    Pack();
    const Contents before = ReadRelease();
    folder_.Write("data/a", "2");
    const std::string names[] = {"ends ", "two\nlines", "two\rlines", "no\xFFtext",
                                 "large", "pipe",       "nowhere"};
    for (int i = 0; i < 5; ++i) folder_.Write("data/" + names[i], "x");
    fs::resize_file(folder_ / "data/large", std::uintmax_t{1} << 31);
    ASSERT_EQ(mkfifo((folder_ / "data/pipe").c_str(), 0600), 0);
    fs::create_symlink("missing", folder_ / "data/nowhere");
    const std::string error = ErrorOf([&] { Pack(); });
    for (const std::string& name : names)
        EXPECT_NE(error.find((folder_ / "data" / name).string() + " "), std::string::npos) << name << error;
    EXPECT_EQ(ReadRelease(), before);

    EXPECT_THROW(MPQ::Pack(folder_ / "data", folder_ / "data/release"), ArgumentException);
    EXPECT_FALSE(fs::exists(folder_ / "data/release"));
}

TEST_F(PackerTest, PackingAgainMendsARelease) {
    for (int i = 10; i < 20; ++i) folder_.Write("data/" + std::to_string(i), std::string(300, 'a'));
    Pack();
    const Contents whole = ReadRelease();
    const std::string& download = whole.at("data-001.mpq.z");
    folder_.Write("release/data-001.mpq.z", std::string(download.size(), 'x'));
    fs::remove(folder_ / "release/data-002.mpq.z");
    folder_.Write("release/.unfinished/data-003.mpq", "of a killed run");
    Pack();
    EXPECT_EQ(ReadRelease(), whole);
    // The dates in the table of a damaged archive are lost. The new archives still have to win over those
    // that players have.
    folder_.Write("release/data-003.mpq", "QXFS");
    Pack();
    MPQFileSystem files;
    ASSERT_TRUE(files.Init((folder_ / "release").string()));
    EXPECT_EQ(files.ListEntrys().size(), 10u);
}

}  // namespace
}  // namespace Varnis::MPQ

#include <iostream>
#include <limits>
#include <sstream>
#include <thread>

#include "framework/archive/MPQFileSystem.h"
#include "framework/core/base/Exceptions.h"
#include "framework/core/threading/TaskExt.h"
#include "tests/framework/archive/Pack.h"
#include "tests/framework/core/stream/TempFolder.h"

namespace Varnis::MPQ {
namespace {

class MPQFileSystemTest : public testing::Test {
protected:
    std::string Read(std::string_view key) {
        const auto data = files_.GetData(key);
        return data ? std::string(data->begin(), data->end()) : "none";
    }
    bool Mount(const std::string& folder = {}) { return files_.Init((folder_.Path() / folder).string()); }

    const TempFolder folder_;
    MPQFileSystem files_;
};

TEST_F(MPQFileSystemTest, NewerFilesCountWhereverTheyLie) {
    folder_.Write("a.mpq",
                  Pack({{"/ui/hat.png", "old", 5}, {"/same", "first"}, {"/ui/hat.png", "older", 4}}));
    folder_.Write("b.MPQ", Pack({{"/ui/hat.png", "new", 7}, {"/same", "second"}, {"/空", ""}}));
    folder_.Write("notes.txt", "no archive");
    folder_.Write("sub/c.mpq", Pack({{"/ui/hat.png", "between", 6}, {"x/ui/icons/a", "A"}}));
    ASSERT_TRUE(Mount());
    EXPECT_EQ(Read("/ui/hat.png"), "new");
    EXPECT_EQ(Read("/same"), "first");
    EXPECT_EQ(Read("/空"), "");
    EXPECT_EQ(Read("/UI/hat.png"), "none");
    EXPECT_EQ(Read("x/ui/icons/a"), "A");
    EXPECT_EQ(files_.ListEntrys().size(), 4u);
    EXPECT_EQ(files_.FindEntry("/ui/hat.png")->Date(), DateTime(1970, 1, 1, 0, 0, 7));
    EXPECT_FALSE(Mount("nowhere"));
}

TEST_F(MPQFileSystemTest, FoldersCanBeWalked) {
    folder_.Write("a.mpq", Pack({{"/a/b/c", "1"}, {"/a/d", "2"}, {"/e", "3"}}));
    ASSERT_TRUE(Mount());
    const auto folder = files_.ListFolder("/a");
    EXPECT_EQ(folder->Files[0].FullPath, "/a/d");
    EXPECT_EQ(folder->Directories[0].FullPath, "/a/b");
    EXPECT_EQ(files_.ListFolder("/")->Files[0].FullPath, "/e");
    EXPECT_EQ(files_.GetDirectory("/a/../a/b/")->FullPath(), "/a/b");
    EXPECT_EQ(files_.GetDirectory("x/a/b")->GetFile("c")->ToString(), "/a/b/c(1)");
    EXPECT_EQ(files_.GetDirectory("/a/x/b"), nullptr);
    EXPECT_EQ(files_.GetDirectory("/../.."), nullptr);
    EXPECT_EQ(files_.GetDirectory(""), &files_.RootDirectory());
}

// The deepest folder that fits into a key, which has at most 65,535 bytes.
TEST_F(MPQFileSystemTest, FoldersMayBeVeryDeep) {
    std::string folder;
    while (folder.size() < 65'532) folder += "/a";
    folder_.Write("a.mpq", Pack({{folder + "/b", "1"}}));
    ASSERT_TRUE(Mount());
    EXPECT_EQ(Read(folder + "/b"), "1");
    EXPECT_TRUE(files_.ListFolder(folder)->Files[0].FullPath == folder + "/b");
    files_.Dispose();
    EXPECT_FALSE(files_.ListFolder("/a"));
}

TEST_F(MPQFileSystemTest, ListsOfCurrentFilesLeaveOthersOut) {
    folder_.Write("a.mpq", Pack({{"/a", "1"}, {"/b", "2"}}));
    folder_.Write(".dir", "\xEF\xBB\xBF /b \r\n/c\n");
    std::ostringstream printed;
    std::streambuf* const console = std::cout.rdbuf(printed.rdbuf());
    const bool isMounted = Mount();
    std::cout.rdbuf(console);
    EXPECT_TRUE(isMounted);
    EXPECT_EQ(Read("/a"), "none");
    EXPECT_EQ(Read("/b"), "2");
    EXPECT_NE(printed.str().find("ignore entry \"/a\" not exist in .dir file!!!\n"), std::string::npos);
    folder_.Write(".dir", "/b\n/b");
    EXPECT_THROW(Mount(), ArgumentException);
}

TEST_F(MPQFileSystemTest, StreamsReadTheirOwnFile) {
    folder_.Write("a.mpq", Pack({{"/a", "abcdef"}, {"/b", "123456"}}));
    ASSERT_TRUE(Mount());
    const Ref<IO::Stream> a = files_.OpenStream("/a");
    const Ref<IO::Stream> b = files_.OpenStream("/b");
    std::uint8_t bytes[4];
    EXPECT_EQ(a->Read(bytes), 4u);
    b->Seek(-2, IO::SeekOrigin::End);
    EXPECT_EQ(b->Read(bytes), 2u);
    EXPECT_EQ(bytes[0], '5');
    EXPECT_EQ(a->ReadByte(), 'e');
    EXPECT_EQ(b->ReadByte(), -1);
    b->SetPosition(7);
    EXPECT_THROW(b->Read(bytes), IOException);
    files_.Dispose();
    EXPECT_EQ(a->ReadByte(), 'f') << "what is open stays open";
    a->Dispose();
    EXPECT_THROW(a->Read(bytes), ObjectDisposedException);
    EXPECT_EQ(files_.OpenStream("/a"), nullptr);
}

TEST_F(MPQFileSystemTest, DamagedArchivesAreErrors) {
    const std::string whole = Pack({{"/a", "abcdef"}});
    const std::string file = (folder_ / "a.mpq").string();
    const auto mount = [&]() -> std::string {
        try {
            Mount();
        } catch (const DamagedArchiveException& error) {
            return error.File() + " : " + error.what();
        }
        return "";
    };
    for (std::size_t size = 0; size < whole.size() - 6; size += 5) {
        folder_.Write("a.mpq", whole.substr(0, size));
        EXPECT_EQ(mount(), file + " : EOF of stream") << size;
    }
    folder_.Write("a.mpq", "PK" + whole);
    EXPECT_EQ(mount(), file + " : Cannot Init MPQ file : " + file);

    // The table names more bytes than the archive has.
    folder_.Write("a.mpq", whole.substr(0, whole.size() - 1));
    ASSERT_TRUE(Mount());
    EXPECT_THROW(files_.GetData("/a"), Exception);
    std::string broken = whole;
    broken.replace(broken.find("more") + 4 + 8, 4, Bytes(0x7FFFFFFF));
    folder_.Write("b.mpq", broken);
    MPQFileSystem others;
    others.LoadMPQ((folder_ / "b.mpq").string());
    EXPECT_THROW(others.GetData("/a"), Exception);
    broken.replace(broken.find("more") + 4, 8, Bytes(std::numeric_limits<std::int64_t>::max()));
    folder_.Write("c.mpq", broken);
    MPQFileSystem distant;
    distant.LoadMPQ((folder_ / "c.mpq").string());
    EXPECT_THROW(distant.GetData("/a"), Exception);
    EXPECT_EQ(distant.OpenStream("/a")->ReadByte(), -1);
}

TEST(MPQFileSystemThreads, ReadTogetherAndEndTogether) {
    const TempFolder folder;
    std::vector<File> packed;
    for (int i = 0; i < 50; ++i)
        packed.push_back({"/" + std::to_string(i), std::string(5000, char('a' + i % 26))});
    folder.Write("a.mpq", Pack(packed));
    MPQFileSystem files;
    ASSERT_TRUE(files.Init(folder.Path().string()));
    std::vector<Task<std::optional<std::vector<std::uint8_t>>>> reads;
    for (int i = 0; i < 50; ++i) reads.push_back(files.GetDataAsync("/" + std::to_string(i)));
    for (int i = 0; i < 50; ++i)
        EXPECT_EQ(TaskExt::WaitForResult(reads[static_cast<std::size_t>(i)])->at(4999), 'a' + i % 26);
    for (int i = 0; i < 50; ++i) TaskExt::NoWait(files.GetDataAsync("/" + std::to_string(i)));
    files.Dispose();
}

}  // namespace
}  // namespace Varnis::MPQ

#include <algorithm>
#include <gtest/gtest.h>

#include "framework/core/log/ListLogger.h"
#include "framework/core/log/LoggerFactory.h"
#include "framework/core/stream/FileStream.h"
#include "framework/io/DefaultResourceLoader.h"
#include "framework/io/Resource.h"
#include "tests/framework/core/stream/TempFolder.h"

using namespace Varnis;
using namespace Varnis::IO;

namespace {

class ResourceTest : public testing::Test {
protected:
    void SetUp() override {
        folder.Write("a.txt",
                     "\xEF\xBB\xBF"
                     "text");
        folder.Write("sub/b.txt", "");
        folder.Write("other/c.txt", "c");
    }
    void TearDown() override { Resource::CurrentLoader()->SetPathRoot(oldRoot); }

    std::string Path(std::string_view name) const { return (folder / name).string(); }

    const TempFolder folder;
    const std::string oldRoot = Resource::CurrentLoader()->PathRoot();
};

}  // namespace

TEST_F(ResourceTest, LoadsTextOrNothing) {
    EXPECT_EQ(Resource::LoadAllText(Path("a.txt")), "text");
    EXPECT_EQ(Resource::LoadAllText("FILE://" + Path("a.txt")), "text");
    EXPECT_EQ(Resource::LoadAllText(Path("sub/b.txt")), "");
    EXPECT_TRUE(Resource::LoadAllText(Path("none.txt")).IsNull());
    EXPECT_TRUE(Resource::LoadAllText(Path("sub")).IsNull());

    const Ref<Stream> stream = Resource::CurrentLoader()->OpenStream(Path("other/c.txt"));
    EXPECT_EQ(stream->ReadByte(), 'c');
    EXPECT_FALSE(Resource::CurrentLoader()->OpenStream(Path("none.txt")));
}

TEST_F(ResourceTest, RootServesPathsThatAreFoundNowhereElse) {
    const Ref<IResourceLoader>& loader = Resource::CurrentLoader();
    loader->SetPathRoot("file://" + Path("other") + "/");
    EXPECT_EQ(Resource::LoadAllText("c.txt"), "c");
    EXPECT_EQ(loader->ListFiles("", false), std::vector<std::string>{"c.txt"});
    EXPECT_TRUE(Resource::LoadAllText("file://c.txt").IsNull());
    // Joined as they are, so this root needs its last "/".
    loader->SetPathRoot("file://" + Path("other"));
    EXPECT_TRUE(Resource::LoadAllText("c.txt").IsNull());
    // A plain folder as root serves nothing.
    loader->SetPathRoot(Path("other/"));
    EXPECT_TRUE(Resource::LoadAllText("c.txt").IsNull());
}

TEST_F(ResourceTest, ListsFilesAndFolders) {
    const Ref<IResourceLoader>& loader = Resource::CurrentLoader();
    auto folders = loader->ListDirectories(folder.Path().string(), false);
    std::sort(folders->begin(), folders->end());
    EXPECT_EQ(folders, (std::vector<std::string>{"other", "sub"}));
    EXPECT_EQ(loader->ListFiles(folder.Path().string(), true), std::vector<std::string>{Path("a.txt")});
    EXPECT_EQ(loader->ListFiles(Path("a.txt"), false), std::nullopt);
}

TEST_F(ResourceTest, FailureIsLoggedAndGivesNothing) {
    struct Factory : Log::LoggerFactory {
        Ref<Log::Logger> CreateLogger(const Value&) override { return log; }
        Ref<Log::ListLogger> log = MakeRef<Log::ListLogger>("res");
    };
    const auto factory = MakeRef<Factory>();
    const Ref<Log::LoggerFactory> before = Log::LoggerFactory::CurrentFactory();
    Log::LoggerFactory::SetFactory(factory);
    DefaultResourceLoader loader;
    Log::LoggerFactory::SetFactory(before);

    const FileStream writer(folder / "a.txt", FileMode::Write);
    Log::ListLogger::SetEnableConsole(false);
    EXPECT_EQ(loader.LoadData("file://" + Path("a.txt")), std::nullopt);
    // No failure but simply no file.
    EXPECT_EQ(loader.LoadData(std::string(5000, 'x')), std::nullopt);
    Log::ListLogger::SetEnableConsole(true);
    std::vector<std::string> logged;
    factory->log->PopLogs(logged);
    ASSERT_EQ(logged.size(), 2u);
    EXPECT_EQ(logged[0], "res - TryLoadData From : " + Path("a.txt") + "\n");
    EXPECT_TRUE(logged[1].starts_with("res - The file is in use elsewhere"));
}

TEST(Resource, CombinePathJoinsAsIs) {
    EXPECT_EQ(Resource::CombinePath({"a/", "", "b"}), "a///b");
    EXPECT_EQ(Resource::CombinePath({}), "");
}

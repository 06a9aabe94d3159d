#include <algorithm>
#include <cstdlib>
#include <gtest/gtest.h>

#include "framework/core/log/ListLogger.h"
#include "framework/core/log/LoggerFactory.h"
#include "framework/core/stream/FileStream.h"
#include "framework/core/threading/TaskExt.h"
#include "framework/core/util/TextEncoding.h"
#include "framework/io/DefaultResourceLoader.h"
#include "framework/io/Resource.h"
#include "framework/io/files/StreamReads.h"
#include "tests/framework/core/stream/TempFolder.h"
#include "tests/framework/io/MemorySources.h"

using namespace Varnis;
using namespace Varnis::IO;

namespace {

// Some files, and a loader that writes to a log of the test. Archive and web client are removed at the end.
class ResourceTest : public testing::Test {
protected:
    ResourceTest() {
        folder.Write("a.txt", "\xEF\xBB\xBFtext");
        folder.Write("sub/b.txt", "");
        folder.Write("other/c.txt", "c");

        struct Factory : Log::LoggerFactory {
            explicit Factory(Ref<Log::Logger> logger) : Logger(std::move(logger)) {}
            Ref<Log::Logger> CreateLogger(const Value&) override { return Logger; }
            const Ref<Log::Logger> Logger;
        };
        const Ref<Log::LoggerFactory> factory = Log::LoggerFactory::CurrentFactory();
        Log::LoggerFactory::SetFactory(MakeRef<Factory>(log_));
        Resource::SetLoader(MakeRef<DefaultResourceLoader>(""));
        Log::LoggerFactory::SetFactory(factory);
        Log::ListLogger::SetEnableConsole(false);
    }
    ~ResourceTest() override {
        Log::ListLogger::SetEnableConsole(true);
        DefaultResourceLoader::SetMPQ(nullptr);
        DefaultResourceLoader::SetHttp(nullptr);
        Resource::SetLoader(before_);
        Resource::SetPathRoot(root_);
    }

    std::string Path(std::string_view name) const { return (folder / name).string(); }

    // Returns the lines that were logged since the last call, without the logger's name.
    std::vector<std::string> Logged() {
        std::vector<std::string> lines;
        log_->PopLogs(lines);
        for (std::string& line : lines) line = line.substr(6, line.find('\n') - 6);
        return lines;
    }

    const TempFolder folder;

private:
    const Ref<IResourceLoader> before_ = Resource::CurrentLoader();
    const std::string root_ = Resource::PathRoot();
    const Ref<Log::ListLogger> log_ = MakeRef<Log::ListLogger>("res");
};

using ResourceThreads = ResourceTest;

// Reads a resource in all four ways, which must agree.
Text Load(const std::string& path) {
    const Text text = Resource::LoadAllText(path);
    EXPECT_EQ(TaskExt::WaitForResult(Resource::LoadAllTextAsync(path)), text) << path;
    const Ref<Stream> asynchronous = TaskExt::WaitForResult(Resource::OpenStreamAsync(path));
    for (const Ref<Stream>& stream : {Resource::OpenStream(path), asynchronous}) {
        const Text streamed = stream ? Text(CUtils::DecodeUTF8(IOUtil::ReadToEnd(*stream))) : Text();
        EXPECT_EQ(streamed, text) << path;
    }
    return text;
}

}  // namespace

TEST_F(ResourceThreads, PathAndRootTellTheSource) {
    const std::string file = Path("a.txt");
    DefaultResourceLoader::SetMPQ(
        MakeRef<MemoryArchive>(Contents{{"b", "entry b"}, {"data/c", "entry data/c"}, {file, "hidden"}}));
    DefaultResourceLoader::SetHttp(MakeRef<MemoryHttp>(
        Contents{{"http://h/page", "page"}, {"HTTPS://h/b", "page b"}, {"https://h/c", "page c"}}));
    struct Case {
        std::string root, path;
        Text expected;
    };
    for (const auto& [root, path, expected] : std::initializer_list<Case>{
             {"", file, "text"},
             {"", "FILE://" + file, "text"},
             {"", Path("sub/b.txt"), ""},
             {"", Path("sub"), nullptr},
             {"", Path("none"), nullptr},
             {"", "/dev/null", nullptr},
             {"", "b", "entry b"},
             {"", "Mpq://data/c", "entry data/c"},
             {"", "mpq://c", nullptr},
             {"", "file://b", nullptr},
             {"", "http://h/page", "page"},
             {"", "HTTPS://h/b", "page b"},
             {"file://" + Path("other/"), "c.txt", "c"},
             // Root and path are joined as they are, so this root would need a "/" at its end.
             {"file://" + Path("other"), "c.txt", nullptr},
             // A folder without "file://" does not work as a root.
             {Path("other/"), "c.txt", nullptr},
             {"mpq://data/", "c", "entry data/c"},
             {"MPQ://data", "c", nullptr},
             {"https://h/", "c", "page c"},
         }) {
        Resource::SetPathRoot(root);
        EXPECT_EQ(Load(path), expected) << root << " " << path;
    }
    EXPECT_EQ(Logged(), std::vector<std::string>());
}

// Only the first use in a process could change the root, so the test needs a process of its own.
TEST(ResourceRoot, IsKeptByTheFirstUse) {
    GTEST_FLAG_SET(death_test_style, "threadsafe");
    EXPECT_EXIT(
        {
            DefaultResourceLoader::SetRoot("mpq://");
            std::exit(Resource::PathRoot() == "mpq://" ? 0 : 1);
        },
        testing::ExitedWithCode(0), "");
}

TEST_F(ResourceThreads, ErrorsOfTheWebGiveNothing) {
    // Without a web client nothing is found, and nothing is logged.
    EXPECT_TRUE(Load("http://h/page").IsNull());
    EXPECT_EQ(Logged(), std::vector<std::string>());

    DefaultResourceLoader::SetHttp(MakeRef<MemoryHttp>(Contents{{"http://h/page", "page"}}));
    EXPECT_TRUE(Load("http://h/none?token=1").IsNull());
    EXPECT_EQ(Logged(), std::vector<std::string>(4, "Status 404 From : http://h/none"));
    EXPECT_TRUE(Load("http://down/page").IsNull());
    EXPECT_EQ(Logged(), std::vector<std::string>(4, "Connection refused"));

    const auto loader = Resource::CurrentLoader().Cast<DefaultResourceLoader>();
    EXPECT_TRUE(loader->TryExistWithHttp("http://h/page"));
    EXPECT_FALSE(loader->TryExistWithHttp("http://h/none"));
    EXPECT_FALSE(loader->TryExistWithHttp("http://down/page"));
}

TEST_F(ResourceTest, ListsFilesAndFolders) {
    using Names = std::vector<std::string>;
    auto folders = Resource::ListDirectories(folder.Path().string(), false);
    std::ranges::sort(*folders);
    EXPECT_EQ(folders, (Names{"other", "sub"}));
    EXPECT_EQ(Resource::ListFiles("file://" + folder.Path().string(), true), Names{Path("a.txt")});
    EXPECT_EQ(Resource::ListFiles(Path("sub/../other/."), true), Names{Path("other/c.txt")});
    EXPECT_EQ(Resource::ListFiles(Path("a.txt"), false), std::nullopt);
    Resource::SetPathRoot("file://" + Path("other") + "/");
    EXPECT_EQ(TaskExt::WaitForResult(Resource::ListFilesAsync("", false)), Names{"c.txt"});

    const DefaultResourceLoader archives(MakeRef<MemoryArchive>(Contents()));
    EXPECT_EQ(Resource::PathRoot(), "mpq://");
    EXPECT_EQ(Resource::ListFiles("/dir", false), Names{"file"});
    EXPECT_EQ(Resource::ListDirectories("mpq:///dir", true), Names{"/dir/sub"});
    EXPECT_EQ(Resource::ListFiles("/none", false), std::nullopt);
    // Folders on the web cannot be listed.
    DefaultResourceLoader::SetHttp(MakeRef<MemoryHttp>(Contents()));
    EXPECT_EQ(Resource::ListFiles("http://down/", false), std::nullopt);
    EXPECT_EQ(Logged(), Names());
}

TEST_F(ResourceTest, FailureIsLoggedAndGivesNothing) {
    const FileStream writer(folder / "a.txt", FileMode::Write);
    EXPECT_TRUE(Load("file://" + Path("a.txt")).IsNull());
    const std::string inUse = "The file is in use elsewhere: " + Path("a.txt");
    EXPECT_EQ(Logged(), (std::vector<std::string>{"TryLoadData From : " + Path("a.txt"), inUse,
                                                  "LoadDataAsync From : " + Path("a.txt"), inUse,
                                                  "TryOpenStream From : " + Path("a.txt"), inUse,
                                                  "TryOpenStream From : " + Path("a.txt"), inUse}));
    // A name that is too long for the system means that there is no such file. It is not an error.
    EXPECT_TRUE(Load(std::string(5000, 'x')).IsNull());
    EXPECT_EQ(Logged(), std::vector<std::string>());
}

TEST(Resource, FindsFilesInTheProgramByTheEndOfTheirNames) {
    const std::array files{EmbeddedFile{"Gate.other.list.xml", BytesOf("1")},
                           EmbeddedFile{"Gate.data.list.xml", BytesOf("2")}};
    EXPECT_EQ(Resource::LoadTextFromAssembly(files, "list.xml"), "1");
    EXPECT_EQ(Resource::LoadTextFromAssembly(files, "data/list.xml"), "2");
    EXPECT_TRUE(Resource::LoadTextFromAssembly(files, "list").IsNull());
}

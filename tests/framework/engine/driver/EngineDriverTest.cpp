#include <chrono>
#include <gtest/gtest.h>
#include <limits>
#include <thread>

#include "framework/engine/driver/EngineDriver.h"
#include "framework/engine/driver/EnginePlatformAndroid.h"
#include "framework/io/Resource.h"
#include "platform/engine/assets/PlainBytes.h"
#include "platform/engine/bundles/BundleWriter.h"
#include "platform/publisher/SdkStandIn.h"
#include "tests/framework/archive/Pack.h"
#include "tests/framework/core/stream/TempFolder.h"

namespace Varnis::Engine3D::Impl {
namespace {

using namespace std::chrono_literals;
using Engine3D_Android::EnginePlatformAndroid;
using Strings = std::vector<std::string>;

// A web with a single file, on the server "host".
class WebClient final : public Engine::IWebClient {
public:
    // Only the ending is compared, so http and https both find the file. A miss sends a body along
    // with its 404, and the tests expect "none" for it, so readers must go by the status. The byte
    // 0xFF is not valid UTF-8 and tells raw bytes from decoded text.
    int Get(const std::string& address, const Receiver& receive) override {
        const bool isThere = address.ends_with("//host/file.txt");
        const std::string body = isThere ? "on the web \xff" : "nothing here";
        receive({reinterpret_cast<const std::uint8_t*>(body.data()), body.size()});
        return isThere ? 200 : 404;
    }
};

class EngineDriverThreads : public testing::Test {
protected:
    // The driver and its platform need an application when they are created.
    struct Game {
        // Members are set up in the order of their declaration, so the application, the listener
        // and the platform all exist when the body creates the driver.
        Game(Engine::Application::Settings settings, Strings& troubles)
            : Application(std::move(settings)),
              Listening(Application.Log().Listen([&](Engine::LogLevel level, const std::string& text) {
                  if (level != Engine::LogLevel::Information) troubles.push_back(text);
              })) {
            EngineDriver::SetEngineDriver(MakeRef<EngineDriver>());
        }

        Engine::Application Application;
        const Subscription Listening;
        const EnginePlatformAndroid Platform;
    };

    EngineDriverThreads() {
        folder.Write("package/file.txt", "packaged");
        folder.Write("secret.txt", "not packaged");
        folder.Write("disk/file.txt", "on disk");
        folder.Write("test/some/file.txt", "for a test");
        folder.Write("all.mpq", MPQ::Pack({{"/some/file.txt", "archived"}}));
    }
    // These settings are static and would otherwise carry over into the next test. The body runs
    // before the members are destroyed, so a started game still exists here.
    ~EngineDriverThreads() override {
        EngineDriver::SetTestDataPath("");
        EngineDriver::AddFileSystem(nullptr);
        EngineDriver::IsDebug = false;
    }

    void StartGame(Engine::Platform platform) {
        const bool isPhone = platform == Engine::Platform::Android;
        game.emplace(Engine::Application::Settings{.platform = platform,
                                                   .packagedData = folder / "package",
                                                   .webClient = std::make_shared<WebClient>(),
                                                   .java = isPhone ? std::make_shared<Publisher::SdkStandIn>()
                                                                   : nullptr},
                     troubles);
        const auto text = std::make_shared<Engine::PlainBytes>(std::vector{std::byte{'b'}, std::byte{'i'}});
        text->SetName("built/in");
        game->Application.BuiltIn().Add(text);
        const auto archives = MakeRef<MPQ::MPQFileSystem>();
        archives->LoadMPQ((folder / "all.mpq").string());
        EngineDriver::AddFileSystem(archives);
    }

    // Steps the application's loop until the task is done, because its completion may depend on
    // work that runs there. There is no time limit, so a task that never completes hangs the test.
    template <class T>
    T Await(const Task<T>& task) {
        while (!task.IsCompleted()) {
            game->Application.Loop().Step(1ms);
            std::this_thread::yield();
        }
        return task.GetResult();
    }

    static std::string TextOf(const IO::ResourceData& data) {
        return data ? std::string(data->begin(), data->end()) : "none";
    }
    static std::string TextOf(const Ref<IO::Stream>& stream) {
        if (!stream) return "none";
        // A single read of at most 100 bytes is enough for the short texts used here; a longer
        // file would be cut off.
        std::vector<std::uint8_t> bytes(100);
        bytes.resize(stream->Read(bytes));
        return TextOf(bytes);
    }
    // Reads a file in all four ways: as bytes and as a stream, each with and without a wait.
    Strings Read(const std::string& path) {
        // Expected lists follow this order, which the braces guarantee: LoadData, LoadDataAsync,
        // OpenStream, OpenStreamAsync.
        return {TextOf(IO::Resource::LoadData(path)), TextOf(Await(IO::Resource::LoadDataAsync(path))),
                TextOf(IO::Resource::OpenStream(path)), TextOf(Await(IO::Resource::OpenStreamAsync(path)))};
    }
    static Strings Always(const std::string& text) { return Strings(4, text); }

    // The game is declared last and so destroyed first, while its files and the list its listener
    // writes to still exist.
    const TempFolder folder;
    Strings troubles;
    std::optional<Game> game;
};

TEST_F(EngineDriverThreads, ReadOneFileThroughEveryWay) {
    for (const auto platform : {Engine::Platform::WindowsPlayer, Engine::Platform::Android}) {
        const bool isPhone = platform == Engine::Platform::Android;
        StartGame(platform);
        const std::string disk = (folder / "disk/file.txt").string();
        // Loaded data keeps the bytes as the web sent them, but a stream gives decoded text, in
        // which the invalid byte has become U+FFFD.
        const std::string web = "on the web \xff", webText = "on the web \uFFFD";
        const struct {
            std::string path;
            Strings texts;
        } cases[] = {
            {"res://built/in.txt", Always("bi")},
            {"res:///built/in.png", Always("bi")},
            {"res://built/in", Always("none")},
            {"built/in.txt", Always("bi")},
            {"jar://file.txt", Always(isPhone ? "packaged" : "none")},
            {"jar://../secret.txt", Always("none")},
            {game->Application.PackagedDataPath() + "/file.txt", Always("packaged")},
            {"mpq:///some/file.txt", Always("archived")},
            {"/some/file.txt", Always("archived")},
            {"file://" + disk, Always("on disk")},
            {disk, Always("on disk")},
            {"http://host/file.txt", {web, web, webText, webText}},
            {"https://host/file.txt", {web, web, webText, webText}},
        };
        for (const auto& test : cases) {
            EXPECT_EQ(Read(test.path), test.texts)
                << test.path << (isPhone ? " on a phone" : " on a desktop");
            const std::string missing = test.path.substr(0, test.path.rfind('/')) + "/missing.txt";
            EXPECT_EQ(Read(missing), Always("none")) << missing;
        }
        EXPECT_EQ(troubles, Strings());
        game.reset();
    }
}

TEST_F(EngineDriverThreads, DevelopersPutTheirFilesInFront) {
    StartGame(Engine::Platform::WindowsPlayer);
    // A test folder that does not exist hides nothing, so the archive still answers.
    EngineDriver::SetTestDataPath((folder / "nowhere").string());
    EXPECT_EQ(Read("/some/file.txt"), Always("archived"));
    EngineDriver::SetTestDataPath((folder / "test").string());
    EXPECT_EQ(Read("/some/file.txt"), Always("for a test"));
    // LoadDataAsync only looks into the folder for tests.
    EXPECT_EQ(Read("built/in.txt"), (Strings{"bi", "none", "bi", "bi"}));
    EXPECT_EQ(troubles, Strings());

    // A miss is logged only with this setting; before it, the same kind of miss leaves troubles
    // empty.
    EngineDriver::IsDebug = true;
    EXPECT_EQ(TextOf(IO::Resource::LoadData("lost.txt")), "none");
    EXPECT_EQ(troubles, Strings{"Can Not Read Resource : lost.txt"});
}

using EngineDriverTest = EngineDriverThreads;

TEST_F(EngineDriverTest, ABrokenBundleIsNamedInTheLog) {
    StartGame(Engine::Platform::WindowsPlayer);
    Engine::BundleWriter writer("text.ab", game->Application.Bundles().Kinds());
    writer.Add(game->Application.BuiltIn().Find<Engine::PlainBytes>("built/in"));
    const std::vector<std::byte> bytes = writer.Finish();
    const std::string whole(reinterpret_cast<const char*>(bytes.data()), bytes.size());
    folder.Write("good.ab", whole);
    folder.Write("bad.ab", whole.substr(0, whole.size() - 1));
    const std::string good = (folder / "good.ab").string(), bad = (folder / "bad.ab").string();

    EngineDriver& driver = EngineDriver::EngineInstance();
    // The call has to fill in size even for the broken bundle. The loop is stepped until loading
    // ends, and a failed load then has a null bundle.
    const auto load = [&](const std::string& path) {
        std::int64_t size;
        const auto loading = driver.LoadAssetBundle(path, size);
        EXPECT_EQ(size, std::filesystem::file_size(path));
        while (!loading->IsDone()) game->Application.Loop().Step(1ms);
        return loading->Bundle();
    };
    for (const bool isStream : {true, false}) {
        EngineDriver::LOAD_ASSETBUNDLE_USE_STREAM = isStream;
        // Starts at 7 so that the 0 below proves the call wrote it. A missing file gives null
        // instead of a loading object and logs nothing, unlike a broken one.
        std::int64_t size = 7;
        EXPECT_EQ(driver.LoadAssetBundle("missing.ab", size), nullptr);
        EXPECT_EQ(size, 0);
        EXPECT_EQ(driver.LoadAssetBundleImmediate("missing.ab"), nullptr);
        EXPECT_EQ(troubles, Strings());

        EXPECT_EQ(load(bad), nullptr);
        EXPECT_EQ(driver.LoadAssetBundleImmediate(bad), nullptr);
        // Stops the test if an entry is missing, since the next lines index into the list. The
        // entries come in the order of the two calls above.
        ASSERT_EQ(troubles.size(), 2u);
        EXPECT_TRUE(troubles[0].starts_with("The bundle " + bad + " cannot be loaded: ")) << troubles[0];
        EXPECT_TRUE(troubles[1].starts_with("LoadAssetBundleImmediate : Error " + bad + "\n")) << troubles[1];
        troubles.clear();

        EXPECT_NE(load(good)->Find<Engine::PlainBytes>("built/in"), nullptr);
        EXPECT_NE(driver.LoadAssetBundleImmediate(good)->Find<Engine::PlainBytes>("built/in"), nullptr);
    }
    // The fixture does not reset this static flag, so the test has to.
    EngineDriver::LOAD_ASSETBUNDLE_USE_STREAM = true;
}

TEST_F(EngineDriverTest, FromItsFirstUseOnUpdatersDoNotAskForSpace) {
    const auto space = [] {
        return MPQ::MPQDriverFactory::Instance().CreateDriver()->GetAvaliableSpace("/");
    };
    constexpr std::int64_t kEnough = std::numeric_limits<std::int64_t>::max();
    // Without a driver the reported space is below the maximum. Once EngineInstance has created
    // one, newly made archive drivers report the maximum, so a comparison with a needed size
    // cannot fail. The application comes first because the driver needs one.
    EngineDriver::SetEngineDriver(nullptr);
    EXPECT_LT(space(), kEnough);
    const Engine::Application application;
    EngineDriver::EngineInstance();
    EXPECT_EQ(space(), kEnough);
}

// Has to run last, since a platform cannot be replaced in the same process.
TEST(EngineDriverPlatformTest, ThereIsOneForGood) {
    const Engine::Application application({.platform = Engine::Platform::Android});
    Strings log;
    const auto listening = Engine::Application::Current().Log().Listen(
        [&](auto, const std::string& text) { log.push_back(text); });
    const std::string name = "Varnis.Engine3D_Android.EnginePlatformAndroid";
    EngineDriver::SetDirver("Game.Console");
    EngineDriver::SetDirver();
    // Both references are taken before the last SetDirver, so equal addresses afterwards prove
    // that a later platform does not replace the first.
    const auto& platform = EngineDriver::Platform();
    const auto& packageFiles = WWWHelper::Instance();
    EngineDriver::SetDirver(MakeRef<EnginePlatformAndroid>());
    EXPECT_EQ(log, (Strings{"- Can Not Create Platform Driver : Game.Console",
                            "- Set Platform Driver : " + name, "- Create Platform Driver : " + name}));
    EXPECT_EQ(&EngineDriver::Platform(), &platform);
    EXPECT_EQ(&WWWHelper::Instance(), &packageFiles);
}

}  // namespace
}  // namespace Varnis::Engine3D::Impl

/*
 * Runs the whole update of a game against a real HTTP server and checks what was downloaded, what
 * the screen says and how a retry goes on. The fixture packs a release into the server's folder
 * and writes the configuration into the package. Start then builds a new application on the same
 * phone folder, so a second Start in one test behaves like the next launch. Scene 0 does the
 * update and scene 1 reads the server list out of the archives, which proves that they can be
 * used. Tests step the loop with Reaches and compare the names of the requested files, in their
 * order.
 */
#include <chrono>
#include <fstream>
#include <functional>
#include <gtest/gtest.h>
#include <mutex>
#include <thread>

#include "app/startup/FirstScene.h"
#include "app/startup/MPQVersion.h"
#include "framework/archive/ArchiveAssembly.h"
#include "framework/archive/packer/Packer.h"
#include "framework/core/types/TypeRegistry.h"
#include "framework/engine/PathIndexer.h"
#include "framework/io/DefaultResourceLoader.h"
#include "framework/io/Resource.h"
#include "framework/net/http/EngineWebClient.h"
#include "framework/net/http/server/HttpServer.h"
#include "platform/engine/Application.h"
#include "platform/publisher/SdkStandIn.h"
#include "tests/framework/core/stream/TempFolder.h"

namespace Quen {
namespace {

namespace fs = std::filesystem;
using namespace std::chrono_literals;
using Engine::Application;
using Kavra::Client::Engine::PathIndexer;
using Publisher::SdkStandIn;
using Varnis::Http::HttpServer;
using Varnis::MPQ::MPQDriver;

// Where the archives lie below the release, the package and the phone. The slash at its end lets a
// file name be appended directly.
constexpr std::string_view kPlace = "mpq/android/";

// A phone with the game, and its update server.
class MPQVersionThreads : public testing::Test {
protected:
    static void SetUpTestSuite() { Varnis::ReflectionUtil::RegistAssembly(Varnis::MPQ::ArchiveAssembly()); }

    MPQVersionThreads() {
        // Two archives that differ in their size.
        folder_.Write("data/serverlist.xml", "<servers/>");
        folder_.Write("data/big", Noise(200'000));
        // The server delivers its folder "server", so the address "/update" with version v1 leads
        // to where Release packs.
        Release();
        Configure(R"({"update_url":")" + server_.AddressOf("/update") + R"(","version":"v1","gmt_url":""})");
    }

    // Makes bytes from a fixed start value, so each packing of data/big gives the same archive.
    // The test of a new release needs this: only the other archive may have changed.
    static std::string Noise(int size) {
        std::string noise;
        for (std::uint32_t i = 0, value = 1; i < static_cast<std::uint32_t>(size); ++i) {
            // Unsigned arithmetic wraps at 32 bits, and the top eight bits become the next byte.
            // The first value is 1664525 + 1013904223 = 1015568748, which gives the byte 60.
            value = value * 1664525 + 1013904223;
            noise += static_cast<char>(value >> 24);
        }
        return noise;
    }

    void Release() { Varnis::MPQ::Pack(folder_ / "data", folder_ / "server/update/v1" / kPlace, 100'000); }
    void Configure(const std::string& text) { folder_.Write("package/configuration.json", text); }

    // Starts the game with a screen of its own, on `platform_`.
    void Start(FirstScene scene = {}, SdkStandIn::Player player = SdkStandIn::AgreeToAll) {
        // Ends the former game before the static state below is cleared.
        application_.reset();
        // The resource loader and PathIndexer keep static state that outlives an application.
        // Without these two lines a second Start would find what the first has set up.
        Varnis::IO::DefaultResourceLoader::SetMPQ(nullptr);
        PathIndexer::IsInit = false;
        requests_.clear();
        // A mark that differs from what the tests expect to read. ReachesSecondScene waits until
        // scene 1 has replaced it.
        serverList_ = "not read";
        sdk_ = std::make_shared<SdkStandIn>(std::move(player));
        application_.emplace(
            Application::Settings{.platform = platform_,
                                  .data = folder_ / "game/bin/data",
                                  .packagedData = folder_ / "package",
                                  .persistentData = folder_ / "phone",
                                  .webClient = std::make_shared<Varnis::Http::EngineWebClient>(),
                                  .java = sdk_,
                                  .show = [](const std::string&) {}});
        // The scene is captured by value, because the parameter is gone when the loop builds scene
        // 0 again.
        application_->Scenes().Register(0, [scene](Engine::Scenes& scenes) { scene.Build(scenes); });
        application_->Scenes().Register(1, [this](Engine::Scenes&) {
            serverList_ = Varnis::IO::Resource::LoadAllText(PathIndexer::ServerURL).Str();
        });
        application_->Scenes().Load(0);
    }

    // Runs frames until the condition holds. False after half a minute.
    bool Reaches(const std::function<bool()>& condition, std::chrono::milliseconds frame = 20ms) {
        // The limit is in real time, while `frame` is the time that the game is told has passed. A
        // test can therefore let seconds of the game go by in a few milliseconds.
        const auto end = std::chrono::steady_clock::now() + 30s;
        while (!condition()) {
            if (std::chrono::steady_clock::now() > end) return false;
            application_->Loop().Step(frame);
            std::this_thread::sleep_for(1ms);
        }
        return true;
    }
    bool ReachesSecondScene() {
        return Reaches([this] { return serverList_ != "not read"; });
    }
    bool AsksForRetry() {
        return Reaches([this] {
            const auto retry = application_->Scenes().Find("retry");
            return retry && retry->IsActive();
        });
    }
    // Needs a retry button on the screen, so tests call AsksForRetry first.
    void Retry() { application_->Scenes().Find("retry")->GetComponent<Engine::Button>()->Click(); }
    std::string State() { return TextOf("state"); }
    std::string TextOf(const std::string& name) {
        const auto line = application_->Scenes().Find(name);
        // An object that is not there gives the same empty text as an empty line.
        return line ? line->GetComponent<Engine::TextLine>()->Text() : "";
    }

    // Names of the files that the server was asked for.
    std::string Requests() {
        // OnRequest adds to the names under the same lock, so the caller gets a copy and not a
        // reference.
        const std::scoped_lock lock(mutex_);
        return requests_;
    }

    const TempFolder folder_;
    // The mutex and the names stand above the server, whose callback uses them: they are made
    // before it and destroyed after it.
    std::mutex mutex_;
    std::string requests_;  // under the mutex
    // The comma creates the folder before the server gets its path. The constructor's body would
    // be too late, as members are made before it runs.
    HttpServer server_{{.Folder = (fs::create_directories(folder_ / "server"), folder_ / "server"),
                        .OnRequest = [this](const HttpServer::Request& request) {
                            const std::scoped_lock lock(mutex_);
                            // Each name is followed by a space, also the last one, so the expected
                            // texts end with a space.
                            requests_ += fs::path(request.Target()).filename().string() + " ";
                        }}};
    // Start reads this, so a test that wants another platform sets it before.
    Engine::Platform platform_ = Engine::Platform::Android;
    std::shared_ptr<SdkStandIn> sdk_;
    // Optional, so that Start can end one game and begin the next. It stands below the server and
    // is gone before the server is.
    std::optional<Application> application_;
    std::string serverList_;
};

TEST_F(MPQVersionThreads, UpdatesOnceAndThenGoesOnAtOnce) {
    Start();
    ASSERT_TRUE(ReachesSecondScene());
    EXPECT_EQ(serverList_, "<servers/>");
    // The list of versions comes first, then what the phone lacks, with the archives in their
    // packed form.
    EXPECT_EQ(Requests(), "update_version.txt data-001.mpq.z data-002.mpq.z .dir ");

    Start();
    ASSERT_TRUE(ReachesSecondScene());
    EXPECT_EQ(serverList_, "<servers/>");
    // Start has cleared the names, so this is the second launch alone: the list is read again and
    // nothing in it is new.
    EXPECT_EQ(Requests(), "update_version.txt ");

    // A new release brings what has changed.
    folder_.Write("data/serverlist.xml", "<servers>1</servers>");
    Release();
    Start();
    ASSERT_TRUE(ReachesSecondScene());
    EXPECT_EQ(serverList_, "<servers>1</servers>");
    // The server list lies in data-002. The noise in data-001 is the same as before, and .dir is
    // not asked for again either.
    EXPECT_EQ(Requests(), "update_version.txt data-002.mpq.z ");
}

TEST_F(MPQVersionThreads, TakesWhatThePackageCarries) {
    const fs::path release = folder_ / "server/update/v1" / kPlace;
    // The folder has to exist, so that the copies go into it under their own names.
    fs::create_directories(folder_ / "package" / kPlace);
    fs::copy(release / "update_version.txt", folder_ / "package" / kPlace);
    fs::copy(release / "data-001.mpq", folder_ / "package" / kPlace);
    Start({.IsFullPackage = true, .mpqName = "data-001.mpq"});
    ASSERT_TRUE(ReachesSecondScene());
    // data-001 came from the package, so only the rest is downloaded.
    EXPECT_EQ(Requests(), "update_version.txt data-002.mpq.z .dir ");
}

TEST_F(MPQVersionThreads, DesktopsReadThePackageWhereItIs) {
    platform_ = Engine::Platform::WindowsPlayer;
    folder_.Write("game/bin/data/file", "");
    const fs::path release = folder_ / "server/update/v1/mpq";
    // Release packs for Android, but the platform's name is part of the path that this game asks
    // for.
    fs::rename(release / "android", release / "windows");
    fs::copy(release, folder_ / "package/mpq", fs::copy_options::recursive);
    Start({.UseMPQ = false, .IsFullPackage = true, .mpqName = "data-001.mpq"});
    ASSERT_TRUE(ReachesSecondScene());
    EXPECT_EQ(serverList_, "<servers/>");
    EXPECT_EQ(Requests(), "update_version.txt ");
    // The archive was used without a download and without a copy on the phone.
    EXPECT_FALSE(fs::exists(folder_ / "phone/mpq/windows/data-001.mpq"));
}

TEST_F(MPQVersionThreads, GoesOnWhenTheCopyFails) {
    // The folder of this archive is missing on the phone.
    folder_.Write("package/mpq/android/more/data.mpq", "archive");
    Start({.IsFullPackage = true, .mpqName = "more/data.mpq"});
    ASSERT_TRUE(AsksForRetry());
    EXPECT_NE(State().find("more/data.mpq: No such file or directory"), std::string::npos) << State();
    // The copy comes before the first contact with the server. Nothing is mended before Retry, so
    // the same broken copy must not hold the game up for good.
    EXPECT_EQ(Requests(), "");
    Retry();
    ASSERT_TRUE(ReachesSecondScene());
}

TEST_F(MPQVersionThreads, WaitsForTheConsent) {
    // With no player to answer, the question for consent stays open.
    Start({}, nullptr);
    application_->Loop().Step(20ms);
    // Twenty frames over at least 100 ms give a request that comes too early the time to arrive.
    for (int i = 0; i < 20; ++i) {
        application_->Loop().Step(20ms);
        std::this_thread::sleep_for(5ms);
    }
    EXPECT_EQ(Requests(), "");
    sdk_->AcceptPrivacy();
    ASSERT_TRUE(ReachesSecondScene());
}

TEST_F(MPQVersionThreads, BrokenConfigurationsContactNobody) {
    for (const std::string text : {"", "{", "[1]", R"({"update_url":"x"})", R"({"gmt_url":null})",
                                   R"({"gmt_url":"","version":"1"})"}) {
        Configure(text);
        Start();
        ASSERT_TRUE(AsksForRetry()) << text;
        // Nothing follows the colon, as the check ended before it had a list to show.
        EXPECT_EQ(State(), "CHECK_VERSION : ") << text;
        EXPECT_EQ(Requests(), "") << text;
    }
}

TEST_F(MPQVersionThreads, TriesAgainAfterAnError) {
    const std::string archive = "/update/v1/mpq/android/data-001.mpq.z";
    // The answer breaks off, and the state names the file that failed.
    server_.SetAnswer(archive, {.CutAfter = 1000});
    Start();
    ASSERT_TRUE(AsksForRetry());
    EXPECT_EQ(State(), "DOWNLOAD_ZIPS : data-001.mpq.z");
    // An empty answer brings the real file back.
    server_.SetAnswer(archive, {});
    Retry();
    ASSERT_TRUE(ReachesSecondScene());
}

// A Wi-Fi that wants a login answers in the place of every server.
TEST_F(MPQVersionThreads, ShowsNoPagesOfOthers) {
    const std::string list = "/update/v1/mpq/android/update_version.txt";
    folder_.Write("server/login", "<html>\n<title>请登录</title>\n</html>");
    // The first two pages arrive as successful answers, so they fail only when they are read as a
    // list. None of their text may be shown.
    const std::string notAList = "CHECK_VERSION : Begin End ";
    const struct {
        HttpServer::Answer Page;
        std::string State;
        // A cause is cut to 200 characters: the 19 of "HTTP/1.1 511 <html>" and 181 of the 999
        // dots.
        std::string Cause;
    } cases[] = {
        {{.Redirect = server_.AddressOf("/login")}, notAList, ""},
        {{.Raw = "HTTP/1.1 200 OK\r\n\r\n"}, notAList, ""},
        {{.Raw = "HTTP/1.1 511 <html>" + std::string(999, '.') + "\r\n\r\n"},
         "CHECK_VERSION : ",
         "HTTP/1.1 511 <html>" + std::string(181, '.')},
    };
    for (const auto& test : cases) {
        server_.SetAnswer(list, test.Page);
        Start();
        ASSERT_TRUE(AsksForRetry());
        EXPECT_EQ(State(), test.State);
        EXPECT_EQ(TextOf("bytes"), test.Cause);
    }
    server_.SetAnswer(list, {});
    // The game of the last case is still waiting here, and now gets the real list.
    Retry();
    ASSERT_TRUE(ReachesSecondScene());
}

TEST_F(MPQVersionThreads, ReplacesWhatIsDamagedAndHasItsSize) {
    Start();
    ASSERT_TRUE(ReachesSecondScene());
    // One bit in what an archive holds, in its list of files, and in the list of all archives.
    const std::pair<const char*, const char*> cases[] = {
        {"data-002.mpq", "<servers/>"}, {"data-002.mpq", "serverlist"}, {".dir", "serverlist"}};
    for (const auto& [file, place] : cases) {
        const std::string path = "phone/" + std::string(kPlace) + file;
        const std::string whole = folder_.Read(path);
        std::string damaged = whole;
        // Flips the lowest bit, so '<' becomes '=' and the size stays the same. If the text is not
        // found, at() throws and the test fails instead of damaging nothing.
        damaged.at(damaged.find(place)) ^= 1;
        folder_.Write(path, damaged);
        Start();
        ASSERT_TRUE(AsksForRetry()) << place;
        EXPECT_EQ(TextOf("bytes"), std::string("file md5 not validate : ") + file);
        Retry();
        ASSERT_TRUE(ReachesSecondScene()) << place;
        EXPECT_EQ(serverList_, "<servers/>");
        // Comparing inside EXPECT_TRUE keeps a failure from printing the whole archives.
        EXPECT_TRUE(folder_.Read(path) == whole) << place;
    }
}

// Makes the drivers of the updaters for one test.
template <class Driver>
class Drivers : public Varnis::MPQ::MPQDriverFactory {
    // Tests only create the factory and hand it to nobody, so it counts for as long as it lives.
    // Where Retry needs the usual driver, its scope is closed first.
    std::unique_ptr<MPQDriver> CreateDriver() override { return std::make_unique<Driver>(); }
};

// The check after the download is too early for this.
TEST_F(MPQVersionThreads, ReplacesWhatTheDiskDamagesWhileItUnpacks) {
    class BadDisk : public MPQDriver {
        bool RunUnzipSingle(MPQUpdater& updater, const RemoteFileInfo& zip, const RemoteFileInfo& archive,
                            AtomicLong& process) override {
            const bool isUnpacked = MPQDriver::RunUnzipSingle(updater, zip, archive, process);
            // Overwrites the unpacked archive with as many bytes as it should have. Its size is
            // right and the step still reports success, so the damage shows only when the archive
            // is opened.
            if (archive.key == "data-001.mpq") std::ofstream(archive.file) << std::string(archive.size, 'x');
            return isUnpacked;
        }
    };
    {
        const Drivers<BadDisk> drivers;
        Start();
        ASSERT_TRUE(AsksForRetry());
        EXPECT_EQ(State(),
                  "Cannot Init MPQ file : " + (folder_ / "phone" / kPlace / "data-001.mpq").string());
    }
    Retry();
    ASSERT_TRUE(ReachesSecondScene());
}

// The list could be one that never ends.
TEST_F(MPQVersionThreads, GivesUpAVersionListThatIsTooLong) {
    // 17 << 20 is 17,825,792 bytes. The message below is about the HTTP body, so the text is
    // refused before it is read as a list.
    folder_.Write("server/update/v1/mpq/android/update_version.txt", std::string(17 << 20, 'x'));
    Start();
    ASSERT_TRUE(AsksForRetry());
    EXPECT_EQ(State(), "CHECK_VERSION : ");
    EXPECT_EQ(TextOf("bytes"), "The body of an HTTP response is too long.");
}

TEST_F(MPQVersionThreads, WaitsForSpace) {
    // Static, because a local class cannot use the ordinary variables of the function around it.
    // They are set again below for runs that repeat the test.
    static std::atomic<int> questions;
    static std::atomic<bool> hasSpace;
    questions = 0;
    hasSpace = false;
    class FullDisk : public MPQDriver {
        std::int64_t GetAvaliableSpace(const std::string&) override {
            ++questions;
            // Either 1,073,741,824 bytes or ten.
            return hasSpace ? 1 << 30 : 10;
        }
    };
    const Drivers<FullDisk> drivers;
    Start();
    const auto lacksSpace = [this] { return State() == "磁盘再腾出 1 MB，就能继续更新。"; };
    // Frames of no length let the work go on while the game's clock stands still, so the time
    // until the next question has not begun to run out.
    ASSERT_TRUE(Reaches(lacksSpace, 0ms));
    application_->Loop().Step(4s);
    // After four seconds of the game the disk has not been asked again. The frames of one second
    // that follow bring the second question.
    EXPECT_EQ(questions, 1);
    ASSERT_TRUE(Reaches([&] { return questions >= 2 && lacksSpace(); }, 1s));
    hasSpace = true;
    ASSERT_TRUE(Reaches([this] { return serverList_ == "<servers/>"; }, 1s));
}

TEST_F(MPQVersionThreads, OffersAWayOnWhenARunEndsSilently) {
    class GivesUp : public MPQDriver {
        bool RunDownloadSingle(const MPQUpdater&, const RemoteFileInfo&, std::int64_t, std::int64_t,
                               AtomicLong&) override {
            // Ends the download without an exception or a message, and the retry button must
            // appear all the same.
            return false;
        }
    };
    {
        const Drivers<GivesUp> drivers;
        Start();
        ASSERT_TRUE(AsksForRetry());
    }
    Retry();
    ASSERT_TRUE(ReachesSecondScene());
}

}  // namespace
}  // namespace Quen

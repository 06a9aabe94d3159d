#include <asio/ip/tcp.hpp>
#include <asio/write.hpp>
#include <csignal>
#include <fstream>
#include <sys/resource.h>

#include "framework/archive/MPQFileSystem.h"
#include "framework/archive/updater/UpdateInfo.h"
#include "framework/core/util/Clock.h"
#include "tests/framework/archive/Pack.h"
#include "tests/framework/archive/updater/Release.h"
#include "tests/framework/core/base/ErrorOf.h"

namespace Varnis::MPQ::Updater {
namespace {

using Status = MPQUpdater::Status;

class MPQUpdaterTest : public testing::Test {
protected:
    // The files that the player has saved: "a=content b=content ", sorted by name.
    std::string Saved() const {
        std::map<std::string, std::string> files;
        for (const auto& entry : std::filesystem::recursive_directory_iterator(release_.Save())) {
            const std::string name = entry.path().lexically_relative(release_.Save()).string();
            files[name] = entry.is_directory() ? "folder" : release_.folder.Read("save/" + name);
        }
        std::string text;
        for (const auto& [name, content] : files) text += name + "=" + content + " ";
        return text;
    }
    // Runs a new updater, as after a restart of the program.
    std::string Update() { return RunToEnd(*release_.NewUpdater()); }

    Release release_;
};

TEST_F(MPQUpdaterTest, BringsAReleaseOnceAndKeepsItCurrent) {
    const std::string old = Pack({{"/same", "old", 1}, {"/gone", "x", 1}, {"/bundled", "b", 1}});
    const std::string archive = Pack({{"/same", "new", 2}, {"/gone", "x", 2}, {"/ui/hat", "hat", 2}});
    release_.folder.Write("bundle/old.mpq", old);
    // Half a download, left by an earlier version of the app, which did not contain the archive.
    release_.folder.Write("save/old.mpq.z", "half");
    // Has the same length as the file of the new release.
    release_.folder.Write("bundle/notes 50%41 #1?.txt", "older");
    release_.Put(".dir", "/same\n/bundled\n/ui/hat\n");
    release_.PutArchive("old.mpq", old);
    release_.PutArchive("data/new.mpq", archive);
    release_.Put("notes 50%41 #1?.txt", "notes");
    release_.Put("empty", "");
    release_.Publish();

    const auto updater = release_.NewUpdater();
    EXPECT_EQ(RunToEnd(*updater), "VALIDATING DOWNLOADING VALIDATING UNZIP COMPLETE ");
    EXPECT_EQ(release_.Requests(), "/data/new.mpq.z /.dir /notes%2050%2541%20%231%3F.txt /empty");
    EXPECT_EQ(updater->CurrentStatus(), Status::Done);
    EXPECT_EQ(updater->CurrentDownloadBytes(), updater->TotalDownloadBytes());
    EXPECT_EQ(updater->CurrentUnzipBytes(), std::ssize(archive));
    EXPECT_EQ(updater->TotalUnzipBytes(), std::ssize(archive));
    EXPECT_EQ(Saved(), ".dir=/same\n/bundled\n/ui/hat\n data=folder data/new.mpq=" + archive +
                           " empty= notes 50%41 #1?.txt=notes ");

    MPQFileSystem files;
    files.Init(*updater);
    const auto read = [&](std::string_view key) {
        const auto data = files.GetData(key);
        return data ? std::string(data->begin(), data->end()) : "none";
    };
    EXPECT_EQ(read("/same"), "new");
    EXPECT_EQ(read("/bundled"), "b");
    EXPECT_EQ(read("/ui/hat"), "hat");
    EXPECT_EQ(read("/gone"), "none") << "the list of the save folder counts for all archives";

    updater->SaveVersion();
    EXPECT_EQ(release_.folder.Read("save/update_version.txt"), updater->VersionText());
    EXPECT_EQ(release_.folder.Names(), "/bundle/save/server");
    EXPECT_EQ(Update(), "VALIDATING VALIDATING VALIDATING COMPLETE ");
    EXPECT_EQ(release_.Requests(), "");

    std::filesystem::remove_all(release_.folder / "server");
    // Another release: one file has changed but kept its size, one has become a folder, and the others are
    // gone.
    release_.Put("notes 50%41 #1?.txt", "other");
    release_.Put("empty/file", "1");
    release_.Put("data", "2");
    release_.Publish();
    EXPECT_EQ(Update(), "VALIDATING VALIDATING DOWNLOADING VALIDATING COMPLETE ");
    std::filesystem::remove(release_.Save() + "/update_version.txt");
    EXPECT_EQ(Saved(), "data=2 empty=folder empty/file=1 notes 50%41 #1?.txt=other ");
}

// A run may be interrupted after any of its steps. The next run continues with the files that are there,
// unless there is a new release.
TEST_F(MPQUpdaterTest, GoesOnWhereARunWasInterrupted) {
    const std::string content[] = {std::string(1000, 'a'), std::string(1000, 'b')};
    struct Case {
        std::string_view Name;
        std::function<void(Release&)> Interrupt;
        std::string Same;
        std::string New;
    };
    const Case cases[] = {
        {"in a download",
         [](Release& release) {
             release.server.SetAnswer("/a", {.CutAfter = 400});
             EXPECT_NE(RunToEnd(*release.NewUpdater()).find("Can not download"), std::string::npos);
             release.server.SetAnswer("/a", {});
         },
         "/a 400-", "/b.mpq.z /a"},
        {"before the unpacking",
         [](Release& release) {
             const auto updater = release.NewUpdater();
             updater->DoNotUnzip = true;
             RunToEnd(*updater);
         },
         "", "/b.mpq.z /a"},
        {"in the unpacking",
         [](Release& release) {
             const auto updater = release.NewUpdater();
             updater->DoNotUnzip = true;
             RunToEnd(*updater);
             std::ofstream(release.Save() + ".journal", std::ios::app) << "cut off";
             release.folder.Write("save/b.mpq", "aaa");
         },
         "", "/b.mpq.z /a"},
        {"before the download of an archive was deleted",
         [](Release& release) {
             RunToEnd(*release.NewUpdater());
             std::filesystem::copy_file(release.folder / "server/b.mpq.z", release.folder / "save/b.mpq.z");
         },
         "", "/b.mpq.z /a"},
    };
    for (const Case& test : cases) {
        for (const bool isNew : {false, true}) {
            Release release;
            const auto publish = [&](const std::string& bytes) {
                release.PutArchive("b.mpq", bytes);
                release.Put("a", bytes);
                release.Publish();
            };
            // The saved list describes an older release.
            publish(std::string(1000, 'o'));
            const auto first = release.NewUpdater();
            RunToEnd(*first);
            first->SaveVersion();

            publish(content[0]);
            test.Interrupt(release);
            if (isNew) publish(content[1]);
            release.Requests();
            EXPECT_TRUE(RunToEnd(*release.NewUpdater()).ends_with("COMPLETE ")) << test.Name;
            EXPECT_EQ(release.Requests(), isNew ? test.New : test.Same) << test.Name;
            EXPECT_EQ(release.folder.Read("save/a"), content[isNew]) << test.Name;
            EXPECT_EQ(release.folder.Read("save/b.mpq"), content[isNew]) << test.Name;
            EXPECT_FALSE(std::filesystem::exists(release.folder / "save/b.mpq.z")) << test.Name;
        }
    }
}

TEST_F(MPQUpdaterTest, BeginsAFileAnewWhenTheServerKnowsNoRanges) {
    const std::string content = "12345678";
    release_.Put("a", content);
    release_.Publish();
    release_.folder.Write("save/a", "half");
    release_.server.SetAnswer("/a", {.Raw = "HTTP/1.1 200 OK\r\nContent-Length: 8\r\n\r\n" + content});
    const auto updater = release_.NewUpdater();
    EXPECT_TRUE(RunToEnd(*updater).ends_with("COMPLETE "));
    EXPECT_EQ(release_.Requests(), "/a 4-");
    EXPECT_EQ(Saved(), "a=12345678 ");
    EXPECT_EQ(updater->CurrentDownloadBytes(), 8);
}

TEST_F(MPQUpdaterTest, ChecksWhatAnInterruptedRunHasDownloaded) {
    release_.Put("a", "12345");
    release_.Publish();
    Update();
    release_.folder.Write("save/a", "1234x");
    EXPECT_EQ(Update(), "VALIDATING VALIDATING Code=TYPE_ERROR\nDOWNLOAD_OVER : \nfile md5 not validate : a");
    EXPECT_EQ(Saved(), "");
    EXPECT_TRUE(Update().ends_with("COMPLETE "));
    EXPECT_EQ(Saved(), "a=12345 ");

    // However many files are damaged, one more run repairs them all.
    for (int i = 0; i < 20; ++i) release_.Put(std::to_string(i), "good");
    release_.Publish();
    Update();
    for (int i = 0; i < 20; ++i) release_.folder.Write("save/" + std::to_string(i), "evil");
    EXPECT_TRUE(Update().ends_with("file md5 not validate : 0"));
    EXPECT_TRUE(Update().ends_with("COMPLETE "));
}

// Each problem is reported as a text. Once its cause is gone, the next run completes the update.
TEST_F(MPQUpdaterTest, TellsWhatIsWrongAndGoesOnLater) {
    using Answer = Http::HttpServer::Answer;
    const std::string content(3000, 'c');
    struct Case {
        std::string_view Path;
        Answer Bad;
        std::string_view Told;
    };
    const std::string head = "HTTP/1.1 200 OK\r\nContent-Length: 3000\r\n\r\n";
    const Case cases[] = {
        {"/update_version.txt",
         {.Raw = "HTTP/1.1 404 Not Found\r\nContent-Length: 2\r\n\r\nno"},
         "Code=TYPE_ERROR\nCHECK_VERSION : \nHTTP/1.1 404 Not Found"},
        {"/update_version.txt", {.CutAfter = 10}, "Code=TYPE_ERROR\nCHECK_VERSION : \n"},
        {"/update_version.txt", {.Raw = ""}, "Code=TYPE_ERROR\nCHECK_VERSION : \n"},
        {"/a", {.LengthError = 5}, "Code=TYPE_ERROR\nDOWNLOAD_ZIPS : a\nCan not download : "},
        {"/a", {.CutAfter = 1000}, "Code=TYPE_ERROR\nDOWNLOAD_ZIPS : a\nCan not download : "},
        {"/a", {.IsChunked = true}, "Code=TYPE_ERROR\nDOWNLOAD_ZIPS : a\nCan not download : "},
        {"/a",
         {.Raw = head + std::string(3000, 'x')},
         "Code=TYPE_ERROR\nDOWNLOAD_OVER : \nfile md5 not validate : a"},
    };
    release_.Put("a", content);
    release_.Publish();
    for (const Case& test : cases) {
        std::filesystem::remove_all(release_.Save());
        release_.server.SetAnswer(std::string(test.Path), test.Bad);
        const auto updater = release_.NewUpdater();
        EXPECT_NE(RunToEnd(*updater).find(test.Told), std::string::npos) << test.Told;
        EXPECT_EQ(updater->CurrentStatus(), Status::Error);
        EXPECT_NE(updater->CurrentErrorMessage().Str().find(test.Told), std::string::npos);
        EXPECT_FALSE(updater->IsDone());
        EXPECT_THROW(updater->SaveVersion(), InvalidOperationException);
        release_.server.SetAnswer(std::string(test.Path), {});
        // The same updater can be started again.
        EXPECT_TRUE(RunToEnd(*updater).ends_with("COMPLETE ")) << test.Told;
        EXPECT_EQ(Saved(), "a=" + content + " ") << test.Told;
    }
}

TEST_F(MPQUpdaterTest, SurvivesAFullDisk) {
    const std::string content = std::string(8'000'000, 'a') + std::string(2'000'000, 'b');
    release_.Put("a", content);
    release_.Publish();
    // Limits the length of files, as if the disk were full.
    rlimit usual;
    getrlimit(RLIMIT_FSIZE, &usual);
    const rlimit full{8'000'001, usual.rlim_max};
    std::signal(SIGXFSZ, SIG_IGN);
    setrlimit(RLIMIT_FSIZE, &full);
    const std::string events = Update();
    setrlimit(RLIMIT_FSIZE, &usual);
    EXPECT_NE(events.find("DOWNLOAD_ZIPS : a\nCan not download"), std::string::npos) << events;
    EXPECT_EQ(release_.folder.Read("save/a").size(), 8'000'001u);
    release_.Requests();
    EXPECT_TRUE(Update().ends_with("COMPLETE "));
    EXPECT_EQ(release_.Requests(), "/a 8000001-");
    EXPECT_TRUE(release_.folder.Read("save/a") == content);
}

// A driver whose functions the test can replace.
struct TestDriver : MPQDriver {
    struct Factory : MPQDriverFactory {
        std::unique_ptr<MPQDriver> CreateDriver() override {
            auto driver = std::make_unique<TestDriver>();
            Last = driver.get();
            return driver;
        }
        TestDriver* Last = nullptr;
    };

    std::int64_t GetAvaliableSpace(const std::string&) override { return Free; }
    bool RunUnzipSingle(MPQUpdater& updater, const RemoteFileInfo& zip_file, const RemoteFileInfo& mpq_file,
                        AtomicLong& process) override {
        if (BeforeUnzip) BeforeUnzip(updater);
        return MPQDriver::RunUnzipSingle(updater, zip_file, mpq_file, process);
    }

    std::int64_t Free = 1'000'000'000;
    std::function<void(MPQUpdater&)> BeforeUnzip;
};

TEST_F(MPQUpdaterTest, NeedsMoreSpaceThanTheNextFileTakes) {
    const TestDriver::Factory factory;
    release_.PutArchive("a.mpq", std::string(1000, 'a'));
    release_.Publish();
    const auto updater = release_.NewUpdater();
    factory.Last->Free = std::ssize(Compress(std::string(1000, 'a')));
    const std::string zip = std::to_string(factory.Last->Free);
    EXPECT_EQ(RunToEnd(*updater),
              "VALIDATING DOWNLOADING Code=TYPE_NOT_ENOUGH_SPACE\nSpace not available! \n free=" + zip +
                  " \n need=" + zip);
    EXPECT_EQ(updater->CurrentStatus(), Status::Downloading);
    EXPECT_TRUE(updater->CurrentErrorMessage().IsNull());
    ++factory.Last->Free;
    EXPECT_TRUE(RunToEnd(*updater).ends_with(
        "Space not available! \n free=" + std::to_string(factory.Last->Free) + " \n need=1000"));
    EXPECT_EQ(updater->CurrentStatus(), Status::Error);
    factory.Last->Free = 1001;
    EXPECT_EQ(RunToEnd(*updater), "VALIDATING VALIDATING UNZIP COMPLETE ");
}

TEST_F(MPQUpdaterTest, KeepsADownloadWhenItIsStoppedWhileUnpacking) {
    const TestDriver::Factory factory;
    release_.PutArchive("a.mpq", std::string(5'000'000, 'a'));
    release_.Publish();
    const auto updater = release_.NewUpdater();
    std::atomic<bool> isUnzipping = false;
    factory.Last->BeforeUnzip = [&](MPQUpdater& running) {
        isUnzipping = true;
        while (!running.IsDisposing()) std::this_thread::yield();
    };
    updater->Start();
    while (!isUnzipping) std::this_thread::yield();
    EXPECT_EQ(updater->CurrentUnzipFile(), "a.mpq.z");
    updater->Dispose();
    EXPECT_FALSE(updater->IsRunning() || updater->IsDone());
    EXPECT_EQ(updater->CurrentStatus(), Status::Unzipping);
    updater->Start();
    EXPECT_FALSE(updater->IsRunning());
    release_.Requests();
    EXPECT_TRUE(Update().ends_with("UNZIP COMPLETE "));
    EXPECT_EQ(release_.Requests(), "");
}

// Without the stop, the time limit would end the wait only after half a minute.
TEST_F(MPQUpdaterTest, StopsAtOnceWhileAServerIsSilent) {
    release_.Put("a", std::string(1000, 'a'));
    release_.Publish();
    asio::io_context context;
    asio::ip::tcp::acceptor acceptor(context, {asio::ip::address_v4::loopback(), 0});
    const std::string silent = "http://127.0.0.1:" + std::to_string(acceptor.local_endpoint().port()) + "/";
    const std::string head = "HTTP/1.1 200 OK\r\nContent-Length: 1000\r\n\r\n";
    for (const std::string& list : {silent, release_.ListUrl()}) {
        for (const std::string& sent : {std::string(), head, head + "a"}) {
            MPQUpdater updater({silent}, list, release_.Save(), release_.Bundle(), false);
            updater.Start();
            asio::ip::tcp::socket connection = acceptor.accept();
            asio::write(connection, asio::buffer(sent));
            std::this_thread::sleep_for(std::chrono::milliseconds(20));
            const auto start = std::chrono::steady_clock::now();
            updater.Dispose();
            EXPECT_LT(std::chrono::steady_clock::now() - start, std::chrono::seconds(10)) << list << sent;
            EXPECT_TRUE(updater.CurrentErrorMessage().IsNull()) << updater.CurrentErrorMessage().Str();
            std::filesystem::remove_all(release_.Save());
        }
    }
}

TEST_F(MPQUpdaterTest, StopsAtOnceWhileItChecksALargeFile) {
    constexpr std::int64_t kSize = 40'000'000'000;
    release_.folder.Write("bundle/large", "");
    std::filesystem::resize_file(release_.folder / "bundle/large", kSize);
    release_.AddLine("0123:" + std::to_string(kSize) + ":large");
    release_.Publish();
    const auto updater = release_.NewUpdater();
    updater->Start();
    while (updater->VersionText().empty()) std::this_thread::yield();
    std::this_thread::sleep_for(std::chrono::milliseconds(20));
    const auto start = std::chrono::steady_clock::now();
    updater->Dispose();
    EXPECT_LT(std::chrono::steady_clock::now() - start, std::chrono::seconds(10));
}

TEST_F(MPQUpdaterTest, SaysNothingMoreAfterAStop) {
    release_.Put("a", std::string(100'000, 'a'));
    release_.Publish();
    release_.server.SetAnswer("/a", {.BytesPerSecond = 10'000});
    MPQUpdater updater({release_.Url()}, release_.ListUrl(), release_.Save(), release_.Bundle(), false);
    std::string events;
    updater.OnEvent.Add([&](MPQUpdater&, const MPQUpdaterEvent& e) { events += e.Message.Str() + " "; });
    updater.Start();
    while (updater.CurrentDownloadBytes() == 0) std::this_thread::yield();
    updater.Dispose();
    updater.Update();
    EXPECT_EQ(events, "VALIDATING DOWNLOADING ");
    EXPECT_FALSE(updater.IsDone());
    EXPECT_EQ(updater.CurrentStatus(), Status::Downloading);
}

TEST_F(MPQUpdaterTest, EndsWithoutAnEventWhenADownloadCannotBeUnpacked) {
    release_.Put("a.mpq.z", "no zlib stream");
    release_.List("a.mpq", "archive");
    release_.Publish();
    const auto updater = release_.NewUpdater();
    EXPECT_EQ(RunToEnd(*updater), "VALIDATING DOWNLOADING VALIDATING UNZIP ");
    EXPECT_FALSE(updater->IsDone());
    // The download may be damaged, so it is not kept.
    EXPECT_FALSE(std::filesystem::exists(release_.folder / "save/a.mpq.z"));
    release_.PutArchive("a.mpq", "archive");
    release_.Publish();
    EXPECT_TRUE(RunToEnd(*updater).ends_with("COMPLETE "));
    EXPECT_EQ(Saved(), "a.mpq=archive ");
}

TEST_F(MPQUpdaterTest, TouchesNothingOutsideOfTheSaveFolder) {
    release_.folder.Write("mine", "mine");
    release_.folder.Write("save/update_version.txt", "old list");
    for (const std::string key :
         {"../mine", "x/../../mine", "..\\mine", "update_version.txt", "../save.journal"})
        release_.AddLine("0123:4:" + key);
    release_.Put("good", "good");
    release_.Publish();
    EXPECT_TRUE(Update().ends_with("COMPLETE "));
    EXPECT_EQ(release_.Requests(), "/good");
    EXPECT_EQ(release_.folder.Read("mine"), "mine");
    EXPECT_EQ(Saved(), "good=good update_version.txt=old list ");
}

TEST_F(MPQUpdaterTest, TakesOneFolderForBothPlaces) {
    release_.folder.Write("save/a", "12345");
    release_.folder.Write("save/more/b", "bundled");
    release_.Put("a", "12345");
    release_.Put("b", "bundled");
    release_.Publish();
    MPQUpdater same({release_.Url()}, release_.ListUrl(), release_.Save(), release_.Save() + "/", true);
    EXPECT_TRUE(RunToEnd(same).ends_with("COMPLETE "));
    EXPECT_EQ(release_.Requests(), "/b");
    EXPECT_EQ(Saved(), "a=12345 b=bundled ");
    // The second folder may also be a part of the save folder.
    release_.folder.Write("save/more/b", "bundled");
    MPQUpdater part({release_.Url()}, release_.ListUrl(), release_.Save(), release_.Save() + "/more", true);
    EXPECT_TRUE(RunToEnd(part).ends_with("COMPLETE "));
    EXPECT_EQ(Saved(), "a=12345 more=folder more/b=bundled ");
    EXPECT_EQ(part.GetAllFiles().back(), release_.Save() + "/more/b");
    // The same through a symbolic link.
    std::filesystem::create_directory_symlink(release_.Save() + "/more", release_.Bundle());
    EXPECT_TRUE(Update().ends_with("COMPLETE "));
    EXPECT_EQ(Saved(), "a=12345 more=folder more/b=bundled ");

    const std::string one = release_.Save();
    EXPECT_EQ(ErrorOf([&] { MPQUpdater({""}, "", one, one, true); }), "save root cannot be bundle root !!!");
    EXPECT_EQ(ErrorOf([&] { MPQUpdater({}, "", one, release_.Bundle(), true); }),
              "remote_version_prefix length is 0 !!!");
}

TEST_F(MPQUpdaterTest, FollowsItsSettings) {
    release_.PutArchive("a.mpq", "archive");
    release_.folder.Write("server/a.mpq", "archive");
    release_.Put("for others", "x");
    release_.Publish();
    release_.folder.Write("save/a.mpq.z", "z");
    const auto updater = release_.NewUpdater();
    updater->DoNotDownloadZip = true;
    // If several listeners are asked, the answer of the last one counts.
    updater->OnCheckVaild.Add([](const RemoteFileInfo&, bool& isValid) { isValid = false; });
    updater->OnCheckVaild.Add(
        [](const RemoteFileInfo& info, bool& isValid) { isValid = info.key != "for others"; });
    EXPECT_EQ(RunToEnd(*updater), "VALIDATING DOWNLOADING VALIDATING COMPLETE ");
    EXPECT_EQ(release_.Requests(), "/a.mpq");
    EXPECT_EQ(Saved(), "a.mpq=archive a.mpq.z=z ");
}

// A player may lack a file for good. If that made the program read whole archives, every start would be slow.
TEST_F(MPQUpdaterTest, ReadsNoWholeArchivesForOneThatAPlayerLacks) {
    const std::string archive = Pack({{"/0", std::string(4 << 20, 'x')}, {"/1", "1"}});
    release_.Put(".dir", "/0\n/1\n/elsewhere\n");
    release_.PutArchive("a.mpq", archive);
    release_.Publish();
    const auto updater = release_.NewUpdater();
    RunToEnd(*updater);
    const auto readBytes = [] {
        std::string name;
        std::int64_t count = 0;
        std::ifstream("/proc/self/io") >> name >> count;
        return count;
    };
    const std::int64_t before = readBytes();
    ASSERT_GT(before, std::ssize(archive));
    MPQFileSystem().Init(*updater);
    EXPECT_LT(readBytes() - before, std::ssize(archive) / 4);

    // One damaged bit gives the second file the name of the first one.
    std::string damaged = archive;
    damaged[damaged.find("/1") + 1] = '0';
    release_.folder.Write("save/a.mpq", damaged);
    EXPECT_EQ(ErrorOf([&] { MPQFileSystem().Init(*updater); }), "file md5 not validate : a.mpq");
}

TEST_F(MPQUpdaterTest, TriesAllServers) {
    // One server accepts connections but never answers, and one has other files.
    asio::io_context context;
    const asio::ip::tcp::acceptor silent(context, {asio::ip::address_v4::loopback(), 0});
    release_.folder.Write("other/a", "another length");
    const Http::HttpServer other({.Folder = release_.folder / "other"});
    release_.Put("a", "12345");
    release_.Publish();
    MPQUpdater updater({"http://127.0.0.1:" + std::to_string(silent.local_endpoint().port()) + "/",
                        other.AddressOf("/"), release_.Url()},
                       release_.ListUrl(), release_.Save(), release_.Bundle(), true);
    updater.DownloadTimeoutSEC = 1;
    EXPECT_TRUE(RunToEnd(updater).ends_with("COMPLETE "));
    EXPECT_EQ(Saved(), "a=12345 ");
}

TEST_F(MPQUpdaterTest, TellsBeforehandWhatIsMissing) {
    const std::string archive(10'000, 'a');
    release_.PutArchive("a.mpq", archive);
    release_.PutArchive("b.mpq", archive);
    release_.Put("c", "12345");
    release_.Put("d", "12345");
    release_.Publish();
    release_.folder.Write("save/a.mpq", archive);
    release_.folder.Write("bundle/b.mpq", archive);
    release_.folder.Write("save/c", "12");
    const auto zip = std::ssize(Compress(archive));
    const MPQUpdater::UpdateInfo info =
        MPQUpdater::CheckNeedUpdate(release_.ListUrl(), release_.Save(), release_.Bundle(), nullptr,
                                    [](const RemoteFileInfo& entry) { return entry.key != "d"; });
    EXPECT_EQ(info.TotalDownloadBytes, 2 * zip + 5);
    EXPECT_EQ(info.NeedDownload(), 3);
    EXPECT_TRUE(info.bundleFiles.ContainsKey("b.mpq"));

    EXPECT_THROW(MPQUpdater::CheckNeedUpdate(release_.ListUrl(), release_.Save()), IOException);
    release_.folder.Write("save/update_version.txt", info.VersionText);
    EXPECT_FALSE(MPQUpdater::CheckNeedUpdate(release_.ListUrl(), release_.Save()));
    release_.Publish();
    EXPECT_TRUE(MPQUpdater::CheckNeedUpdate(release_.ListUrl(), release_.Save()));
}

TEST_F(MPQUpdaterTest, DescribesItsProgress) {
    static std::int64_t now = 0;
    CUtils::SetTickClock([] { return now; });
    release_.Put("a", std::string(20'000, 'a'));
    release_.Publish();
    const auto updater = release_.NewUpdater();
    float percent = -1;
    std::string text;
    updater->GetTextInfo(percent, text);
    EXPECT_EQ(text, "NA");
    RunToEnd(*updater);
    updater->GetTextInfo(percent, text);
    EXPECT_EQ(text, "Done : Finish  \n");
    EXPECT_EQ(percent, 1);
    now = 999;
    updater->Update();
    EXPECT_EQ(updater->CurrentDownloadSpeed(), 0);
    now = 2000;
    updater->Update();
    EXPECT_EQ(updater->CurrentDownloadSpeed(), 10'000);

    // The file is no longer on the server.
    std::filesystem::remove(release_.folder / "server/a");
    std::filesystem::resize_file(release_.folder / "save/a", 5000);
    RunToEnd(*updater);
    updater->GetTextInfo(percent, text);
    EXPECT_TRUE(text.starts_with("Error : Code=TYPE_ERROR\nDOWNLOAD_ZIPS : a\nCan not download : ")) << text;
    EXPECT_EQ(percent, 0);
    CUtils::SetTickClock(nullptr);
}

TEST(MPQUpdaterThreads, OwnerReadsWhileTheRunWorks) {
    Release release;
    for (int i = 0; i < 20; ++i)
        release.PutArchive("a" + std::to_string(i) + ".mpq", std::string(100'000, 'a'));
    release.Publish();
    for (const bool isStopped : {true, false}) {
        const auto updater = release.NewUpdater();
        updater->OnCheckVaild.Add([](const RemoteFileInfo& info, bool& isValid) { isValid = info.size > 0; });
        std::string seen;
        updater->OnEvent.Add([&](MPQUpdater& sender, const MPQUpdaterEvent& e) {
            seen += e.ToString();
            if (e.EventType == MPQUpdaterEventType::TYPE_COMPLETE) {
                EXPECT_EQ(sender.GetAllFiles().size(), 20u);
                sender.SaveVersion();
            }
        });
        updater->Start();
        do {
            updater->Update();
            float percent = 0;
            std::string text;
            updater->GetTextInfo(percent, text);
            text += updater->CurrentDownloadFile().Str() + updater->CurrentUnzipFile().Str() +
                    updater->CurrentErrorMessage().Str() + updater->VersionText();
            if (isStopped && updater->CurrentDownloadBytes() > 0) updater->Dispose();
        } while (updater->IsRunning());
        updater->Update();
        EXPECT_EQ(seen.ends_with("COMPLETE"), !isStopped) << seen;
    }
}

}  // namespace
}  // namespace Varnis::MPQ::Updater

#include <algorithm>
#include <csignal>
#include <cstdlib>
#include <future>
#include <iomanip>
#include <map>
#include <mutex>
#include <random>
#include <sstream>
#include <unistd.h>

#include "framework/archive/ArchiveAssembly.h"
#include "framework/archive/MPQFileSystem.h"
#include "framework/archive/packer/Packer.h"
#include "framework/archive/updater/MPQUpdater.h"
#include "framework/core/await/Process.h"
#include "framework/core/log/LoggerFactory.h"
#include "framework/core/types/TypeRegistry.h"
#include "framework/core/util/MD5.h"
#include "framework/net/http/server/HttpServer.h"
#include "tests/framework/core/stream/TempFolder.h"

// Updates from one release to the next. The process that updates is killed again and again.

namespace Varnis::MPQ::Updater {
namespace {

namespace fs = std::filesystem;

// What the log contains when a run enters each of its phases.
constexpr const char* kPhases[] = {"检测上次下载的", "下载更新列表", "删除下载列表中没有的文件",
                                   "下载资源",       "开始下载",     "检测MD5",
                                   "解压资源",       "开始解压缩",   "= 完成 ="};

// ---- The process that is killed

// When the process is killed: Microseconds after the log reaches line number Line of phase number Phase, both
// counted from 0. Line -1 means never.
struct Death {
    int Phase;
    int Line;
    int Microseconds;
};

class DeadlyLogs : public Log::LoggerFactory {
public:
    explicit DeadlyLogs(const Death& death) : death_(death) {}

    Ref<Log::Logger> CreateLogger(const Value& owner) override { return MakeRef<Logger>(owner, death_); }

private:
    // Needs no lock, since only the updater's thread writes.
    struct Logger : Log::Logger {
        Logger(const Value& owner, Death& death) : Log::Logger(owner), death_(death) {}

        void PrintText(std::string_view text, Log::LoggerLevel) override {
            if (text.find(kPhases[death_.Phase]) != std::string_view::npos) hasBegun_ = true;
            if (!hasBegun_ || death_.Line-- != 0) return;
            std::thread([moment = death_.Microseconds] {
                std::this_thread::sleep_for(std::chrono::microseconds(moment));
                kill(getpid(), SIGKILL);
            }).detach();
        }

        Death& death_;
        bool hasBegun_ = false;
    };

    Death death_;
};

constexpr const char* kOrder = "KILLED_UPDATE";

void FollowOrder(const char* order) {
    std::string url, folder;
    Death death{};
    std::istringstream(order) >> url >> std::quoted(folder) >> death.Phase >> death.Line >>
        death.Microseconds;
    Log::LoggerFactory::SetFactory(MakeRef<DeadlyLogs>(death));
    ReflectionUtil::RegistAssembly(ArchiveAssembly());
    MPQUpdater updater({url}, url + std::string(VERSION_FILE), folder + "/save", folder + "/bundle", true);
    updater.Start();
    while (updater.IsRunning()) std::this_thread::sleep_for(std::chrono::milliseconds(1));
    ASSERT_TRUE(updater.IsDone()) << updater.CurrentErrorMessage().Str();
    MPQFileSystem().Init(updater);
    updater.SaveVersion();
}

// ---- The test

class KilledUpdates : public testing::Test {
protected:
    using Files = std::map<std::string, std::string>;

    // Changes some of the files and adds one. About half of the changed files keep their size.
    void Publish() {
        for (int i = 0; i < 60; ++i)
            if (i == release_ || Random(3) == 0) WriteFile(i, 20'000 + Random(2) * Random(1000));
        WriteFile(100 + release_, 20'000);
        // This file is so large that some processes are killed while they download it.
        WriteFile(200, 3'000'000);
        ++release_;
        Pack(folder_ / "data", folder_ / "server", 60'000);
    }

    // Runs an update in another process. Returns false if it was killed before its end.
    bool Update(const Death& death) {
        std::ostringstream order;
        order << server_.AddressOf("/") << ' ' << std::quoted(folder_.Path().string()) << ' ' << death.Phase
              << ' ' << death.Line << ' ' << death.Microseconds;
        setenv(kOrder, order.str().c_str(), 1);
        const testing::TestInfo& test = *testing::UnitTest::GetInstance()->current_test_info();
        std::promise<int> ended;
        // That process is not a test of its own, so it only prints failures.
        Process::Start({"/proc/self/exe", "--gtest_brief=1",
                        "--gtest_filter=" + std::string(test.test_suite_name()) + "." + test.name()})
            .OnExited([&](int exitCode) { ended.set_value(exitCode); });
        unsetenv(kOrder);
        const int exitCode = ended.get_future().get();
        EXPECT_TRUE(exitCode == 0 || exitCode == 128 + SIGKILL) << exitCode;
        CountDownloads();
        return exitCode == 0;
    }

    // The files of a folder with their MD5, without downloads that are still packed.
    Files FilesIn(const std::string& folder) const {
        Files files;
        for (const auto& file : fs::directory_iterator(folder_ / folder)) {
            const std::string name = file.path().filename().string();
            if (!name.ends_with(ZIP_EXT)) files[name] = CMD5::CalculateMD5(file);
        }
        return files;
    }

    // How many bytes of the newest release a player still has to download.
    std::int64_t NewBytes() const {
        std::map<std::string, std::string, std::less<>> saved;
        TryForEachVersionTextEntrys(
            folder_.Read("save/update_version.txt"),
            [&](auto key, auto md5, auto, const Text&) { saved[std::string(key)] = md5; });
        std::int64_t bytes = 0;
        TryForEachVersionTextEntrys(folder_.Read("server/update_version.txt"),
                                    [&](std::string_view key, auto md5, std::int64_t size, const Text&) {
                                        if (!key.ends_with(MPQ_EXT) && saved[std::string(key)] != md5)
                                            bytes += size;
                                    });
        return bytes;
    }
    std::int64_t TakeReceivedBytes() { return std::exchange(receivedBytes_, 0); }

    int Random(int end) { return std::uniform_int_distribution(0, end - 1)(random_); }

    const TempFolder folder_;

private:
    struct Download {
        std::string Key;
        std::int64_t Begin;
    };

    void WriteFile(int number, int size) {
        std::string content(static_cast<std::size_t>(size), '\0');
        for (char& byte : content) byte = static_cast<char>(Random(16));
        folder_.Write("data/" + std::to_string(number), content);
    }

    std::int64_t SavedLength(const std::string& key) const {
        std::error_code error;
        const std::uintmax_t length = fs::file_size(folder_ / "save" / key, error);
        return error ? 0 : static_cast<std::int64_t>(length);
    }

    // Runs on the server's thread.
    void Note(const Http::HttpServer::Request& request) {
        const std::string key(request.Target().substr(1));
        if (key == VERSION_FILE) return;
        std::int64_t begin = 0;
        const std::size_t range = request.Head.find("bytes=");
        if (range != std::string::npos) begin = std::atoll(&request.Head[range + 6]);
        EXPECT_EQ(begin, SavedLength(key)) << key;
        const std::scoped_lock lock(lock_);
        downloads_.push_back({key, begin});
    }

    // Adds up the received bytes. Only the last download of a process may be cut off. The server may report
    // it only when the next process runs, which then continues the same file.
    void CountDownloads() {
        const std::scoped_lock lock(lock_);
        for (auto download = downloads_.begin(); download != downloads_.end(); ++download) {
            const auto next = std::find_if(download + 1, downloads_.end(),
                                           [&](const Download& other) { return other.Key == download->Key; });
            std::int64_t end = static_cast<std::int64_t>(fs::file_size(folder_ / "server" / download->Key));
            if (next != downloads_.end()) {
                end = next->Begin;
            } else if (download + 1 == downloads_.end() && fs::exists(folder_ / "save" / download->Key)) {
                end = SavedLength(download->Key);
            }
            receivedBytes_ += end - download->Begin;
        }
        downloads_.clear();
    }

    std::mt19937 random_{1};
    int release_ = 0;
    std::mutex lock_;
    std::vector<Download> downloads_;  // guarded by lock_
    std::int64_t receivedBytes_ = 0;
    Http::HttpServer server_{
        {.Folder = folder_ / "server", .OnRequest = [this](const auto& request) { Note(request); }}};
};

TEST_F(KilledUpdates, LoseNothing) {
    if (const char* const order = std::getenv(kOrder)) return FollowOrder(order);
    constexpr int kNever = -1;
    for (int round = 0; round < 4; ++round) {
        Publish();
        const std::int64_t newBytes = NewBytes();
        for (int phase = 0; phase < std::ssize(kPhases); ++phase) {
            const bool isLast = phase + 1 == std::ssize(kPhases);
            Update({phase, isLast ? 0 : Random(10), Random(20'000)});
            // In every other round a new release appears before the update to the last one is complete.
            if (round % 2 == 1 && phase == 2 * round + 1) Publish();
        }
        ASSERT_TRUE(Update({0, kNever, 0}));
        EXPECT_EQ(FilesIn("save"), FilesIn("server"));
        EXPECT_EQ(folder_.Names(), "/data/save/server");
        const std::int64_t receivedBytes = TakeReceivedBytes();
        if (round % 2 == 0) EXPECT_EQ(receivedBytes, newBytes) << "no byte is sent twice";
    }
}

}  // namespace
}  // namespace Varnis::MPQ::Updater

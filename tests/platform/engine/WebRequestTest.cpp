#include <chrono>
#include <filesystem>
#include <fstream>
#include <functional>
#include <gtest/gtest.h>
#include <sys/stat.h>
#include <thread>

#include "platform/engine/FrameLoop.h"
#include "platform/engine/RoutineOwner.h"
#include "platform/engine/WebRequest.h"

namespace Engine {
namespace {

using namespace std::chrono_literals;

class WebRequestThreads : public testing::Test {
protected:
    WebRequestThreads() {
        std::string pattern = (std::filesystem::temp_directory_path() / "request XXXXXX").string();
        folder = ::mkdtemp(pattern.data());
    }
    ~WebRequestThreads() override { std::filesystem::remove_all(folder); }

    std::string Write(const std::string& name, const std::string& content) const {
        const std::string path = folder / name;
        std::ofstream(path, std::ios::binary) << content;
        return path;
    }

    void StepUntil(const std::function<bool()>& done) {
        while (!done()) {
            loop.Step(1ms);
            std::this_thread::sleep_for(1ms);
        }
    }

    std::filesystem::path folder;
    FrameLoop loop;
};

TEST_F(WebRequestThreads, ReadsLocalFiles) {
    const std::string content = std::string("\0\xff\r\n", 4) + std::string(100'000, 'x');
    const std::string path = Write("100%41 \u00e4.bin", content);
    const struct {
        std::string address;
        int code;
        std::string body;
    } cases[] = {
        {path, 200, content},
        {"file://" + folder.string() + "/100%2541%20%C3%A4.bin", 200, content},
        {"file://" + Write("plain %", "text"), 200, "text"},
        {Write("empty", ""), 200, ""},
        {path + ".missing", 404, ""},
        {folder, 404, ""},
    };
    for (const auto& test : cases) {
        const auto request = WebRequest::Get(loop, test.address);
        EXPECT_EQ(request->ResponseCode(), 0);
        StepUntil([&] { return request->IsDone(); });
        EXPECT_EQ(request->ResponseCode(), test.code) << test.address;
        EXPECT_EQ(request->Text(), test.body) << test.address;
        EXPECT_EQ(request->HasBody(), !test.body.empty()) << test.address;
        EXPECT_TRUE(std::equal(request->Bytes().begin(), request->Bytes().end(), test.body.begin(),
                               test.body.end(),
                               [](std::uint8_t a, char b) { return a == static_cast<std::uint8_t>(b); }));
    }
}

TEST_F(WebRequestThreads, FramesRunOnWhileAFileIsRead) {
    // Reading a pipe takes until somebody has written to it.
    const std::string pipe = folder / "pipe";
    ASSERT_EQ(::mkfifo(pipe.c_str(), 0600), 0);
    std::vector<std::string> log;
    Subscription subscription;
    RoutineOwner owner(loop);
    const auto read = [&](std::shared_ptr<WebRequest> request) -> StepRoutine {
        subscription = request->OnCompleted([&, &text = request->Text()] {
            log.push_back("completed " + text + (loop.MainThread()->IsCurrent() ? "" : " elsewhere"));
        });
        co_yield request;
        log.push_back("read " + request->Text());
        const Subscription late = request->OnCompleted([&] { log.push_back("late"); });
    };
    owner.Start(read(WebRequest::Get(loop, pipe)));
    for (int i = 0; i < 10; ++i) loop.Step(1ms);
    EXPECT_TRUE(log.empty());
    std::ofstream(pipe) << "text";
    StepUntil([&] { return !log.empty(); });
    EXPECT_EQ(log, (std::vector<std::string>{"completed text", "read text", "late"}));
}

TEST_F(WebRequestThreads, CompletesThoughNobodyKeepsIt) {
    bool completed = false;
    const Subscription subscription =
        WebRequest::Get(loop, Write("file", "text"))->OnCompleted([&] { completed = true; });
    StepUntil([&] { return completed; });
}

TEST_F(WebRequestThreads, TheLoopMayEndFirst) {
    const std::string path = Write("file", "text");
    std::shared_ptr<WebRequest> kept;
    {
        FrameLoop shortLived;
        kept = WebRequest::Get(shortLived, path);
        WebRequest::Get(shortLived, path);
    }
    EXPECT_FALSE(kept->IsDone());
}

}  // namespace
}  // namespace Engine

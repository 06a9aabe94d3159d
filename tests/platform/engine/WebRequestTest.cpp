/*
 * Checks requests that read files, packaged data and web pages without holding up the frames. The
 * work goes on while no frame runs, so most tests simply sleep until IsDone; listeners and waiting
 * routines, in contrast, are called by the loop and need its steps. The application is given a
 * WebClient that answers from memory, so no test touches a network. Real files lie in a temporary
 * folder.
 */
#include <algorithm>
#include <chrono>
#include <fstream>
#include <gtest/gtest.h>
#include <map>
#include <sys/stat.h>
#include <thread>

#include "platform/engine/Application.h"
#include "platform/engine/RoutineOwner.h"
#include "platform/engine/WebRequest.h"
#include "tests/framework/core/stream/TempFolder.h"

namespace Engine {
namespace {

using namespace std::chrono_literals;

// A web that answers a few addresses. Requests for others fail.
class WebClient final : public IWebClient {
public:
    // Hands the body to receive piece by piece and returns the status code; an exception means
    // that there was no answer at all. The bytes are valid only during the call, as one caller
    // below passes a temporary string.
    int Get(const std::string& address, const Receiver& receive) override {
        const auto send = [&](std::string_view text) {
            receive({reinterpret_cast<const std::uint8_t*>(text.data()), text.size()});
        };
        // Has no end of its own: only an exception out of receive leaves this loop, which is how a
        // request that was given up gets free.
        if (address == "http://host/endless") {
            while (true) send("more");
        }
        if (address == "http://host/too long") {
            while (true) send(std::string(1 << 20, 'x'));
        }
        // Both addresses send the same body in two pieces, so the tests also see that the pieces
        // are joined and that an error page keeps its text.
        if (address != "https://host/page" && address != "http://host/error") {
            throw std::runtime_error("no answer");
        }
        send("first ");
        send("second");
        return address == "http://host/error" ? 500 : 203;
    }
};

class WebRequestThreads : public testing::Test {
protected:
    std::string Write(const std::string& name, const std::string& content) const {
        const std::string path = folder / name;
        std::ofstream(path, std::ios::binary) << content;
        return path;
    }

    // Waits without running frames.
    static void AwaitDone(const WebRequest& request) {
        while (!request.IsDone()) std::this_thread::sleep_for(1ms);
    }

    // Declared before the application and so removed after it, when no request can still be
    // reading from it.
    TempFolder folder;
    Application application{{.webClient = std::make_shared<WebClient>()}};
    FrameLoop& loop = application.Loop();
};

TEST_F(WebRequestThreads, FetchesFilesAndPages) {
    // The length is given because the leading zero would otherwise end the string. Zero, 0xff and
    // the line break show whether bytes pass unchanged.
    const std::string content = std::string("\0\xff\r\n", 4) + std::string(100'000, 'x');
    const std::string path = Write("100%41 \u00e4.bin", content);
    // Decoded once, %25 becomes a percent sign and the name is again 100%41 with its space and
    // umlaut. Decoding twice, or decoding the plain path, would turn %41 into A and miss the file.
    const std::string escaped = "file://" + folder.Path().string() + "/100%2541%20%C3%A4.bin";
    // Code 0 stands for no answer, and a file that cannot be read gives 404. An answer that grows
    // too long loses what had already arrived, while the page with code 500 keeps its body beside
    // the error. A lone percent sign in a file address is taken as it stands.
    const struct {
        std::string address;
        int code;
        std::string body;
        std::string error;
    } cases[] = {
        {path, 200, content, ""},
        {escaped, 200, content, ""},
        {"jar:" + escaped, 200, content, ""},
        {"file://" + Write("plain %", "text"), 200, "text", ""},
        {Write("empty", ""), 200, "", ""},
        {path + ".missing", 404, "", path + ".missing: No such file or directory"},
        {folder.Path(), 404, "", folder.Path().string() + ": Is a directory"},
        {"https://host/page", 203, "first second", ""},
        {"http://host/error", 500, "first second", "The server answered 500"},
        {"http://host/nothing", 0, "", "no answer"},
        {"http://host/too long", 0, "", "The answer is too long"},
    };
    for (const auto& test : cases) {
        const auto request = WebRequest::Get(test.address);
        AwaitDone(*request);
        EXPECT_EQ(request->ResponseCode(), test.code) << test.address;
        EXPECT_EQ(request->Text(), test.body) << test.address;
        // An empty file is a success without a body.
        EXPECT_EQ(request->HasBody(), !test.body.empty()) << test.address;
        EXPECT_EQ(request->Error(), test.error);
        EXPECT_EQ(std::string(request->Bytes().begin(), request->Bytes().end()), test.body);
        request->Release();
        EXPECT_FALSE(request->HasBody());
    }
}

TEST_F(WebRequestThreads, DownloadsIntoAFileThatAppearsWhenItIsWhole) {
    const std::filesystem::path file = folder / "copy";
    // An empty source and an answer with an error code leave no file behind, just like a missing
    // source.
    const struct {
        std::string address;
        bool isDownloaded;
    } cases[] = {
        {Write("large", std::string(1'000'000, 'x')), true},
        {Write("empty", ""), false},
        {"http://host/error", false},
        {folder / "missing", false},
    };
    for (const auto& test : cases) {
        const auto request = WebRequest::Download(test.address, file);
        AwaitDone(*request);
        // The content goes to the file and is not held in memory as well.
        EXPECT_FALSE(request->HasBody());
        EXPECT_EQ(std::filesystem::exists(file), test.isDownloaded) << test.address << request->Error();
        if (test.isDownloaded) EXPECT_EQ(std::filesystem::file_size(file), 1'000'000);
        // The next row needs a clean start, or this file would pass for its result. Where nothing
        // was downloaded, remove finds nothing and does not throw.
        std::filesystem::remove(file);
        // Neither success nor failure may leave the partial file.
        EXPECT_FALSE(std::filesystem::exists(folder / "copy.part"));
    }
    // The file exists, but the copy cannot be written.
    const auto nowhere = WebRequest::Download(folder / "large", folder / "no folder" / "copy");
    AwaitDone(*nowhere);
    // The code tells of the source, which was read; the failure to write shows in Error alone.
    EXPECT_EQ(nowhere->ResponseCode(), 200);
    EXPECT_NE(nowhere->Error(), "");
}

TEST_F(WebRequestThreads, ReadsPictures) {
    const std::vector<std::uint8_t> png = Texture::Create(3, 2)->ToPng();
    const std::string file(png.begin(), png.end());
    // The 50 bytes reach past the signature and header of a PNG, 8 + 25 = 33 bytes, so the size is
    // known but the pixels are incomplete.
    for (const auto& [text, isPicture] :
         {std::pair(file, true), {file.substr(0, 50), false}, {"text", false}, {"", false}}) {
        const auto request = WebRequest::GetPicture(Write("picture", text));
        AwaitDone(*request);
        const auto texture = request->Texture();
        ASSERT_EQ(texture != nullptr, isPicture);
        // One number checks both sides: 3 * 10 + 2 = 32, while swapped sides would give 23.
        if (isPicture) EXPECT_EQ(texture->Width() * 10 + texture->Height(), 32);
    }
}

TEST_F(WebRequestThreads, FramesRunOnWhileAFileIsRead) {
    // Reading a pipe blocks until somebody has written to it.
    const std::string pipe = folder / "pipe";
    ASSERT_EQ(::mkfifo(pipe.c_str(), 0600), 0);
    std::vector<std::string> log;
    Varnis::Subscription subscription;
    RoutineOwner owner(loop);
    // The coroutine reaches log and subscription through this lambda object, so the lambda has to
    // outlive the routine.
    const auto read = [&](std::shared_ptr<WebRequest> request) -> StepRoutine {
        // The listener holds a plain pointer, so it does not share in owning the request that
        // calls it.
        subscription = request->OnCompleted([&, done = request.get()] {
            log.push_back("completed " + done->Text() + (loop.MainThread()->IsCurrent() ? "" : " elsewhere"));
        });
        co_yield request;
        log.push_back("read " + request->Text());
        // The request is done by now, and this subscription goes with the routine right after this
        // line, so the listener has to be called within OnCompleted.
        const Varnis::Subscription late = request->OnCompleted([&] { log.push_back("late"); });
    };
    owner.Start(read(WebRequest::Get(pipe)));
    for (int i = 0; i < 10; ++i) loop.Step(1ms);
    EXPECT_TRUE(log.empty());
    // The temporary stream closes at the end of this statement, which gives the reader its end of
    // file.
    std::ofstream(pipe) << "text";
    while (log.size() < 3) loop.Step(1ms);
    // The reading may end between the calls of the listener and of the routine, so their order is not fixed.
    std::ranges::sort(log);
    EXPECT_EQ(log, (std::vector<std::string>{"completed text", "late", "read text"}));
}

TEST_F(WebRequestThreads, CompletesThoughNobodyKeepsIt) {
    bool completed = false;
    // The pointer to the request is gone after this statement, and the subscription does not stand
    // in for it: the work in progress has to keep the request alive until the listener was called.
    const Varnis::Subscription subscription =
        WebRequest::Get(Write("file", "text"))->OnCompleted([&] { completed = true; });
    while (!completed) loop.Step(1ms);
}

TEST_F(WebRequestThreads, CanBeGivenUp) {
    const auto request = WebRequest::Get("http://host/endless");
    // Comes while the answer is still arriving, so here it ends the request and does not merely
    // drop the body.
    request->Release();
    AwaitDone(*request);
    EXPECT_EQ(request->Error(), "The request was given up");
}

TEST(WebRequestEndThreads, TheApplicationMayEndFirst) {
    std::shared_ptr<WebRequest> kept;
    bool completed = false;
    Varnis::Subscription subscription;
    {
        const Application application({.webClient = std::make_shared<WebClient>()});
        kept = WebRequest::Get("http://host/endless");
        // The listener must not be called once the application is gone, though both the request
        // and the subscription outlive it.
        subscription = kept->OnCompleted([&] { completed = true; });
    }
    // Only the end of the application can stop this request.
    while (!kept->IsDone()) std::this_thread::sleep_for(1ms);
    EXPECT_FALSE(completed);
}

TEST(WebRequestEndThreads, OnAndroidOnlyRequestsReadPackagedFiles) {
    const TempFolder folder;
    std::ofstream(folder / "list.txt") << "text";
    const Application application({.platform = Platform::Android, .packagedData = folder.Path()});
    const std::string path = application.PackagedDataPath() + "/list.txt";
    // On Android the path is no real file, so code that opens it directly finds nothing, although
    // the folder behind it exists here.
    EXPECT_FALSE(std::filesystem::exists(path));
    // The same file has to be found by its plain path and by the jar address.
    for (const std::string& address : {path, "jar:file://" + path}) {
        const auto request = WebRequest::Get(address);
        while (!request->IsDone()) std::this_thread::sleep_for(1ms);
        EXPECT_EQ(request->Text(), "text");
    }
}

}  // namespace
}  // namespace Engine

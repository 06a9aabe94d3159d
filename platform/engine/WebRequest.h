#pragma once

#include <atomic>
#include <cstdint>
#include <filesystem>
#include <memory>
#include <span>
#include <string>

#include "platform/engine/AsyncOperation.h"
#include "platform/engine/IWebClient.h"
#include "platform/engine/Waiter.h"
#include "platform/engine/assets/Texture.h"

namespace Engine {

// Fetches what an address names, on a thread of its own. It is done as soon as the whole answer is there,
// also while the main thread does nothing but ask. Whether or not somebody keeps the object, its listeners
// hear of it in the next update; when the application ends before, they never do.
//
// An address is an absolute path, or begins with "file://" or "jar:file://" and may then hold escapes such as
// "%20", or begins with "http://" or "https://". More than 64 MiB of the web come only as a download.
class WebRequest final : public AsyncOperation, private Waiter {
public:
    static std::shared_ptr<WebRequest> Get(std::string address);
    // The same for a picture, which that thread makes of the body.
    static std::shared_ptr<WebRequest> GetPicture(std::string address);
    // The body goes straight into `file`, which appears when it is whole. An empty body makes no file.
    static std::shared_ptr<WebRequest> Download(std::string address, std::filesystem::path file);

    bool IsDone() const noexcept override { return fetch_->isDone.load(std::memory_order_acquire); }

    // What follows is empty until the request is done.

    // That of the web server, 0 when there was no whole answer. 200 when there is such a file, also if its
    // content could not be kept, and 404 when there is none.
    int ResponseCode() const noexcept { return Answer().code; }
    // Why the request failed. Empty when it did not.
    const std::string& Error() const noexcept { return Answer().error; }

    // False for an empty body, and for one that went into a file.
    bool HasBody() const noexcept { return !Answer().body.empty(); }
    // The body as it came, taken as UTF-8 text.
    const std::string& Text() const noexcept { return Answer().body; }
    std::span<const std::uint8_t> Bytes() const noexcept;
    // Only of GetPicture. Null when the request failed or the body is no picture.
    const std::shared_ptr<Engine::Texture>& Texture() const noexcept { return Answer().picture; }

    // Frees the body and the picture. A request that is not done yet fails instead.
    void Release();

private:
    struct Response {
        int code = 0;
        std::string error;
        std::string body;
        std::shared_ptr<Engine::Texture> picture;
    };
    enum class Kind { Bytes, Picture };
    // Shared with the thread, which writes the response and then says that it is done.
    struct Fetch {
        std::atomic<bool> isDone = false;
        std::atomic<bool> isCancelled = false;
        Response response;

        void Run(IWebClient* webClient, const std::string& address, Kind kind,
                 const std::filesystem::path& file);
    };

    using AsyncOperation::AsyncOperation;
    static std::shared_ptr<WebRequest> Start(std::string address, Kind kind, std::filesystem::path file);

    const Response& Answer() const noexcept;

    void OnWaitEnded(std::exception_ptr) override { Complete(); }
    void OnWaitAbandoned() noexcept override { fetch_->isCancelled = true; }

    const std::shared_ptr<Fetch> fetch_ = std::make_shared<Fetch>();
};

}  // namespace Engine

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

// Reads a file or sends a web request, on a thread of its own. IsDone() becomes true as soon as the whole
// answer is there, also while no frame runs. Listeners are called in the next update, even when the object is
// no longer referenced, but not when the application ends before.
//
// An address is an absolute path; or begins with "file://" or "jar:file://", and may then contain escapes
// such as "%20"; or begins with "http://" or "https://". Answers from the web of more than 64 MiB fail,
// except for downloads.
class WebRequest final : public AsyncOperation, private Waiter {
public:
    static std::shared_ptr<WebRequest> Get(std::string address);
    // For a picture, which is decoded on the request's thread.
    static std::shared_ptr<WebRequest> GetPicture(std::string address);
    // Writes the body to `file`, which appears when it is complete. An empty body makes no file.
    static std::shared_ptr<WebRequest> Download(std::string address, std::filesystem::path file);

    bool IsDone() const noexcept override { return fetch_->isDone.load(std::memory_order_acquire); }

    // All answers below are empty until the request is done.

    // The code of the web server, 0 without a complete answer. For files: 200 when the file exists, also if
    // the request failed later, and 404 when it does not.
    int ResponseCode() const noexcept { return Answer().code; }
    // Why the request failed. Empty after a success.
    const std::string& Error() const noexcept { return Answer().error; }

    // False for an empty body, and for one that went into a file.
    bool HasBody() const noexcept { return !Answer().body.empty(); }
    // The body without any conversion. It should be UTF-8.
    const std::string& Text() const noexcept { return Answer().body; }
    std::span<const std::uint8_t> Bytes() const noexcept;
    // For GetPicture only. Null when the request failed or the body is no picture.
    const std::shared_ptr<Engine::Texture>& Texture() const noexcept { return Answer().picture; }

    // Frees the body and the picture. Cancels a request that is not done yet.
    void Release();

private:
    struct Response {
        int code = 0;
        std::string error;
        std::string body;
        std::shared_ptr<Engine::Texture> picture;
    };
    enum class Kind { Bytes, Picture };
    // Shared with the request's thread, which writes `response` and then sets `isDone`.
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

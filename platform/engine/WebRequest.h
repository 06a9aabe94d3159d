#pragma once

#include <cstdint>
#include <future>
#include <memory>
#include <span>
#include <string>

#include "platform/engine/AsyncOperation.h"
#include "platform/engine/Waiter.h"

namespace Engine {

// Fetches what an address names, on a thread of its own. It completes on the main thread, whether or not
// somebody keeps the object; when the loop ends before, it never does.
class WebRequest final : public AsyncOperation, private Waiter {
public:
    // `address` is a local path, or begins with "file://" and may then hold escapes such as "%20".
    static std::shared_ptr<WebRequest> Get(FrameLoop& loop, std::string address);

    // 200 when the file was read, 404 when it could not be; 0 until the request is done.
    int ResponseCode() const noexcept { return response_.code; }
    // False also for an empty file.
    bool HasBody() const noexcept { return !response_.body.empty(); }
    // The body as it came, taken as UTF-8 text.
    const std::string& Text() const noexcept { return response_.body; }
    std::span<const std::uint8_t> Bytes() const noexcept;

private:
    struct Response {
        int code = 0;
        std::string body;
    };

    WebRequest(const FrameLoop& loop, std::string address);
    static Response Read(const std::string& address);

    void OnWaitEnded(std::exception_ptr error) override;
    void OnWaitAbandoned() noexcept override {}

    std::future<Response> reading_;
    Response response_;
};

}  // namespace Engine

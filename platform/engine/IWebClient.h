#pragma once

#include <cstdint>
#include <functional>
#include <span>
#include <string>
#include <string_view>

namespace Engine {

// Whether the address begins with "http://" or "https://".
inline bool IsOfTheWeb(std::string_view address) {
    return address.starts_with("http://") || address.starts_with("https://");
}

// Sends the web requests of the application. Called on several threads at once, which may outlive the
// application.
class IWebClient {
public:
    using Receiver = std::function<void(std::span<const std::uint8_t> part)>;

    virtual ~IWebClient() = default;

    // Passes the body to `receive` part by part, also that of an error page, and returns the response code.
    // Throws a std::exception when the answer is not complete. When `receive` throws, the request ends with
    // that error.
    virtual int Get(const std::string& address, const Receiver& receive) = 0;
};

}  // namespace Engine

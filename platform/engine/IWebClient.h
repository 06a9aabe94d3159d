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

// Fetches what addresses of the web name, for the web requests of the application. Called on threads of their
// own, several at once, which may outlive the application.
class IWebClient {
public:
    using Receiver = std::function<void(std::span<const std::uint8_t> part)>;

    virtual ~IWebClient() = default;

    // Hands the body to `receive` as it comes in, also that of an error page, and returns the response code.
    // What prevents a whole answer is thrown as a std::exception, as is what `receive` throws: nobody wants
    // the rest.
    virtual int Get(const std::string& address, const Receiver& receive) = 0;
};

}  // namespace Engine

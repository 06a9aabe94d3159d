#pragma once

#include <exception>
#include <string>
#include <utility>

#include "framework/core/base/Exceptions.h"

namespace Varnis::WireClient {

// Why a request has no response, or why connecting has failed.
class WireException : public Exception {
public:
    explicit WireException(std::string message, std::exception_ptr inner = nullptr, bool timeout = false)
        : Exception(WithoutStack(), std::move(message), std::move(inner)), timeout_(timeout) {}

    // True if the server has not answered a request in time. The server may still have received it.
    bool Timeout() const noexcept { return timeout_; }

private:
    bool timeout_;
};

}  // namespace Varnis::WireClient

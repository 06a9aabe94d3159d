#pragma once

#include <exception>
#include <string>
#include <utility>

#include "framework/core/base/Exceptions.h"

namespace Varnis::WireClient {

// Why a request has no answer, or a connection did not come about.
class WireException : public Exception {
public:
    explicit WireException(std::string message, std::exception_ptr inner = nullptr, bool timeout = false)
        : Exception(WithoutStack(), std::move(message), std::move(inner)), timeout_(timeout) {}

    // The server has not answered a request in time. It may have got it all the same.
    bool Timeout() const noexcept { return timeout_; }

private:
    bool timeout_;
};

}  // namespace Varnis::WireClient

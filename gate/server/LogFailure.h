#pragma once

#include <exception>

namespace Gate::Server {

// For what fails where nobody waits for it.
void LogFailure(const std::exception_ptr& error);

}  // namespace Gate::Server

#pragma once

#include <exception>

namespace Gate::Server {

// Logs an error of a service that has no caller to tell it to.
void LogFailure(const std::exception_ptr& error);

}  // namespace Gate::Server

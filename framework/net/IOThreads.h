#pragma once

#include <asio/io_context.hpp>

namespace Varnis::Net {

// A context in which the completions of a connection run. There are a few such contexts, each with one thread
// that never ends, and every call returns the next one. Completions in the same context run one after the
// other. An error that leaves a completion goes to the process's failure handler (see Task.h).
asio::io_context& IOContext();

}  // namespace Varnis::Net

#pragma once

#include <asio/io_context.hpp>

namespace Varnis::Net {

// Where the completions of a connection run. There are a few such contexts, each with one thread that never
// ends, and every call gives the next one. Whoever keeps to one context gets its completions one after the
// other. An error that one lets out goes to the process's failure handler (see Task.h).
asio::io_context& IOContext();

}  // namespace Varnis::Net

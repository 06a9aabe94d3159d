#pragma once

#include <asio/io_context.hpp>

namespace Varnis::Net {

// Where the completions of all connections run: on a few threads that the whole process shares and that never
// end. Whose completions have to come one after the other gives them a strand. An error that one lets out
// goes to the process's failure handler (see Task.h).
asio::io_context& IOContext();

}  // namespace Varnis::Net

/*
 * Stores texts in a list and, if enabled, echoes them to the console under the same lock, so both
 * keep one order. Attached loggers are not called.
 */
#include "framework/core/log/ListLogger.h"

#include <iterator>

#include "framework/core/log/Console.h"

namespace Varnis::Log {

void ListLogger::PrintText(std::string_view text, LoggerLevel) {
    const std::scoped_lock lock(lock_);
    output_.emplace_back(text);
    if (enableConsole_) Console::Write(output_.back() + "\n");
}

void ListLogger::PopLogs(std::vector<std::string>& input) {
    const std::scoped_lock lock(lock_);
    input.insert(input.end(), std::make_move_iterator(output_.begin()),
                 std::make_move_iterator(output_.end()));
    // Moving leaves emptied strings behind, which must go too.
    output_.clear();
}

}  // namespace Varnis::Log

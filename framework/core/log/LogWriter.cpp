/*
 * Guards an output so that its first std::exception is reported on the console and ends all
 * further writing.
 */
#include "framework/core/log/LogWriter.h"

#include <exception>
#include <string>
#include <utility>

#include "framework/core/log/Console.h"

namespace Varnis::Log {

// Has no lock of its own for hasFailed_, so callers sharing a writer must hold the writer's lock.
template <class Action>
void LogWriter::Try(Action action) {
    try {
        action();
    } catch (const std::exception& error) {
        if (std::exchange(hasFailed_, true)) return;
        Console::Write(std::string("The log ends here, since it cannot be written: ") + error.what() + "\n");
    }
}

void LogWriter::Write(std::string_view text) {
    if (hasFailed_) return;
    Try([&] {
        output_->Write(text);
        output_->Flush();
    });
}

void LogWriter::Disposing() {
    Try([&] { output_->Dispose(); });
}

}  // namespace Varnis::Log

/*
 * Writes text to standard output and flushes it at once, with colour codes around it only on a
 * terminal, so that files and pipes get plain text.
 */
#include "framework/core/log/Console.h"

#include <cstdio>
#include <mutex>
#include <string>
#include <unistd.h>

namespace Varnis::Log::Console {

namespace {

std::string_view CodeOf(Color color) {
    switch (color) {
        case Color::Grey:
            return "\x1b[37m";
        case Color::Yellow:
            return "\x1b[93m";
        case Color::Red:
            return "\x1b[91m";
        case Color::Unchanged:
            break;
    }
    return {};
}

}  // namespace

void Write(std::string_view text) {
    std::fwrite(text.data(), 1, text.size(), stdout);
    std::fflush(stdout);
}

void Write(std::string_view text, Color color) {
    // Not recursive: the plain overload called below must not take this lock.
    static auto& consoleLock = *new std::mutex;
    const std::scoped_lock lock(consoleLock);
    if (isatty(STDOUT_FILENO) == 0) {
        Write(text);
        return;
    }
    // Code, text and reset go out in one write.
    Write(std::string(CodeOf(color)).append(text).append("\x1b[0m"));
}

}  // namespace Varnis::Log::Console

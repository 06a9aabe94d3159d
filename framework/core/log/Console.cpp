#include "framework/core/log/Console.h"

#include <cerrno>
#include <cstdio>
#include <mutex>
#include <system_error>
#include <unistd.h>

#include "framework/core/base/Exceptions.h"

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

bool TryWrite(std::string_view text) {
    return text.empty() ||
           (std::fwrite(text.data(), 1, text.size(), stdout) == text.size() && std::fflush(stdout) == 0);
}

}  // namespace

void Write(std::string_view text) {
    if (!TryWrite(text)) throw IOException("Console: " + std::generic_category().message(errno));
}

void Write(std::string_view text, Color color) {
    static auto& consoleLock = *new std::mutex;
    const std::scoped_lock lock(consoleLock);
    if (isatty(STDOUT_FILENO) == 0) {
        Write(text);
        return;
    }
    struct Reset {
        ~Reset() { TryWrite("\x1b[0m"); }
    } const reset;
    Write(CodeOf(color));
    Write(text);
}

}  // namespace Varnis::Log::Console

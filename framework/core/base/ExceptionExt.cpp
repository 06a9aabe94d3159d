#include "framework/core/base/ExceptionExt.h"

#include <stdexcept>

#include "framework/core/base/Exceptions.h"
#include "framework/core/log/LazyLogger.h"
#include "framework/core/stream/TextWriter.h"

namespace Varnis::ExceptionExt {

std::string StackTrim(const std::exception& error) {
    const auto* known = dynamic_cast<const Exception*>(&error);
    const std::string stack = known != nullptr ? known->StackTrace() : "";
    return stack.empty() ? stack : "\n" + stack;
}

std::string InnerMessages(const std::exception& error) {
    std::string text;
    for (const std::exception* inner = InnerOf(error); inner != nullptr; inner = InnerOf(*inner))
        text += std::string("InnerException : ") + inner->what() + StackTrim(*inner) + "\n";
    return text;
}

std::string ToFullMessage(const std::exception& error) {
    return error.what() + StackTrim(error) + "\n" + InnerMessages(error);
}

const std::exception* InnerOf(const std::exception& error) {
    const auto* known = dynamic_cast<const Exception*>(&error);
    return known != nullptr && known->Inner() ? &ErrorOf(known->Inner()) : nullptr;
}

const std::exception& ErrorOf(const std::exception_ptr& error) {
    static const auto& unknown = *new std::runtime_error("Unknown error.");
    if (!error) throw NullReferenceException();
    try {
        std::rethrow_exception(error);
    } catch (const std::exception& known) {
        // The object itself, not a copy, on every system with the common C++ ABI.
        return known;
    } catch (...) {
        return unknown;
    }
}

namespace {

Log::Logger& ErrorLog() {
    static auto& log = *new Log::LazyLogger("Exception");
    return log;
}

}  // namespace

void PrintStackTrace(const std::exception& error, std::string_view prefix) {
    ErrorLog().Error(std::string(prefix) + error.what(), error);
}

void PrintStackTrace(const std::exception_ptr& error, std::string_view prefix) {
    PrintStackTrace(ErrorOf(error), prefix);
}

void PrintStackTrace(const std::exception& error, IO::TextWriter& output) {
    PrintStackTrace(error, {}, output);
}

void PrintStackTrace(const std::exception& error, std::string_view prefix, IO::TextWriter& output) {
    output.WriteLine(std::string(prefix) + error.what() + StackTrim(error));
}

}  // namespace Varnis::ExceptionExt

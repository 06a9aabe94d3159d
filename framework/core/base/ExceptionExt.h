#pragma once

#include <exception>
#include <string>
#include <string_view>

namespace Varnis::IO {
class TextWriter;
}

// Errors as text for logs and reports. Any std::exception will do; only those of this system carry a stack
// and inner exceptions.
namespace Varnis::ExceptionExt {

// A line break and the call stack; empty when there is no stack.
std::string StackTrim(const std::exception& error);

// A line "InnerException : " with message and stack for each inner exception, the nearest first.
std::string InnerMessages(const std::exception& error);

// Message and stack in a line, then the inner exceptions.
std::string ToFullMessage(const std::exception& error);

// Null when nothing caused this error. Belongs to `error`.
const std::exception* InnerOf(const std::exception& error);

// The thrown object, valid as long as `error` holds it. A null `error` raises NullReferenceException. An
// object that is no std::exception shows as "Unknown error.".
const std::exception& ErrorOf(const std::exception_ptr& error);

// Logs an error that nobody handles further: at level ERROR by the logger "Exception", with `prefix` before
// its message.
void PrintStackTrace(const std::exception& error, std::string_view prefix = {});
void PrintStackTrace(const std::exception_ptr& error, std::string_view prefix = {});

// Message and stack as a line on `output`.
void PrintStackTrace(const std::exception& error, IO::TextWriter& output);
void PrintStackTrace(const std::exception& error, std::string_view prefix, IO::TextWriter& output);

}  // namespace Varnis::ExceptionExt

/*
 * Turns enabled entries into text and delivers them. LogLevelInternal makes the message text and
 * passes it to TryPrint, which calls the virtual Print; that adds name and error details and calls
 * the virtual PrintText for the console and the attached loggers. An exception in either virtual
 * step ends in TryPrint.
 */
#include "framework/core/log/Logger.h"

#include <algorithm>
#include <utility>

#include "framework/core/base/Exceptions.h"
#include "framework/core/log/Console.h"
#include "framework/core/util/Format.h"
#include "platform/engine/PrintedLog.h"

namespace Varnis::Log {

namespace {

// By the number of the level, so that combined flags have a colour too.
Console::Color ColorOf(LoggerLevel level) {
    // Goes from the highest level down, so WARNNING | ERROR_, which is at least ERROR_, gives red.
    if (level >= LoggerLevel::ERROR_) return Console::Color::Red;
    if (level >= LoggerLevel::WARNNING) return Console::Color::Yellow;
    if (level < LoggerLevel::LOG) return Console::Color::Grey;
    return Console::Color::Unchanged;
}

// Depends on the order of TypeKind: a kind inserted between Bool and Char would count as plain and
// bypass the decoder.
bool IsPlain(TypeKind kind) {
    return (kind >= TypeKind::Bool && kind <= TypeKind::Char) || kind == TypeKind::Enum;
}

}  // namespace

// The name is read from `owner` before the move because name_ is declared before owner_; swapping
// the two fields would break this.
Logger::Logger(Value owner) : name_(owner.ToString()), owner_(std::move(owner)) {
    if (owner_.IsNull()) throw NullReferenceException();
}

void Logger::Attach(Ref<Logger> log) {
    bindLogs_.push_back(std::move(log));
}

void Logger::Detach(const Ref<Logger>& log) {
    const auto found = std::find(bindLogs_.begin(), bindLogs_.end(), log);
    if (found != bindLogs_.end()) bindLogs_.erase(found);
}

void Logger::Print(LoggerLevel level, const Value&, std::string_view text, const std::exception* error) {
    std::string entry = name_ + " - ";
    entry += text;
    if (error != nullptr) entry += ExceptionExt::StackTrim(*error);
    entry += '\n';
    if (error != nullptr) entry += ExceptionExt::InnerMessages(*error);
    PrintText(entry, level);
}

void Logger::PrintText(std::string_view text, LoggerLevel level) {
    const bool isError = level >= LoggerLevel::ERROR_;
    // The engine's setting silences only the console; attached loggers get the text in either
    // case.
    if (Engine::IsPrinted(isError ? Engine::LogLevel::Exception : Engine::LogLevel::Information))
        Console::Write(text, ColorOf(level));
    InvokeAttachLogger([&](Logger& log) { log.PrintText(text, level); });
}

void Logger::LogLevelInternal(LoggerLevel level, const Value& format, const std::exception* error) {
    TryPrint(level, format, DecodeFormat(format), error);
}

void Logger::LogLevelInternal(LoggerLevel level, std::string_view format, std::span<const Value> args) {
    // Formatting happens before TryPrint, so a FormatException reaches the caller.
    TryPrint(level, format, args.empty() ? std::string(format) : Format(format, args), nullptr);
}

void Logger::TryPrint(LoggerLevel level, const Value& format, std::string_view text,
                      const std::exception* error) {
    try {
        Print(level, format, text, error);
    } catch (...) {
        // The exchange lets just one thread report, even when several fail together. The report
        // goes straight to the console, since Print is what has just failed.
        if (hasFailed_.exchange(true)) return;
        const std::exception_ptr failure = std::current_exception();
        Console::Write(name_ + " - An entry of the log is lost: " + ExceptionExt::ErrorOf(failure).what() +
                       "\n");
    }
}

std::string Logger::DecodeFormat(const Value& format) const {
    // Null is answered first, so a decoder never receives it.
    if (format.IsNull()) return "null";
    const TypeKind kind = format.Type().Kind();
    return decoder_ && kind != TypeKind::Text && !IsPlain(kind) ? decoder_(format) : format.ToString();
}

}  // namespace Varnis::Log

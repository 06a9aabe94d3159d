#pragma once

#include <array>
#include <atomic>
#include <concepts>
#include <cstdint>
#include <exception>
#include <functional>
#include <span>
#include <string>
#include <string_view>
#include <vector>

#include "framework/core/base/ExceptionExt.h"
#include "framework/core/base/Ref.h"
#include "framework/core/log/LoggerLevel.schema.h"
#include "framework/core/types/Value.h"

namespace Varnis::Log {

template <class T>
concept ErrorValue = std::derived_from<T, std::exception> || std::same_as<T, std::exception_ptr>;

// Writes entries under a name. Every level is printed until the mask is changed; an entry of a level that is
// off costs one bit test. Any thread may write; masks and attached loggers are set up before that.
//
// An entry that cannot be written raises no error. The logger reports the first such entry on the console.
//
// A message is any value. An error may go with it: a std::exception or a std::exception_ptr, perhaps null,
// whose stack and inner exceptions follow the text. Warn, Error and Fatal also take an error alone.
//
// Derived loggers replace one of two steps: Print makes the text of an entry, PrintText puts it somewhere.
class Logger {
public:
    // The owner is a name or any other value that has a text. Null raises NullReferenceException.
    explicit Logger(Value owner);
    virtual ~Logger() = default;
    Logger(const Logger&) = delete;
    Logger& operator=(const Logger&) = delete;

    const std::string& Name() const noexcept { return name_; }
    const Value& Owner() const noexcept { return owner_; }

    std::uint32_t Level() const noexcept { return levelFlag_; }
    void SetLevelFlag(std::uint32_t level) noexcept { levelFlag_ = level; }
    void SetLevelFlag(LoggerLevel level) noexcept { levelFlag_ = static_cast<std::uint32_t>(level); }
    void SetLevelEnable(LoggerLevel level) noexcept { levelFlag_ |= static_cast<std::uint32_t>(level); }
    void SetLevelDisable(LoggerLevel level) noexcept { levelFlag_ &= ~static_cast<std::uint32_t>(level); }
    // True when the mask has at least one of the given flags.
    bool IsLevelEnable(LoggerLevel level) const noexcept {
        return (levelFlag_ & static_cast<std::uint32_t>(level)) != 0;
    }
    bool IsDebugEnabled() const noexcept { return IsLevelEnable(LoggerLevel::DEBUG_); }
    bool IsInfoEnabled() const noexcept { return IsLevelEnable(LoggerLevel::INFO); }
    bool IsWarnEnabled() const noexcept { return IsLevelEnable(LoggerLevel::WARNNING); }
    bool IsErrorEnabled() const noexcept { return IsLevelEnable(LoggerLevel::ERROR_); }
    bool IsFatalEnabled() const noexcept { return IsLevelEnable(LoggerLevel::FATAL); }
    bool IsBIEnabled() const noexcept { return IsLevelEnable(LoggerLevel::BI); }

    // Attached loggers receive every finished text after this one has written it, in the order in which they
    // were attached. The chain must not lead back to this logger.
    void Attach(Ref<Logger> log);
    // Removes the first occurrence, if there is one.
    void Detach(const Ref<Logger>& log);

    // Turns message values other than texts, numbers, truth values, characters and enumeration members into
    // text.
    void SetDecoder(std::function<std::string(const Value&)> decoder) { decoder_ = std::move(decoder); }

    template <class M>
    void Fine(const M& message) {
        Entry(LoggerLevel::FINE, message);
    }
    template <class M>
    void Trace(const M& message) {
        Entry(LoggerLevel::TRACE, message);
    }
    template <class M>
    void Log(const M& message) {
        Entry(LoggerLevel::LOG, message);
    }

    template <class M>
    void Debug(const M& message) {
        Entry(LoggerLevel::DEBUG_, message);
    }
    template <class M, ErrorValue E>
    void Debug(const M& message, const E& error) {
        Entry(LoggerLevel::DEBUG_, message, error);
    }

    // An array of values gives an entry for each.
    template <class M>
    void Info(const M& message) {
        if constexpr (std::convertible_to<const M&, std::span<const Value>>) {
            for (const Value& one : std::span<const Value>(message)) Entry(LoggerLevel::INFO, one);
        } else {
            Entry(LoggerLevel::INFO, message);
        }
    }
    template <class M, ErrorValue E>
    void Info(const M& message, const E& error) {
        Entry(LoggerLevel::INFO, message, error);
    }

    template <class M>
    void Warn(const M& message) {
        Entry(LoggerLevel::WARNNING, message, message);
    }
    template <class M, ErrorValue E>
    void Warn(const M& message, const E& error) {
        Entry(LoggerLevel::WARNNING, message, error);
    }

    template <class M>
    void Error(const M& message) {
        Entry(LoggerLevel::ERROR_, message, message);
    }
    template <class M, ErrorValue E>
    void Error(const M& message, const E& error) {
        Entry(LoggerLevel::ERROR_, message, error);
    }

    template <class M>
    void Fatal(const M& message) {
        Entry(LoggerLevel::FATAL, message, message);
    }
    template <class M, ErrorValue E>
    void Fatal(const M& message, const E& error) {
        Entry(LoggerLevel::FATAL, message, error);
    }

    template <class M>
    void BI(const M& message) {
        Entry(LoggerLevel::BI, message);
    }
    template <class M, ErrorValue E>
    void BI(const M& message, const E& error) {
        Entry(LoggerLevel::BI, message, error);
    }

    // The text with its placeholders ({0}, {1} ...) replaced by the arguments, or by the elements of one
    // array of values. Without any argument the text stays as it is. Placeholders that do not match raise
    // FormatException.
    template <class... Args>
    void DebugFormat(std::string_view format, const Args&... args) {
        FormatEntry(LoggerLevel::DEBUG_, format, args...);
    }
    template <class... Args>
    void InfoFormat(std::string_view format, const Args&... args) {
        FormatEntry(LoggerLevel::INFO, format, args...);
    }
    template <class... Args>
    void WarnFormat(std::string_view format, const Args&... args) {
        FormatEntry(LoggerLevel::WARNNING, format, args...);
    }
    template <class... Args>
    void ErrorFormat(std::string_view format, const Args&... args) {
        FormatEntry(LoggerLevel::ERROR_, format, args...);
    }
    template <class... Args>
    void FatalFormat(std::string_view format, const Args&... args) {
        FormatEntry(LoggerLevel::FATAL, format, args...);
    }
    template <class... Args>
    void BIFormat(std::string_view format, const Args&... args) {
        FormatEntry(LoggerLevel::BI, format, args...);
    }

    // Makes the entry's text, with the logger's name and the stacks of the error, and gives it to PrintText.
    // `format` is the message as the caller gave it, `text` the same as text, `error` null when there is
    // none.
    virtual void Print(LoggerLevel level, const Value& format, std::string_view text,
                       const std::exception* error);

    // Writes a finished text, which brings its own line breaks, to the console in the colour of its level,
    // then hands it to the attached loggers.
    virtual void PrintText(std::string_view text, LoggerLevel level);

protected:
    // All entries of enabled levels go through these functions.
    void LogLevelInternal(LoggerLevel level, const Value& format, const std::exception* error);
    void LogLevelInternal(LoggerLevel level, std::string_view format, std::span<const Value> args);

    template <class F>
    void InvokeAttachLogger(F action) {
        for (const Ref<Logger>& log : bindLogs_) action(*log);
    }

private:
    template <class M>
    static Value Box(const M& message) {
        if constexpr (std::derived_from<M, std::exception>) {
            return Value(message.what());
        } else if constexpr (std::same_as<M, std::exception_ptr>) {
            return Value(ExceptionExt::ErrorOf(message).what());
        } else {
            return Value(message);
        }
    }

    template <class E>
    static const std::exception* ErrorIn(const E& error) {
        if constexpr (std::derived_from<E, std::exception>) {
            return &error;
        } else if constexpr (std::same_as<E, std::exception_ptr>) {
            return error ? &ExceptionExt::ErrorOf(error) : nullptr;
        } else {
            return nullptr;
        }
    }

    template <class M>
    void Entry(LoggerLevel level, const M& message) {
        if (IsLevelEnable(level)) LogLevelInternal(level, Box(message), nullptr);
    }
    template <class M, class E>
    void Entry(LoggerLevel level, const M& message, const E& error) {
        if (IsLevelEnable(level)) LogLevelInternal(level, Box(message), ErrorIn(error));
    }

    template <class... Args>
    void FormatEntry(LoggerLevel level, std::string_view format, const Args&... args) {
        if (!IsLevelEnable(level)) return;
        const std::array<Value, sizeof...(Args)> boxed{Box(args)...};
        LogLevelInternal(level, format, boxed);
    }
    template <class Array>
    requires std::convertible_to<const Array&, std::span<const Value>>
    void FormatEntry(LoggerLevel level, std::string_view format, const Array& args) {
        if (IsLevelEnable(level)) LogLevelInternal(level, format, std::span<const Value>(args));
    }

    void TryPrint(LoggerLevel level, const Value& format, std::string_view text, const std::exception* error);
    std::string DecodeFormat(const Value& format) const;

    std::uint32_t levelFlag_ = ~std::uint32_t{0};
    std::vector<Ref<Logger>> bindLogs_;
    std::string name_;
    Value owner_;
    std::function<std::string(const Value&)> decoder_;
    std::atomic<bool> hasFailed_{false};
};

}  // namespace Varnis::Log

#include "framework/engine/tools/EngineLogger.h"

#include "framework/core/base/ExceptionExt.h"
#include "framework/core/base/Exceptions.h"
#include "platform/engine/Application.h"

namespace Varnis::Engine3D {

using Log::LoggerLevel;

namespace {

bool Has(LoggerLevel level, LoggerLevel flag) {
    return (static_cast<std::uint32_t>(level) & static_cast<std::uint32_t>(flag)) != 0;
}

// The stack of the error, and the errors that caused it.
std::string StackOf(const std::exception& error) {
    const auto* const known = dynamic_cast<const Exception*>(&error);
    const std::string stack = known ? known->StackTrace() : "", causes = ExceptionExt::InnerMessages(error);
    return stack.empty() || causes.empty() ? stack + causes : stack + "\n" + causes;
}

}  // namespace

void EngineLogger::Print(LoggerLevel level, const Value& format, std::string_view text,
                         const std::exception* err) {
    const auto log = ::Engine::Application::CurrentLog();
    if (log == nullptr) return Logger::Print(level, format, text, err);
    PrintText(text, level);
    if (err == nullptr) return;
    log->Write(::Engine::LogLevel::Exception, err->what(), StackOf(*err));
}

void EngineLogger::PrintText(std::string_view text, LoggerLevel level) {
    const auto log = ::Engine::Application::CurrentLog();
    if (log == nullptr) return Logger::PrintText(text, level);
    const auto isShown = [&](LoggerLevel flag) { return Has(level, flag) && IsLevelEnable(flag); };
    const auto kind = isShown(LoggerLevel::ERROR_) || isShown(LoggerLevel::FATAL) ? ::Engine::LogLevel::Error
                      : isShown(LoggerLevel::WARNNING) ? ::Engine::LogLevel::Warning
                                                       : ::Engine::LogLevel::Information;
    // The application's log ends its lines itself.
    log->Write(kind, std::string(text.substr(0, text.size() - (text.ends_with('\n') ? 1 : 0))));
    InvokeAttachLogger([&](Logger& attached) { attached.PrintText(text, level); });
}

Ref<Log::Logger> EngineLoggerFactory::CreateLogger(const Value& owner) {
    return MakeRef<EngineLogger>(owner);
}

}  // namespace Varnis::Engine3D

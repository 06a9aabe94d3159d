#include "framework/core/log/FileStreamLogger.h"

#include <utility>

#include "framework/core/stream/StreamWriter.h"

namespace Varnis::Log {

FileStreamLogger::FileStreamLogger(Ref<LogWriter> writer, const Value& name)
    : Logger(name), writer_(std::move(writer)) {}

void FileStreamLogger::Print(LoggerLevel level, const Value& format, std::string_view text,
                             const std::exception* error) {
    std::string line = Name() + " - ";
    line += text;
    if (error != nullptr) line += std::string(" : ") + error->what() + ExceptionExt::StackTrim(*error);
    Write(line + "\n");
    InvokeAttachLogger([&](Logger& log) { log.Print(level, format, text, error); });
}

void FileStreamLogger::PrintText(std::string_view text, LoggerLevel level) {
    Write(text);
    InvokeAttachLogger([&](Logger& log) { log.PrintText(text, level); });
}

void FileStreamLogger::Write(std::string_view text) {
    const std::scoped_lock lock(writer_->Lock());
    writer_->Write(text);
}

FileStreamLogFactory::FileStreamLogFactory(Ref<IO::Stream> output)
    : writer_(MakeRef<LogWriter>(MakeRef<IO::StreamWriter>(std::move(output)))) {}

Ref<Logger> FileStreamLogFactory::CreateLogger(const Value& owner) {
    return MakeRef<FileStreamLogger>(writer_, owner);
}

}  // namespace Varnis::Log

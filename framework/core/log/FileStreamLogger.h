#pragma once

#include <cstdint>
#include <limits>

#include "framework/core/log/LogWriter.h"
#include "framework/core/log/Logger.h"
#include "framework/core/log/LoggerFactory.h"
#include "framework/core/stream/Stream.h"

namespace Varnis::Log {

// Writes to a text writer that it shares with other loggers, under the writer's lock: lines never mix. Errors
// are written with message and stack, but without their inner exceptions. Attached loggers format each entry
// anew.
class FileStreamLogger : public Logger {
public:
    FileStreamLogger(Ref<LogWriter> writer, const Value& name);

    void Print(LoggerLevel level, const Value& format, std::string_view text,
               const std::exception* error) override;
    void PrintText(std::string_view text, LoggerLevel level) override;

private:
    void Write(std::string_view text);

    Ref<LogWriter> writer_;
};

// Makes loggers that share one stream. When it gets longer than `longest` bytes, the older half of its lines
// goes, so that nobody can fill the disk by what is logged about him.
class FileStreamLogFactory : public LoggerFactory {
public:
    explicit FileStreamLogFactory(Ref<IO::Stream> output,
                                  std::int64_t longest = std::numeric_limits<std::int64_t>::max());

    Ref<Logger> CreateLogger(const Value& owner) override;

private:
    Ref<LogWriter> writer_;
};

}  // namespace Varnis::Log

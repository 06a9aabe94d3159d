#pragma once

#include "framework/core/log/LogWriter.h"
#include "framework/core/log/Logger.h"
#include "framework/core/stream/StreamWriter.h"

namespace Varnis::Log {

// Writes its entries to a text writer and nowhere else. One thread at a time.
class TextWriterLogger : public Logger {
public:
    // From now on the writer flushes after every write.
    TextWriterLogger(Ref<IO::StreamWriter> output, const Value& name);

    void Print(LoggerLevel level, const Value& format, std::string_view text,
               const std::exception* error) override;

private:
    LogWriter output_;
};

}  // namespace Varnis::Log

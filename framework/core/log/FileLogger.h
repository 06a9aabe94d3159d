#pragma once

#include <filesystem>

#include "framework/core/base/Disposable.h"
#include "framework/core/log/LogWriter.h"
#include "framework/core/log/Logger.h"
#include "framework/core/stream/FileStream.h"

namespace Varnis::Log {

// Writes to the console and to a file, which no other FileStream can open until this logger is disposed. One
// thread at a time.
class FileLogger : public Logger, public Disposable {
public:
    FileLogger(Ref<IO::FileStream> file, const Value& name);
    // Creates missing folders and the file; an old file is written over from its start and keeps its tail.
    // Raises IOException when the file is open elsewhere.
    FileLogger(const std::filesystem::path& file, const Value& name);

    void PrintText(std::string_view text, LoggerLevel level) override;

protected:
    void Disposing() override;

private:
    LogWriter writer_;
};

}  // namespace Varnis::Log

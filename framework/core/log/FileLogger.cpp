#include "framework/core/log/FileLogger.h"

#include <utility>

#include "framework/core/stream/CreateFile.h"

namespace Varnis::Log {

FileLogger::FileLogger(Ref<IO::FileStream> file, const Value& name)
    : Logger(name), file_(std::move(file)), writer_(file_) {}

FileLogger::FileLogger(const std::filesystem::path& file, const Value& name)
    : FileLogger(MakeRef<IO::FileStream>(IO::CFiles::CreateFile(file), IO::FileMode::Write), name) {}

void FileLogger::PrintText(std::string_view text, LoggerLevel level) {
    Logger::PrintText(text, level);
    writer_.Write(text);
    writer_.Flush();
}

void FileLogger::Disposing() {
    writer_.Dispose();
}

}  // namespace Varnis::Log

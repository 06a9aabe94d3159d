/*
 * Sends each text through Logger to the console and the attached loggers, then through a LogWriter
 * to the file.
 */
#include "framework/core/log/FileLogger.h"

#include <utility>

#include "framework/core/stream/CreateFile.h"
#include "framework/core/stream/StreamWriter.h"

namespace Varnis::Log {

FileLogger::FileLogger(Ref<IO::FileStream> file, const Value& name)
    : Logger(name), writer_(MakeRef<IO::StreamWriter>(std::move(file))) {}

FileLogger::FileLogger(const std::filesystem::path& file, const Value& name)
    : FileLogger(MakeRef<IO::FileStream>(IO::CFiles::CreateFile(file), IO::FileMode::Write), name) {}

void FileLogger::PrintText(std::string_view text, LoggerLevel level) {
    Logger::PrintText(text, level);
    // Comes last, and LogWriter holds back write errors, so a failing file does not keep the text
    // from the console.
    writer_.Write(text);
}

void FileLogger::Disposing() {
    writer_.Dispose();
}

}  // namespace Varnis::Log

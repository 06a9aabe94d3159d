/*
 * Turns each entry into one string and hands it to the writer in a single call.
 */
#include "framework/core/log/TextWriterLogger.h"

namespace Varnis::Log {

TextWriterLogger::TextWriterLogger(Ref<IO::StreamWriter> output, const Value& name)
    : Logger(name), output_(output) {
    output->SetAutoFlush(true);
}

void TextWriterLogger::Print(LoggerLevel, const Value&, std::string_view text, const std::exception* error) {
    // For a logger named Net, the text ready without an error becomes "Net - ready" and a line
    // break.
    std::string entry = Name() + " - ";
    entry += text;
    if (error != nullptr)
        entry += " : " + ExceptionExt::ToFullMessage(*error);
    else
        entry += '\n';
    output_.Write(entry);
}

}  // namespace Varnis::Log

/*
 * Lets many loggers share one stream. The factory wraps the stream in a LimitedWriter, which
 * shortens it, and that in a LogWriter, which also catches errors raised while shortening. Each
 * logger writes under the LogWriter's lock, then calls its attached loggers without it.
 */
#include "framework/core/log/FileStreamLogger.h"

#include <algorithm>
#include <utility>
#include <vector>

#include "framework/core/stream/StreamWriter.h"

namespace Varnis::Log {

namespace {

class LimitedWriter : public IO::StreamWriter {
public:
    LimitedWriter(const Ref<IO::Stream>& stream, std::int64_t longest)
        : StreamWriter(stream), stream_(stream), longest_(longest) {}

    void Write(std::string_view text) override {
        StreamWriter::Write(text);
        if (stream_->Position() > longest_) DropOlderHalf();
    }

private:
    // Keeps the last longest_ / 2 bytes from their first line break on, so no partial line stays.
    // With longest_ 1000 and the position at 1040, bytes 540 to 1039 are read; if the first break
    // is at 560, the 480 bytes from there follow the notice and end its line. Without a break only
    // the notice remains.
    void DropOlderHalf() {
        std::vector<std::uint8_t> kept(static_cast<std::size_t>(longest_ / 2));
        stream_->SetPosition(stream_->Position() - longest_ / 2);
        for (std::size_t read = 0, count = 1; count > 0; read += count)
            count = stream_->Read(std::span(kept).subspan(read));
        const auto line = std::ranges::find(kept, '\n');
        stream_->SetPosition(0);
        StreamWriter::Write("The log was too long, and lost its older half");
        stream_->Write({line, kept.end()});
        // Cuts off what is left of the old content behind the new end.
        stream_->SetLength(stream_->Position());
    }

    const Ref<IO::Stream> stream_;
    const std::int64_t longest_;
};

}  // namespace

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

// The lock also covers shortening, so no other logger writes while the stream is rearranged.
void FileStreamLogger::Write(std::string_view text) {
    const std::scoped_lock lock(writer_->Lock());
    writer_->Write(text);
}

FileStreamLogFactory::FileStreamLogFactory(Ref<IO::Stream> output, std::int64_t longest)
    : writer_(MakeRef<LogWriter>(MakeRef<LimitedWriter>(output, longest))) {}

Ref<Logger> FileStreamLogFactory::CreateLogger(const Value& owner) {
    return MakeRef<FileStreamLogger>(writer_, owner);
}

}  // namespace Varnis::Log

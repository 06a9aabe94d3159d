#include "framework/core/util/GZipCompress.h"

#include <array>
#include <optional>
#include <system_error>
#include <zlib.h>

#include "framework/core/base/Exceptions.h"
#include "framework/core/pool/StreamPools.h"
#include "framework/core/stream/FileStream.h"
#include "framework/core/util/Base64.h"
#include "framework/core/util/Utf16.h"

namespace Varnis::GZipCompress {

namespace {

constexpr int kGZipFormat = 15 + 16;  // the largest window, with gzip's head and trailer

// Feeds a zlib operation from one stream and writes what it makes to the other.
class Pump {
public:
    Pump(IO::Stream& input, IO::Stream& output) : input_(input), output_(output) {}

    z_stream& State() { return state_; }

    // Returns false when the input is at its end.
    bool Fill() {
        state_.avail_in = static_cast<uInt>(input_.Read(in_));
        state_.next_in = in_.data();
        return state_.avail_in > 0;
    }

    // Runs one step and returns its result.
    int Step(int (*operation)(z_stream*, int), int flush) {
        state_.next_out = out_.data();
        state_.avail_out = static_cast<uInt>(out_.size());
        const int result = operation(&state_, flush);
        output_.Write(std::span(out_).first(out_.size() - state_.avail_out));
        return result;
    }

private:
    IO::Stream& input_;
    IO::Stream& output_;
    z_stream state_{};
    std::array<std::uint8_t, 16384> in_;
    std::array<std::uint8_t, 16384> out_;
};

// Ends a zlib operation at the end of the scope.
struct Ending {
    z_stream& state;
    int (*end)(z_stream*);
    ~Ending() { end(&state); }
};

void Require(int result) {
    if (result != Z_OK) throw InvalidOperationException("The compression library could not be started.");
}

using Operation = void (*)(IO::Stream& input, IO::Stream& output);

std::vector<std::uint8_t> InMemory(Operation operation, std::span<const std::uint8_t> bytes) {
    const auto input = MemoryStreamObjectPool::AllocAutoRelease(bytes);
    const auto output = MemoryStreamObjectPool::AllocAutoRelease();
    operation(*input, *output);
    return output->ToArray();
}

// Calls `operation` with the file itself, or with every file directly in the folder, as they were at the
// beginning.
void ForEachFile(const std::filesystem::directory_entry& fileOrFolder,
                 void (*operation)(const std::filesystem::path& file)) {
    if (!fileOrFolder.is_directory()) {
        operation(fileOrFolder.path());
        return;
    }
    std::vector<std::filesystem::path> files;
    for (const auto& entry : std::filesystem::directory_iterator(fileOrFolder)) {
        if (!entry.is_directory()) files.push_back(entry.path());
    }
    for (const auto& file : files) operation(file);
}

void CompressFile(const std::filesystem::path& file) {
    IO::FileStream input(file, IO::FileMode::Read);
    const bool hidden = file.filename().string().starts_with('.');
    if (hidden || file.extension() == ".gz") return;
    IO::FileStream output(file.string() + ".gz", IO::FileMode::Create);
    Compress(input, output);
    output.Dispose();
}

void DecompressFile(const std::filesystem::path& file) {
    IO::FileStream input(file, IO::FileMode::Read);
    if (!file.has_extension())
        throw IOException("The file would be decompressed onto itself: " + file.string());
    std::filesystem::path target = file;
    target.replace_extension();
    // An old file keeps its content until the new one is complete, and nobody else has it open meanwhile.
    std::optional<IO::FileStream> old;
    if (std::filesystem::exists(target)) old.emplace(target, IO::FileMode::Write);
    const std::filesystem::path unfinished = target.string() + ".decompressing";
    IO::FileStream output(unfinished, IO::FileMode::Create);
    std::error_code error;
    try {
        Decompress(input, output);
        output.Dispose();
        std::filesystem::rename(unfinished, target, error);
        if (error) throw IOException(error.message() + ": " + target.string());
    } catch (...) {
        std::filesystem::remove(unfinished, error);
        throw;
    }
}

}  // namespace

void Compress(IO::Stream& input, IO::Stream& output) {
    Pump pump(input, output);
    Require(
        deflateInit2(&pump.State(), Z_DEFAULT_COMPRESSION, Z_DEFLATED, kGZipFormat, 8, Z_DEFAULT_STRATEGY));
    const Ending ending{pump.State(), deflateEnd};
    while (pump.Fill()) {
        do pump.Step(deflate, Z_NO_FLUSH);
        while (pump.State().avail_in > 0);
    }
    while (pump.Step(deflate, Z_FINISH) != Z_STREAM_END) {
    }
}

void Decompress(IO::Stream& input, IO::Stream& output) {
    Pump pump(input, output);
    Require(inflateInit2(&pump.State(), kGZipFormat));
    const Ending ending{pump.State(), inflateEnd};
    for (int result = Z_OK; result != Z_STREAM_END;) {
        result = pump.Step(inflate, Z_NO_FLUSH);
        // Z_BUF_ERROR only says that the step had nothing to work on.
        if (result == Z_BUF_ERROR && !pump.Fill())
            throw InvalidDataException("The gzip data ends too early.");
        if (result < 0 && result != Z_BUF_ERROR) throw InvalidDataException("The gzip data is damaged.");
    }
}

std::vector<std::uint8_t> Compress(std::span<const std::uint8_t> bytes) {
    return InMemory(Compress, bytes);
}

std::vector<std::uint8_t> Decompress(std::span<const std::uint8_t> bytes) {
    return InMemory(Decompress, bytes);
}

std::string Compress(std::string_view text) {
    return Base64::Encode(Compress(BytesOf(text)));
}

std::string Decompress(std::string_view text) {
    return ReplaceInvalidUtf8(AsText(Decompress(Base64::Decode(text))));
}

void Compress(const std::filesystem::directory_entry& fileOrFolder) {
    ForEachFile(fileOrFolder, CompressFile);
}

void Decompress(const std::filesystem::directory_entry& fileOrFolder) {
    ForEachFile(fileOrFolder, DecompressFile);
}

}  // namespace Varnis::GZipCompress

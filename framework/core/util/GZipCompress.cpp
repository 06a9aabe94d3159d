#include "framework/core/util/GZipCompress.h"

#include "framework/core/base/Exceptions.h"
#include "framework/core/pool/StreamPools.h"
#include "framework/core/stream/FileStream.h"
#include "framework/core/stream/GZipStream.h"
#include "framework/core/stream/ReplaceFile.h"
#include "framework/core/util/Base64.h"
#include "framework/core/util/Utf16.h"

namespace Varnis::GZipCompress {

namespace {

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
    IO::ReplaceFile(target, [&](IO::Stream& output) { Decompress(input, output); });
}

}  // namespace

void Compress(IO::Stream& input, IO::Stream& output) {
    IO::GZipStream member(IO::Borrow(output), IO::CompressionMode::Compress);
    IO::CopyTo(input, member);
    member.Dispose();
}

void Decompress(IO::Stream& input, IO::Stream& output) {
    IO::GZipStream member(IO::Borrow(input), IO::CompressionMode::Decompress);
    IO::CopyTo(member, output);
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

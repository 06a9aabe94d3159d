#include "framework/io/files/FileHeadStruct.h"

#include <limits>

#include "framework/core/base/Exceptions.h"
#include "framework/core/stream/FileStream.h"
#include "framework/core/stream/MemoryStream.h"
#include "framework/io/files/FileHead.h"
#include "framework/io/stream/InputStream.h"
#include "framework/io/stream/OutputStream.h"

namespace Varnis::IO {

namespace {

void LiftLimits(IOStream& stream) {
    stream.ARRAY_LIMIT = std::numeric_limits<std::int32_t>::max();
    stream.BYTES_LIMIT = std::numeric_limits<std::int32_t>::max();
}

}  // namespace

void FileHeadStruct::Write(IOutputStream& output) const {
    IOUtil::SaveFileHeadASCII(output, Head());
    output.PutS32(Version);
    WriteContent(output);
}

void FileHeadStruct::Read(IInputStream& input) {
    std::string readed;
    if (!IOUtil::TryValidateFileHeadASCII(input, Head(), readed))
        throw Exception("Read " + Head() + " HEAD Error : " + readed);
    Version = input.GetS32();
    ReadContent(input);
}

void FileHeadStruct::Save(const FileHeadStruct& file, IOutputStream& output) {
    LiftLimits(output);
    file.Write(output);
}

void FileHeadStruct::Save(const FileHeadStruct& file, Stream& output) {
    OutputStream values(Borrow(output), file.Codec());
    Save(file, values);
}

std::vector<std::uint8_t> FileHeadStruct::Save(const FileHeadStruct& file) {
    MemoryStream memory;
    Save(file, memory);
    return memory.ToArray();
}

void FileHeadStruct::Save(const FileHeadStruct& file, const std::filesystem::path& path) {
    FileStream output(path, FileMode::Write);
    Save(file, output);
    output.Dispose();
}

void FileHeadStruct::Load(FileHeadStruct& file, IInputStream& input) {
    LiftLimits(input);
    file.Read(input);
}

void FileHeadStruct::Load(FileHeadStruct& file, Stream& input) {
    InputStream values(Borrow(input), file.Codec());
    Load(file, values);
}

void FileHeadStruct::Load(FileHeadStruct& file, std::span<const std::uint8_t> data) {
    MemoryStream memory(data);
    Load(file, memory);
}

void FileHeadStruct::Load(FileHeadStruct& file, const std::filesystem::path& path) {
    FileStream input(path, FileMode::Read);
    Load(file, input);
}

}  // namespace Varnis::IO

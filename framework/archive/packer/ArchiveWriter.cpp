#include "framework/archive/packer/ArchiveWriter.h"

#include "framework/archive/MPQStream.h"
#include "framework/core/stream/FileStream.h"
#include "framework/core/util/Utf16.h"
#include "framework/io/stream/OutputStream.h"

namespace Varnis::MPQ {

namespace {

void PutText(IO::OutputStream& output, std::string_view text) {
    output.PutU16(static_cast<std::uint16_t>(text.size()));
    output.PutRawBytes(BytesOf(text));
}

}  // namespace

void WriteArchive(IO::Stream& output, std::span<const FileToPack> files) {
    // Fields that readers ignore are 0 or empty.
    IO::OutputStream table(Borrow(output));
    table.PutRawBytes(BytesOf(MPQStream::FS_HEAD_START));
    table.PutRawBytes(MPQStream::VERSION);
    table.PutS64(0);
    table.PutRawBytes(BytesOf(MPQStream::FS_ENTRY_START));
    table.PutS32(static_cast<std::int32_t>(files.size()));
    std::int64_t start = 0;
    for (const FileToPack& file : files) {
        table.PutS64(file.Hash);
        table.PutS32(0);
        PutText(table, file.Key);
        table.PutS32(0);
        PutText(table, "");
        table.PutS64(start);
        table.PutS32(static_cast<std::int32_t>(file.Size));
        table.PutS64(file.Date);
        PutText(table, "");
        start += file.Size;
    }
    table.PutRawBytes(BytesOf(MPQStream::FS_TRUNK_START));

    for (const FileToPack& file : files) {
        IO::FileStream input(file.File, IO::FileMode::Read);
        const std::int64_t before = output.Position();
        IO::CopyTo(input, output);
        if (output.Position() != before + file.Size)
            throw IOException("The file changes while it is packed: " + file.File.string());
    }
}

}  // namespace Varnis::MPQ

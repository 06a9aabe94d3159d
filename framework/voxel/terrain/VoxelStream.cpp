#include "framework/voxel/terrain/VoxelStream.h"

#include <array>
#include <utility>

#include "framework/core/util/Utf16.h"
#include "framework/io/files/CachedGZipStream.h"

namespace Varnis::Voxel::Data::VoxelStream {

namespace {

constexpr std::int32_t kChunkSize = 1 << 20;

// Writes a length into the room that was left for it.
void PutLength(IO::OutputStream& output, std::int64_t place, std::int64_t length) {
    const std::int64_t end = output.Position();
    output.SetPosition(place);
    output.PutS64(length);
    output.SetPosition(end);
}

// Reads values directly from the unpacked bytes.
class UnpackingInput : public IO::InputStream {
public:
    UnpackingInput(const Ref<IO::CachedGZipStream>& packed, Ref<const IO::IExternalizableFactory> factory)
        : InputStream(packed, std::move(factory)) {
        UseMemory(&packed->Unpacked());
    }
};

}  // namespace

void Save(IO::OutputStream& outputT, std::string_view fileHead, BitSet32 flags, const Writer& write) {
    outputT.PutRawBytes(BytesOf(fileHead));
    const std::int64_t begin = outputT.Position();
    outputT.PutS64(0);
    outputT.PutStruct(flags);
    outputT.PutS64(0);
    const std::int64_t body = outputT.Position();
    if (IsGZip(flags)) {
        const auto packed =
            MakeRef<IO::CachedGZipStream>(outputT.GetStream(), IO::CompressionMode::Compress, kChunkSize);
        IO::OutputStream output(packed, outputT.Factory());
        write(output);
        packed->Flush();
    } else {
        write(outputT);
    }
    const std::int64_t end = outputT.Position();
    PutLength(outputT, body - 8, end - body);
    PutLength(outputT, begin, end - begin);
    outputT.GetStream()->Flush();
}

void Load(IO::InputStream& inputT, std::string_view fileHead, BitSet32& flags, const Reader& read) {
    CheckHead(inputT, fileHead);
    const std::int64_t begin = inputT.Position();
    const std::int64_t length = inputT.GetS64();
    if (length < 0 || length > inputT.Length() - begin)
        throw InvalidDataException("A container ends behind its file.");
    flags = inputT.GetStruct<BitSet32>();
    inputT.GetS64();
    if (IsGZip(flags)) {
        UnpackingInput input(
            MakeRef<IO::CachedGZipStream>(inputT.GetStream(), IO::CompressionMode::Decompress, kChunkSize),
            inputT.Factory());
        read(input);
    } else {
        read(inputT);
    }
    if (inputT.Position() > begin + length)
        throw InvalidDataException("A container ends before its content.");
    inputT.SetPosition(begin + length);
}

void CheckHead(IO::InputStream& input, std::string_view fileHead) {
    std::array<std::uint8_t, 4> head;
    input.GetRawBytes(head);
    if (AsText(head) != fileHead) throw InvalidDataException("Bad File Head");
}

}  // namespace Varnis::Voxel::Data::VoxelStream

#include <string>
#include <string_view>

#include "framework/core/util/Utf16.h"
#include "framework/voxel/chunks/StreamingConverter.h"
#include "framework/voxel/chunks/StreamingFiles.h"
#include "fuzz/framework/reflect/Rewriting.h"

using namespace Varnis;
using namespace Varnis::Voxel::StreamingVoxel::Data;

namespace {

// Larger chunks only take time, since an input of this size cannot fill them.
bool IsSmall(const StreamingChunk& chunk) {
    return chunk.ChunkSize.X <= 32 && chunk.ChunkSize.Y <= 32 && chunk.ChunkSize.Z <= 32;
}

void Convert(const Ref<StreamingChunk>& chunk) {
    try {
        StreamingConverter::ConvertToMesh(*chunk);
        if (IsSmall(*chunk)) StreamingConverter::BakeChunkLOD(chunk, 1);
        chunk->InitTouchGrids();
    } catch (const Exception&) {
    }
}

template <class File>
void Check(std::string_view input) {
    CheckRewriting(input, [](std::string_view bytes) {
        const File file = IO::FileHeadStruct::Load<File>(BytesOf(bytes));
        const std::vector<std::uint8_t> written = IO::FileHeadStruct::Save(file);
        if constexpr (std::same_as<File, StreamingVoxChunkFile>)
            if (file.Chunk) Convert(file.Chunk);
        return std::string(AsText(written));
    });
}

}  // namespace

void Try(std::string_view input) {
    Check<StreamingVoxChunkFile>(input);
    Check<StreamingMeshFile>(input);
}

#include <algorithm>
#include <string>
#include <vector>

#include "framework/core/util/Format.h"
#include "framework/voxel/Chunks.schema.h"
#include "framework/voxel/chunks/StreamingFiles.h"

namespace Varnis::Voxel::StreamingVoxel::Data {

StreamingCodec::StreamingCodec() {
    for (const TypeInfo* const type :
         {&TypeOf<StreamingChunk>(), &TypeOf<StreamingCube>(), &TypeOf<StreamingCubeTemplate>(),
          &TypeOf<StreamingTouchLayer>(), &TypeOf<StreamingMesh>()})
        RegistExternalizable(*type, 0);
}

const Ref<const StreamingCodec>& StreamingCodec::Shared() {
    static const auto& codec = *new Ref<const StreamingCodec>(MakeRef<StreamingCodec>());
    return codec;
}

std::string StreamingCube::ToString() const {
    return Format("[{0} {1} {2}]", X, Y, Z);
}

void StreamingChunk::InitTouchGrids() {
    using Column = Ref<Array<Ref<StreamingTouchLayer>>>;
    constexpr int longest = 256;
    if (!Cubes || Cubes->Count() == 0) return;
    if (ChunkSize.X > longest) throw ArgumentException(Format("Chunk X size out of 256 '{0}' ", ChunkSize.X));
    if (ChunkSize.Y > longest) throw ArgumentException(Format("Chunk Y size out of 256 '{0}' ", ChunkSize.Y));
    // The heights of the cubes in each column.
    Array2D<std::vector<int>> heights(ChunkSize.X, ChunkSize.Y);
    for (const Ref<StreamingCube>& cube : *Cubes) heights(cube->X, cube->Y).push_back(cube->Z);

    auto grids = MakeRef<Array2D<Column>>(ChunkSize.X, ChunkSize.Y);
    std::ranges::transform(heights.AsSpan(), grids->begin(), [this](std::vector<int>& column) -> Column {
        if (column.empty()) return nullptr;
        std::ranges::sort(column);
        std::vector<Ref<StreamingTouchLayer>> spans;
        for (const int z : column) {
            const float downward = GridCellSize * static_cast<float>(z);
            if (spans.empty() || !(downward - spans.back()->Upward <= GridCellSize)) {
                spans.push_back(MakeRef<StreamingTouchLayer>());
                spans.back()->Downward = downward;
            }
            spans.back()->Upward = downward + GridCellSize;
        }
        auto layers = MakeRef<Array<Ref<StreamingTouchLayer>>>(static_cast<int>(spans.size()));
        std::ranges::move(spans, layers->begin());
        return layers;
    });
    TouchGrids = std::move(grids);
}

}  // namespace Varnis::Voxel::StreamingVoxel::Data

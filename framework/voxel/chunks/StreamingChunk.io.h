#pragma once

#include <algorithm>
#include <cstdint>
#include <vector>

#include "framework/core/base/Throw.h"
#include "framework/voxel/Chunks.schema.h"

namespace Varnis::Voxel::StreamingVoxel::Data {

template <class Archive>
void StreamingChunk::io(Archive& archive) {
    using Column = Ref<Array<Ref<StreamingTouchLayer>>>;
    const auto body = [&](auto& value) { archive.Body(value); };
    archive.UTF(UUID);
    archive.F32(GridCellSize);
    archive.Struct(ChunkSize);
    archive.Struct(AnchorPoint);
    archive.Array(Templates, body);
    archive.Array(Cubes, body);

    // The number of columns is not written, since it follows from the size of the chunk.
    bool hasGrids = TouchGrids != nullptr;
    archive.Bool(hasGrids);
    if (hasGrids) {
        const int width = ChunkSize.X;
        const int height = ChunkSize.Y;
        // Cubes have coordinates of 8 bits.
        if (width < 0 || height < 0 || width > 256 || height > 256)
            Throw<ArgumentException>("No chunk has so many columns.");
        if constexpr (Archive::IsWriting) {
            for (int x = 0; x < width; ++x)
                for (int y = 0; y < height; ++y) archive.Array((*TouchGrids)(x, y), body);
        } else {
            // The grid is only made when all columns have been read.
            std::vector<Column> columns;
            for (int i = 0; i < width * height; ++i) archive.Array(columns.emplace_back(), body);
            TouchGrids = MakeRef<Array2D<Column>>(width, height);
            std::ranges::move(columns, TouchGrids->begin());
        }
    } else {
        TouchGrids = nullptr;
    }
    const auto text = [&](auto& value) { archive.UTF(value); };
    archive.Map(Properties, text, text);
}

}  // namespace Varnis::Voxel::StreamingVoxel::Data

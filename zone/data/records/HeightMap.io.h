#pragma once

#include <vector>

namespace Orbel::Data::ZoneEditor {

template <class Archive>
void SceneToEditor_RspZoneHeightMapDataChanged::io(Archive& archive) {
    std::int32_t width = HeightMapData != nullptr ? HeightMapData->Length(0) : 0;
    std::int32_t height = HeightMapData != nullptr ? HeightMapData->Length(1) : 0;
    archive.S32(width);
    archive.S32(height);
    if constexpr (Archive::IsWriting) {
        for (std::int32_t y = 0; y < height; ++y)
            for (std::int32_t x = 0; x < width; ++x) archive.F32((*HeightMapData)(x, y));
    } else {
        HeightMapData = nullptr;
        if (width < 1 || height < 1) return;
        // The announced size may be wrong, so memory is taken only for data that have arrived.
        std::vector<float> rows;
        for (std::int64_t left = std::int64_t{width} * height; left > 0; --left)
            archive.F32(rows.emplace_back());
        HeightMapData = MakeRef<Varnis::Array2D<float>>(width, height);
        auto next = rows.begin();
        for (std::int32_t y = 0; y < height; ++y)
            for (std::int32_t x = 0; x < width; ++x) (*HeightMapData)(x, y) = *next++;
    }
}

}  // namespace Orbel::Data::ZoneEditor

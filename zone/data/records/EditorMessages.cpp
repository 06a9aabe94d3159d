/*
 * Supports the messages between the editor and its scene: it finds the extent of changed cells,
 * hands out the object that a message puts into the scene, and converts brush colours. Colours
 * change between a packed ARGB number and four floats, and the two pairs of functions differ only
 * in whether alpha comes first or last.
 */
#include <algorithm>
#include <limits>

#include "framework/core/collections/ArrayList.h"
#include "framework/core/util/Colors.h"
#include "zone/data/EditorMessages.schema.h"
#include "zone/data/SceneObjects.schema.h"

namespace Orbel::Data::ZoneEditor {

namespace Colors = Varnis::Colors;

bool SceneToEditor_RspZoneFlagBathChanged::TryGetBounds(std::int32_t& minX, std::int32_t& minY,
                                                        std::int32_t& maxX, std::int32_t& maxY) const {
    // The bounds start reversed, so that the first cell replaces all four. Cells (3, 8) and (5, 2)
    // give 3, 2 and 5, 8. Without cells they stay reversed, and the caller has to heed the false
    // result.
    minX = minY = std::numeric_limits<std::int32_t>::max();
    maxX = maxY = std::numeric_limits<std::int32_t>::min();
    for (const auto& cell : *Flags) {
        minX = std::min(minX, cell->SceneX);
        minY = std::min(minY, cell->SceneY);
        maxX = std::max(maxX, cell->SceneX);
        maxY = std::max(maxY, cell->SceneY);
    }
    return Flags->Count() > 0;
}

// Like its counterparts below, returns the message's own object under the common type, so a caller
// need not know its kind.
Ref<SceneObjectData> EditorToScene_MsgPutUnit::ObjData() const {
    return Data;
}

Ref<SceneObjectData> EditorToScene_MsgPutItem::ObjData() const {
    return Data;
}

Ref<SceneObjectData> EditorToScene_MsgPutPoint::ObjData() const {
    return Data;
}

Ref<SceneObjectData> EditorToScene_MsgPutRegion::ObjData() const {
    return Data;
}

Ref<SceneObjectData> EditorToScene_MsgPutDecoration::ObjData() const {
    return Data;
}

Ref<SceneObjectData> EditorToScene_MsgPutArea::ObjData() const {
    return Data;
}

using Channels = EditorToScene_MsgSetTerrainBrush::Channels;

Channels EditorToScene_MsgSetTerrainBrush::ToARGB_F(std::int32_t argb) {
    const auto [r, g, b, a] = ToRGBA_F(argb);
    return {a, r, g, b};
}

std::int32_t EditorToScene_MsgSetTerrainBrush::FromARGB_F(const Channels& argb) {
    // Alpha is first in the array but last among the arguments of EncodeARGB.
    return static_cast<std::int32_t>(Colors::EncodeARGB(argb[1], argb[2], argb[3], argb[0]));
}

Channels EditorToScene_MsgSetTerrainBrush::ToRGBA_F(std::int32_t argb) {
    Channels channels;
    // Bound by reference, so that decoding writes straight into `channels`.
    auto& [r, g, b, a] = channels;
    // As a signed number, a colour with an alpha of 128 or more is negative; the cast keeps its
    // bits.
    Colors::DecodeARGB(static_cast<std::uint32_t>(argb), r, g, b, a);
    return channels;
}

std::int32_t EditorToScene_MsgSetTerrainBrush::FromRGBA_F(const Channels& rgba) {
    return static_cast<std::int32_t>(Colors::EncodeARGB(rgba[0], rgba[1], rgba[2], rgba[3]));
}

}  // namespace Orbel::Data::ZoneEditor
